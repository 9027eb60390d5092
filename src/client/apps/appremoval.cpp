// How the AppManager removes apps, and makes room for others. An app is gone at once; its files go when the
// disk has time, and whoever needs room waits for that.

#include "appfolder.h"
#include "application.h"
#include "applicationdata.h"
#include "appmanager.h"

#include <basekit/fileutils.h>
#include <basekit/logger.h>

#include <QDir>

namespace velmo {

namespace {

qint64 sizeOf(const QList<AppPointer> &apps)
{
    qint64 size = 0;
    for (const AppPointer &app : apps)
        size += app->extractedSize();
    return size;
}

} // namespace

bool AppManager::uninstallApp(const QString &appId)
{
    const AppPointer desc = m_installedApps.value(appId);
    if (!desc) {
        logDebug() << "Request to uninstall non existent app" << appId;
        return true;
    }
    logInfo() << "Uninstalling app. Deleting directory" << appId << desc->localPath();
    if (desc->localPath().isEmpty())
        return true;
    if (!AppFolder::remove(desc->localPath(), m_disk)) {
        fail(appId, RemovalFailed, "Failed to uninstall: " + appId);
        return false;
    }
    m_installedApps.remove(appId);
    emit appChanged(appId);
    announceRoom(appId);
    return true;
}

bool AppManager::eraseAppData(const QString &appId)
{
    if (!m_settings.erase(appId, m_disk))
        return false;
    announceRoom(appId);
    return true;
}

QStringList AppManager::goneWebApps() const
{
    const Application *application = Application::instance();
    QStringList ids;
    for (const QString &id :
         QDir(application->applicationsDataDirectory()).entryList(QDir::Dirs | QDir::NoDotAndDotDot)) {
        // An upgrade may have had to make room by removing the old version.
        const bool there =
            QFileInfo::exists(application->applicationsDirectory() + id) || m_installs.count(id) > 0;
        if (!there && QFileInfo::exists(AppsSettings::webFolder(id)))
            ids << id;
    }
    return ids;
}

/// Once the disk has deleted what it was given.
void AppManager::announceRoom(const QString &appId)
{
    m_disk.run([] {}, [this, appId] { emit appChanged(appId); });
}

void AppManager::freeRequiredSize(qint64 required, const std::function<void(bool)> &then,
                                  const QString &upgradedId)
{
    struct Space {
        bool known = false;
        qint64 available = 0;
        qint64 total = 0;
    };
    const QString folder = Application::instance()->applicationsDirectory();
    const auto measure = [folder] {
        Space space;
        space.known = FileUtils::freeTotalSpace(folder, space.available, space.total);
        return space;
    };
    // The worker measures once the removals that it was given are done.
    m_disk.run(measure, [=](const Space &space) {
        if (!space.known)
            logError() << "Error trying to get size of the drive of: " << folder;
        else if (space.available >= required)
            return then(true);
        else if (space.total < required || !removeApps(required - space.available, upgradedId))
            logError() << "App size is too large to be installed on: " << folder;
        else
            return freeRequiredSize(required, then, upgradedId);
        then(false);
    });
}

/// Those that ran least recently, until that many bytes are given up; none if all are too few.
bool AppManager::removeApps(qint64 bytes, const QString &upgradedId)
{
    QList<AppPointer> candidates;
    for (const AppPointer &app : qAsConst(m_installedApps)) {
        if (!app->isLocal() && !AppFolder::isLocal(app->localPath()) && app->id() != m_runningId)
            candidates << app;
    }
    if (sizeOf(candidates) < bytes)
        return false;

    std::sort(candidates.begin(), candidates.end(), [&](const AppPointer &a, const AppPointer &b) {
        return std::pair(a->id() != upgradedId, a->lastRunTime()) <
               std::pair(b->id() != upgradedId, b->lastRunTime());
    });
    for (const AppPointer &app : qAsConst(candidates)) {
        if (bytes <= 0)
            break;
        if (!uninstallApp(app->id()))
            return false;
        bytes -= app->extractedSize();
        if (app->id() != upgradedId)
            emit appRemovedForRoom(app->id());
    }
    return true;
}

qint64 AppManager::getInstalledAppsTotalSize() const
{
    return sizeOf(m_installedApps.values());
}

} // namespace velmo
