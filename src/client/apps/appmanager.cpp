/*
 * Keeps a table of the installed apps in step with the disk and launches apps from it. The table
 * is read at the start, corrected by the folder watcher and by look-ups, and extended when an
 * install completes. runApp() either launches at once, starts an install that launches later, or
 * fails. Launches end in actualRunApp(), which records the time, prepares the app and signals the
 * screens. The m_current members describe the app that was asked for last, m_runningId the one
 * that was handed to the screens.
 */
#include "appmanager.h"

#include "appfolder.h"
#include "application.h"
#include "applicationdata.h"
#include "appsservercomm.h"
#include "mainwindow.h"
#include "maker/statsmanager.h"
#include "runinfo.h"
#include "video/videoinset.h"

#include <basekit/fileutils.h>
#include <basekit/logger.h>
#include <basekit/wallclock.h>

#include <QDir>
#include <QQmlEngine>

namespace velmo {

namespace {

// Names are appended to this directly, so it has to end with a slash.
QString appsFolder()
{
    return Application::instance()->applicationsDirectory();
}

QString appsLastRunTimeFilePath()
{
    return appsFolder() + RunInfo::fileName;
}

// A file that can't be opened reads as an empty one, so a first start without stored dates needs
// no special case.
QByteArray contentOf(const QString &path)
{
    QFile file(path);
    return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
}

/// Null for a folder that holds no whole app.
AppPointer loadApp(const QString &folder)
{
    logDebug() << "Trying to load app:" << folder;
    const QString descriptorPath = folder + '/' + AppDesc::fileName;
    if (!QFile::exists(descriptorPath)) {
        logWarning() << "Missing descriptor.xml in" << qPrintable(folder);
        return {};
    }
    const AppPointer desc = AppDesc::fromFile(descriptorPath, true, AppFolder::isLocal(folder));
    if (!desc)
        logWarning() << "Could not load descriptor file from" << qPrintable(folder);
    // A developer's folder needs no marker of completeness, since no installer has filled it. Any
    // other folder without one is refused, even if its descriptor is readable.
    return desc && (desc->isLocal() || AppFolder::isComplete(desc->localPath())) ? desc : AppPointer();
}

enum class Scan { All, LocalOnly };

// Reads the disk on each call. The key is the id in the descriptor, not the folder's name, so of
// two folders with the same id the one listed last wins. Hidden folders aren't listed, which keeps
// drafts out.
AppMap loadInstalledAppsImpl(Scan scan)
{
    logDebug() << "Get installed apps from" << appsFolder();
    AppMap apps;
    for (const QString &name : QDir(appsFolder()).entryList(QDir::Dirs | QDir::NoDotAndDotDot)) {
        if (scan == Scan::LocalOnly && !AppFolder::isLocal(appsFolder() + name))
            continue;
        if (const AppPointer desc = loadApp(appsFolder() + name))
            apps[desc->id()] = desc;
    }
    return apps;
}

void measure(AppDesc &desc)
{
    // A negative result counts as 0, so that it can't lower the sum over the apps.
    desc.setExtractedSize(std::max<qint64>(0, FileUtils::dirSize(desc.localPath())));
}

// Appends the arguments to the query that main.url may already have: `x=1` with the argument a =
// "b c" becomes `x=1&a=b%20c`. Keys and values are encoded one by one, so that an `&` or `=`
// within them doesn't split the query.
QString startUrl(const AppDesc &desc, const QVariantMap &args)
{
    QUrl url(QString::fromLatin1(contentOf(desc.localPath() + "/main.url").trimmed().constData()));
    QStringList items;
    if (url.hasQuery())
        items << url.query(QUrl::FullyEncoded);
    for (auto arg = args.begin(); arg != args.end(); ++arg)
        items << QUrl::toPercentEncoding(arg.key()) + '=' + QUrl::toPercentEncoding(arg->toString());
    // Without arguments the query stays just as the app wrote it.
    if (!args.isEmpty())
        url.setQuery(items.join('&'));
    return url.toEncoded();
}

} // namespace

AppManager::AppManager(QObject *parent) : QObject(parent)
{
    // Drafts go before the apps are loaded; at this point no install can be under way that still
    // needs one.
    AppFolder::sweepDrafts(appsFolder(), m_disk);
    AppFolder::sweepDrafts(Application::instance()->applicationsDataDirectory(), m_disk);
    loadInstalledApps();
    connect(&m_folders, &QFileSystemWatcher::directoryChanged, this, &AppManager::noticeChange);
    m_folders.addPath(appsFolder());
    // The watcher reports only later changes, so the folders that are already there are added by
    // hand.
    noticeChange(appsFolder());
}

// Defined here because destroying the installs needs the complete ApplicationData.
AppManager::~AppManager() = default;

/// Made anew each time, so that its texts are in the language of the moment.
AppPointer AppManager::fileBrowser() const
{
    AppFacts facts;
    facts.id = "filebrowser";
    facts.name = tr("File Browser");
    facts.description = facts.shortDescription = tr("Connect to your media via USB or network storage drive");
    facts.thumb = "image://texture/apps/thumbs/app-filebrowser.png";
    facts.hasSplash = true;
    facts.splash = "none";
    facts.qmlWindow = "local/LocalMedia.qml";
    facts.sortOrder = 100;
    return AppDesc::builtIn(facts);
}

// Sizes are measured here and not in the scan, as that also serves getServerAndLocalApps(), which
// has no use for them. The built-in app comes last and so takes the place of a folder with its id.
void AppManager::loadInstalledApps()
{
    m_installedApps = loadInstalledAppsImpl(Scan::All);
    for (const AppPointer &desc : qAsConst(m_installedApps))
        measure(*desc);
    loadAppsLastRunDates();
    const AppPointer builtIn = fileBrowser();
    m_installedApps[builtIn->id()] = builtIn;
}

// Later entries win: a developer's app hides the server's of the same id, and the built-in one
// hides both.
AppMap AppManager::getServerAndLocalApps() const
{
    AppMap apps = Application::instance()->appsServerComm()->serverApps();
    apps.insert(loadInstalledAppsImpl(Scan::LocalOnly));
    const AppPointer builtIn = fileBrowser();
    apps[builtIn->id()] = builtIn;
    return apps;
}

/// Developers put folders there, change and remove them while the apps are on the screen.
void AppManager::noticeChange(const QString &folder)
{
    if (folder == appsFolder()) {
        // The marker of a new one may come later, so each is watched as well.
        for (const QString &name : QDir(folder).entryList(QDir::Dirs | QDir::NoDotAndDotDot)) {
            // True only for a folder that wasn't watched yet, so a change in the parent doesn't
            // report all the known apps again.
            if (m_folders.addPath(folder + name))
                noticeChange(folder + name);
        }
        return;
    }
    // The folder may be gone by now, but its name still tells which app it was.
    const QString appId = QFileInfo(folder).fileName();
    if (QFile::exists(folder))
        noticeLocalApp(appId);
    else
        m_installedApps.remove(appId);
    emit appChanged(appId);
}

/// A developer's folder may have come, or changed, since the start.
void AppManager::noticeLocalApp(const QString &appId)
{
    // The id is checked before it becomes part of a path.
    if (!AppDesc::isValidId(appId) || !AppFolder::isLocal(appsFolder() + appId))
        return;
    // A folder whose descriptor is missing, broken or names another id changes nothing, so an app
    // that is being copied keeps its previous entry until the new one can be read.
    if (const AppPointer desc = loadApp(appsFolder() + appId); desc && desc->id() == appId) {
        measure(*desc);
        // The fresh descriptor doesn't know when the app last ran, and the next save would write
        // that loss to the disk.
        if (const AppPointer before = m_installedApps.value(appId))
            desc->setLastRunTime(before->lastRunTime());
        m_installedApps[appId] = desc;
    }
}

// Drops an entry whose folder has vanished, even if the watcher hasn't reported it yet. Built-in
// apps have no path and always count as present.
AppPointer AppManager::installedApp(const QString &appId)
{
    const AppPointer desc = m_installedApps.value(appId);
    if (!desc || desc->localPath().isEmpty() || QFile::exists(desc->localPath()))
        return desc;
    m_installedApps.remove(appId);
    return {};
}

// Looks for the marker on the disk instead of trusting the descriptor, which may have been loaded
// before the marker came.
bool AppManager::isInstalledAppLocal(const QString &appId) const
{
    const AppPointer desc = m_installedApps.value(appId);
    return desc && AppFolder::isLocal(desc->localPath());
}

void AppManager::loadAppsLastRunDates()
{
    const RunInfo::Dates dates = RunInfo::decode(contentOf(appsLastRunTimeFilePath()));
    // An app that the file doesn't mention keeps the time it has.
    for (const AppPointer &desc : qAsConst(m_installedApps))
        desc->setLastRunTime(dates.value(desc->id(), desc->lastRunTime()));
}

void AppManager::saveAppsLastRunDates()
{
    RunInfo::Dates dates;
    // The dates are collected and encoded here, so the worker never touches the table.
    for (const AppPointer &desc : qAsConst(m_installedApps))
        dates[desc->id()] = desc->lastRunTime();
    m_disk.runNewest(RunInfo::fileName, [path = appsLastRunTimeFilePath(), bytes = RunInfo::encode(dates)] {
        FileUtils::writeAtomically(path, bytes);
    });
}

void AppManager::runApp(const QString &appId, const QVariantMap &appArgs)
{
    m_currentId = m_currentName = appId;
    // Brings the table up to date first, so that a developer's latest change is what runs.
    noticeLocalApp(appId);
    const AppPointer installed = installedApp(appId);
    // Built-in and developers' apps run as they are, without a catalogue and without an upgrade.
    if (installed && (installed->type() == "static" || isInstalledAppLocal(appId)))
        return actualRunApp(installed, appArgs);

    // Nothing is installed over a developer's folder, even while its descriptor is broken.
    const AppPointer desc = Application::instance()->appsServerComm()->getServerAppDesc(appId);
    if (!desc || AppFolder::isLocal(desc->localPath()))
        return fail(appId, NotInCatalogue, "App id not found on server: " + appId);
    m_currentName = desc->name();

    // If an install is under way instead, extractComplete() launches the app once it is in place.
    if (installOrUpgradeAppIfNeeded(desc, true, appArgs) == UpToDate)
        actualRunApp(desc, appArgs);
}

// Launches the installed version even where the catalogue has a newer one, though with the options
// of the catalogue. If the app is missing from either side, runApp() sorts it out.
void AppManager::runWithoutUpgrade(const QString &appId)
{
    const AppPointer installed = m_installedApps.value(appId);
    const AppPointer offered = Application::instance()->appsServerComm()->getServerAppDesc(appId);
    if (!installed || !offered)
        return runApp(appId);
    installed->setOptions(offered->options());
    m_currentId = appId;
    m_currentName = installed->name();
    actualRunApp(installed, {});
}

void AppManager::actualRunApp(const AppPointer &desc, const QVariantMap &args)
{
    m_currentPath = desc->localPath();
    m_currentVersion = desc->version();
    desc->setLastRunTime(WallClock::now());
    // The descriptor may be the catalogue's and not the one in the table, but only the table is
    // saved, so the time is copied over.
    if (const AppPointer installed = m_installedApps.value(desc->id()))
        installed->setLastRunTime(desc->lastRunTime());
    saveAppsLastRunDates();

    MainWindow *window = Application::instance()->mainWindow();
    if (desc->stopMedia())
        window->stopGUIAudio();

    const QString &type = desc->type();
    if (type != "html" && type != "qml" && type != "static")
        return fail(desc->id(), UnknownType,
                    "App type: " + type + " is not recognized, for appId: " + desc->id());
    // prepareQmlApp() has already reported the failure.
    if (type == "qml" && !prepareQmlApp(desc->id()))
        return;

    if (!VideoInset::holdsVideoWindow())
        window->resetWindowPositionAndSize();
    reportLaunch(*desc);
    if (type == "html")
        emit runHtmlApp(startUrl(*desc, args), desc->splashUrl(), desc->stopMedia(), desc->pauseKey(),
                        desc->options());
    else
        emit runQmlApp(type == "qml" ? desc->localPath() + "/main.qml" : desc->qmlWindow(), args,
                       desc->splashUrl(), desc->stopMedia());
    // Set after the signals, because appClosed() clears it and would wipe a value that was set
    // before.
    m_runningId = desc->id(); // By now the screens have closed the app that ran before.
}

bool AppManager::prepareQmlApp(const QString &appId)
{
    if (!prepareAppSettings(appId)) {
        fail(appId, NoSettings, "Error loading settings for app: " + appId);
        return false;
    }
    if (QQmlEngine *engine = Application::instance()->declarativeEngine()) {
        QStringList paths = engine->importPathList();
        // Import paths of apps launched earlier are taken out, or their modules could be found in
        // place of this app's, and the list would grow with each launch. This has to precede
        // runQmlApp(), since an AppEngine copies the list when it is made.
        const auto ofAnApp = [](const QString &path) { return path.startsWith(appsFolder()); };
        paths.erase(std::remove_if(paths.begin(), paths.end(), ofAnApp), paths.end());
        engine->setImportPathList(paths << appsFolder() + appId + "/imports");
    }
    return true;
}

void AppManager::reportLaunch(const AppDesc &desc)
{
    Application::instance()->statsManager()->reportEvent(
        "app_launch", {{"app_id", desc.id()}, {"app_version", desc.version()}, {"device_screen", "apps"}});
}

void AppManager::appClosed()
{
    m_runningId.clear();
    const Application *application = Application::instance();
    application->statsManager()->reportEvent("app_close",
                                             {{"app_id", m_currentId}, {"app_version", m_currentVersion}});
    application->mainWindow()->startGUIAudio();
}

// Reports each failure twice: as text, and as an id with a code that the receiver can tell apart
// without reading the message.
void AppManager::fail(const QString &appId, Failure failure, const QString &message)
{
    logError() << message;
    emit appRunFailed(message);
    emit appFailed(appId, failure);
}

// Empty for a developer's app, even if the catalogue has a splash for that id. An unknown id also
// gives an empty result, but is logged.
QString AppManager::getSplashScreen(const QString &appId) const
{
    if (isInstalledAppLocal(appId))
        return {};
    if (const AppPointer desc = Application::instance()->appsServerComm()->getServerAppDesc(appId))
        return desc->splashUrl();
    logError() << "App id not found on server: " << appId;
    return {};
}

// No app id is passed: this and the three methods below share one m_settings.
QVariant AppManager::appSetting(const QString &key)
{
    logDebug() << "Getting data from: " << key;
    return m_settings.get(key);
}

bool AppManager::setAppSetting(const QString &key, const QVariant &value)
{
    logDebug() << "Setting data from: " << key << "to: " << value.toString();
    return m_settings.set(key, value);
}

bool AppManager::saveAppSetting()
{
    logDebug() << "Saving the apps settings.";
    return m_settings.save();
}

bool AppManager::resetAppSetting()
{
    logDebug() << "Resetting the apps settings.";
    return m_settings.reset();
}

} // namespace velmo

#include "moc_appmanager.cpp"
