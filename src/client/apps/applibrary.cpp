/*
 * Joins what the AppManager knows of installed apps with the server's catalogue and with measured
 * data sizes, and hands the result to QML as plain maps and lists. Answers are put together anew
 * on each call; only the loading flag and m_dataSizes are kept here. Until measureData() has
 * delivered, sizes leave out what the apps have stored.
 */
#include "applibrary.h"

#include "appfolder.h"
#include "application.h"
#include "appmanager.h"
#include "appsservercomm.h"

#include <basekit/fileutils.h>
#include <basekit/qobjecthelper.h>
#include <basekit/versionutils.h>

#include <QDir>

namespace velmo {

namespace {

AppManager &manager()
{
    return *Application::instance()->appManager();
}

AppsServerComm &catalogue()
{
    return *Application::instance()->appsServerComm();
}

} // namespace

AppLibrary::AppLibrary(QObject *parent) : QObject(parent)
{
    // The end of any load clears the flag, also of one that was started elsewhere.
    connect(&catalogue(), &AppsServerComm::finishLoad, this, [this] {
        m_loading = false;
        emit catalogueChanged();
    });
}

bool AppLibrary::hasCatalogue() const
{
    return catalogue().isServerAppsReady();
}

void AppLibrary::refresh()
{
    // Tests and sets the flag in one go, so calls during a load are dropped. It is set before
    // load(), since a load that finished at once would otherwise leave it on.
    if (std::exchange(m_loading, true))
        return;
    catalogue().load();
    emit catalogueChanged();
}

void AppLibrary::measureData()
{
    // The job gets a copy of the path and fills a map of its own; the members change only in the
    // callback, where the new map replaces the old one whole.
    const auto measure = [folder = Application::instance()->applicationsDataDirectory()] {
        QMap<QString, qint64> sizes;
        for (const QString &appId : QDir(folder).entryList(QDir::Dirs | QDir::NoDotAndDotDot))
            sizes[appId] = FileUtils::dirSize(folder + appId);
        return sizes;
    };
    m_disk.run(measure, [this](const QMap<QString, qint64> &sizes) {
        m_dataSizes = sizes;
        emit dataMeasured();
    });
}

qint64 AppLibrary::sizeOf(const AppDesc &app) const
{
    return app.extractedSize() + m_dataSizes.value(app.id());
}

QVariantMap AppLibrary::describe(const QString &appId) const
{
    const AppPointer installed = manager().installedApp(appId);
    // The folder is asked too, since a developer's app may be there without having been loaded.
    const bool local = (installed && installed->isLocal()) ||
                       AppFolder::isLocal(Application::instance()->applicationsDirectory() + appId);
    // For a local app the developer's descriptor wins over a catalogue entry with the same id.
    const AppPointer listed =
        local ? manager().getServerAndLocalApps().value(appId) : catalogue().getServerAppDesc(appId);
    AppPointer app = listed ? listed : installed;
    if (!app) {
        // An unknown id still yields the full set of keys, with the id as its name, so the screens
        // need no special case.
        AppFacts unknown;
        unknown.id = unknown.name = appId;
        app = AppDesc::builtIn(unknown);
    }

    QVariantMap facts = QObjectHelper::qobject2qvariant(app.data());
    // These override properties of the same name. With 1.0 installed and 1.2 listed the app is
    // outdated; an unlisted one is compared with itself and is not.
    facts.insert({
        {"author", app->author()},
        {"splash", app->splashUrl()},
        {"path", app->localPath()},
        {"downloadSize", app->compressedSize()},
        {"size", installed ? sizeOf(*installed) : 0},
        {"installed", installed || local},
        {"local", local},
        {"listed", !listed.isNull()},
        {"outdated", installed && !local && VersionUtils::compare(installed->version(), app->version()) < 0},
        {"hasData", AppsSettings::hasValues(appId)},
        {"configurable", (installed || local) && app->type() == "qml"},
        {"hasSettings", QFile::exists(app->localPath() + "/settings.qml")},
        {"progress", manager().installProgress(appId).value_or(-1)},
    });
    return facts;
}

QStringList AppLibrary::installedIds() const
{
    QList<AppPointer> apps = manager().installedApps().values();
    // Stable, so apps of equal size don't swap places between calls.
    std::stable_sort(apps.begin(), apps.end(),
                     [this](const AppPointer &a, const AppPointer &b) { return sizeOf(*a) > sizeOf(*b); });
    QStringList ids;
    for (const AppPointer &app : qAsConst(apps)) {
        if (!app->localPath().isEmpty())
            ids << app->id();
    }
    return ids;
}

QVariantMap AppLibrary::space() const
{
    qint64 free = 0;
    qint64 total = 0;
    FileUtils::freeTotalSpace(Application::instance()->applicationsDirectory(), free, total);
    qint64 apps = manager().getInstalledAppsTotalSize();
    // Goes by the installed apps, because m_dataSizes can also hold data of apps that are gone.
    for (const QString &appId : manager().installedApps().keys())
        apps += m_dataSizes.value(appId);
    return {{"free", free}, {"total", total}, {"apps", apps}};
}

} // namespace velmo

#include "moc_applibrary.cpp"
