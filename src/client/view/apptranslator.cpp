/*
 * Swaps Qt translators when the language setting changes. The constructor only connects to the
 * setting, so the first translation needs a change or a direct call; both end in
 * selectTranslation(), which installs or removes translators and then has the QML engine evaluate
 * its texts again.
 */
#include "apptranslator.h"

#include "application.h"
#include "settings/localsettings.h"

#include <basekit/logtrace.h>

#include <QQmlEngine>

namespace velmo {

namespace {

void install(QTranslator &translator, const QString &fileName, const char *failure)
{
    // Removal first keeps the translator from being listed twice, and the new installation puts it
    // in front, where Qt searches first.
    QCoreApplication::removeTranslator(&translator);
    if (!translator.load(fileName, Application::instance()->skinDirectory() + "/translations"))
        logError() << failure;
    QCoreApplication::installTranslator(&translator);
}

} // namespace

AppTranslator::AppTranslator(QObject *parent) : QObject(parent)
{
    connect(Application::instance()->localSettings(), &LocalSettings::languageChanged, this,
            &AppTranslator::setApplicationTranslation);
}

void AppTranslator::setApplicationTranslation()
{
    selectTranslation(QLocale::Language(Application::instance()->localSettings()->language()));
}

void AppTranslator::selectTranslation(QLocale::Language language)
{
    const LogTrace trace(Q_FUNC_INFO, __FILE__, __LINE__);
    switch (language) {
    case QLocale::Spanish:
        install(m_spanish, "lang.es_us", "Error loading Spanish translation.");
        break;
    case QLocale::French:
        install(m_french, "lang.fr_ca", "Error loading French translation.");
        break;
    case QLocale::English:
        // Without a translator the texts appear as written in the source.
        QCoreApplication::removeTranslator(&m_spanish);
        QCoreApplication::removeTranslator(&m_french);
        break;
    default:
        return;
    }
    if (QQmlEngine *engine = Application::instance()->declarativeEngine())
        engine->retranslate();
}

} // namespace velmo

#include "moc_apptranslator.cpp"
