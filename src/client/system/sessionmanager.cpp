/*
 * Erases or measures, when the interface asks, what web apps and streaming services have stored,
 * and reads the device's ESN. Removal and measuring are given to m_disk, so a call may return
 * before the disk is done; the measured size comes back through a signal.
 */
#include "sessionmanager.h"

#include "application.h"
#include "apps/appfolder.h"
#include "apps/appmanager.h"

#include <basekit/fileutils.h>
#include <basekit/logger.h>
#include <securestore/drm.h>

#include <QFile>

namespace velmo {

namespace {

constexpr char servicesFolder[] = "/.persistent/apps";
constexpr char operaFolder[] = "/.persistent/apps/opera";

} // namespace

SessionManager::SessionManager(QObject *parent) : QObject(parent)
{
    AppFolder::sweepDrafts(servicesFolder, m_disk);
}

void SessionManager::clearVuduData()
{
    // Leaves an empty marker and deletes nothing itself. QFile makes no missing folders, so
    // without the app's folder there is no marker either.
    QFile("/.persistent/apps/vudu/deactivate").open(QIODevice::WriteOnly);
}

void SessionManager::clearNetflixData()
{
    AppFolder::remove("/.persistent/apps/netflix", m_disk);
}

void SessionManager::clearOperaData()
{
    AppFolder::remove(operaFolder, m_disk);
    AppManager *apps = Application::instance()->appManager();
    for (const QString &appId : apps->goneWebApps())
        apps->eraseAppData(appId);
}

void SessionManager::measureOperaData()
{
    QStringList folders{operaFolder};
    for (const QString &appId : Application::instance()->appManager()->goneWebApps())
        folders << AppsSettings::webFolder(appId);
    // The job keeps its own copy of the list, since it may run after this function has returned.
    const auto measure = [folders] {
        qint64 bytes = 0;
        // A negative size counts as nothing: 500, -1 and 200 add up to 700.
        for (const QString &folder : folders)
            bytes += std::max<qint64>(0, FileUtils::dirSize(folder));
        return bytes;
    };
    m_disk.run(measure, [this](qint64 bytes) { emit operaDataMeasured(double(bytes)); });
}

QString SessionManager::netflixEsn()
{
    logInfo() << "Loading Netflix ESN";
    // Read with a bound, so a name that fills the whole array needs no terminator.
    char esn[DRM_NETFLIX_ESN_SIZE] = {};
    if (DRM_Netflix_Initialize(nullptr) != Drm_Success)
        logError() << "Error: failed to initialize.";
    else if (DRM_Netflix_GetEsn(esn) != Drm_Success)
        logError() << "Error: failed to get ESN.";
    else
        return QString::fromLatin1(esn, int(qstrnlen(esn, sizeof esn)));
    return tr("Unknown ESN");
}

} // namespace velmo

#include "moc_sessionmanager.cpp"
