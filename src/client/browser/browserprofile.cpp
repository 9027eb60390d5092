#include "browserprofile.h"

#include <basekit/logger.h>

#include <QDir>

namespace velmo {

namespace {

constexpr char profileFolder[] = "/data/.persistent/apps/opera";
constexpr char preferencesFile[] = "/data/.persistent/apps/opera/opera.ini";
constexpr char languageLink[] = "/data/.persistent/apps/opera/current.lng";

void copyPreferences(const QString &defaults)
{
    const QFileInfo existing(preferencesFile);
    if (existing.isSymLink()) {
        QFile::remove(preferencesFile);
    } else if (existing.exists()) {
        logInfo() << preferencesFile << "exists";
        return;
    }
    if (QFile::copy(defaults, preferencesFile))
        logInfo() << "copied" << defaults << "to" << preferencesFile;
    else
        logError() << "unable to copy" << defaults << "to" << preferencesFile;
}

void linkLanguage(const QString &localeFolder, QLocale::Language language)
{
    if (language != QLocale::English && language != QLocale::Spanish) {
        logError() << "unknown language, using previous language file";
        return;
    }
    const QString target = localeFolder + (language == QLocale::English ? "en.lng" : "es.lng");
    if (!QFile::remove(languageLink))
        logError() << "unable to remove" << languageLink;
    if (QFile::link(target, languageLink))
        logInfo() << "linked" << target << "to" << languageLink;
    else
        logError() << "unable to link" << target << "to" << languageLink;
}

} // namespace

QString browserFolder()
{
    return qEnvironmentVariable("PWD") + "/browser/";
}

QProcessEnvironment browserEnvironment(const QString &folder)
{
    QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
    const std::pair<QString, QString> variables[] = {
        {"FREETYPE_FONT_SET", "YES"},
        {"OPERA_DIR", folder + "/opera_dir"},
        {"OPERA_HOME", profileFolder},
        {"OPERA_WIDGETS", folder + "/widgets"},
        {"LD_LIBRARY_PATH", folder + "/lib:" + environment.value("LD_LIBRARY_PATH")},
        {"OPERA_FONTS", "/usr/share/fonts"},
        {"dfb_clientid", "1"},
        {"OPERA_FB_SIZE", "1280x720"},
        {"sw_picture_decode", "y"},
    };
    for (const auto &[name, value] : variables)
        environment.insert(name, value);
    return environment;
}

void prepareBrowserProfile(const QString &folder, QLocale::Language language)
{
    QDir().mkpath(profileFolder);
    copyPreferences(folder + "/opera_home/opera.ini");
    linkLanguage(folder + "/opera_dir/locale/", language);
}

} // namespace velmo
