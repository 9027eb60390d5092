// How the AppManager installs apps. An install is a chain: room for the package, download, signatures, room
// for the contents, extraction. Only its last step touches the app's folder, so an upgrade that fails leaves
// the version that works, unless there was no room for both.

#include "appmanager.h"

#include "appfolder.h"
#include "application.h"
#include "applicationdata.h"
#include "appsecurity.h"

#include <basekit/logger.h>
#include <basekit/versionutils.h>
#include <basekit/ziputils.h>

#include <QFileInfo>
#include <QFutureWatcher>
#include <QPointer>
#include <QUrl>
#include <QtConcurrentRun>

namespace velmo {

namespace {

// Carries copies of two paths, so that its run on the pool never reads the ApplicationData, which
// belongs to the GUI thread.
struct AppExtractJob {
    QString package;
    QString folder;

    bool operator()() const
    {
        const bool extracted = AppFolder::fillDraft(folder, package);
        if (extracted)
            logInfo() << "App zip extract successfully complete";
        else
            logError() << "App zip extract failed";
        // The package goes whether or not the extraction worked, so a later attempt has to
        // download it again.
        QFile::remove(package);
        return extracted;
    }
};

/// On the pool, so that a small app need not wait for a large one.
template <typename Work, typename Done>
void onPool(QObject *context, Work work, Done done)
{
    // The watcher is a child of the context, which is also the receiver: if the context dies
    // first, `done` isn't called. Otherwise `done` runs in the context's thread, not on the pool,
    // and may therefore touch its members.
    auto *watcher = new QFutureWatcher<decltype(work())>(context);
    QObject::connect(watcher, &QFutureWatcherBase::finished, context, [watcher, done] {
        watcher->deleteLater();
        done(watcher->result());
    });
    // Set only after the connection is made, so that a job that ends at once can't finish unheard.
    watcher->setFuture(QtConcurrent::run(work));
}

/// The signatures cover neither the id nor the version of a catalogue's entry, but they do cover the
/// descriptor that each package must hold: one app can't pass for another, nor an old version for a new one.
bool contradicts(const QString &descriptorPath, const AppDesc &offered)
{
    const AppPointer packed = AppDesc::fromFile(descriptorPath, true, false);
    // A descriptor that can't be loaded counts as a contradiction. The package may be newer than
    // its entry, but not older: with 1.1 offered, 1.2 passes and 1.0 is refused.
    return !packed || packed->id() != offered.id() ||
           VersionUtils::compare(packed->version(), offered.version()) < 0;
}

} // namespace

// Keeps to one install per app id. A second request joins the one under way, and if it wants the
// app to run, its arguments replace the earlier ones. A request with `run` false doesn't withdraw
// a launch that was asked for before.
AppManager::InstallResult AppManager::installOrUpgradeAppIfNeeded(const AppPointer &desc, bool run,
                                                                  const QVariantMap &args)
{
    if (const auto running = m_installs.find(desc->id()); running != m_installs.end()) {
        if (run) {
            running->second->runAfterInstall = true;
            running->second->args = args;
        }
        return InstallUnderWay;
    }
    const AppPointer installed = m_installedApps.value(desc->id());
    // A catalogue that is behind never downgrades: with 2.0 installed and 1.9 offered, the app is
    // up to date.
    if (installed && VersionUtils::compare(installed->version(), desc->version()) >= 0)
        return UpToDate;
    logDebug() << (installed ? "App installed but there's a newer version, upgrading"
                             : "App not installed, installing it now");
    installApp(desc, run, args);
    return InstallUnderWay;
}

// Must not be called while an install of the same id is in the map: the assignment would destroy
// its ApplicationData, to which the callbacks of the chain hold references.
void AppManager::installApp(const AppPointer &desc, bool run, const QVariantMap &args)
{
    // The map holds pointers, so this reference stays good while other installs come and go.
    ApplicationData &install = *(m_installs[desc->id()] = std::make_unique<ApplicationData>());
    install.desc = desc;
    install.packagePath = Application::instance()->tempDirectory() + '/' + desc->zipFileName();
    install.runAfterInstall = run;
    install.args = args;
    prepareDownload(install);

    emit appInstallStarted(desc->splashUrl());
    emit appChanged(desc->id());
    // The QPointer is checked before `install` is touched, because a cancelled install leaves that
    // reference dangling. Looking the id up again would not do: a new attempt may have begun under
    // it, with another download.
    const auto download = [this, &install, download = QPointer(install.download.get())](bool hasRoom) {
        if (!download)
            return; // The install has been cancelled.
        const AppDesc &desc = *install.desc;
        if (!hasRoom)
            return installError(install, NoRoom,
                                "Not enough space to download : " + desc.id() +
                                    ". Missing bytes: " + QString::number(desc.compressedSize()));
        logInfo() << "Start downloading from" << QUrl(desc.downloadUrl()) << "to:" << install.packagePath;
        // The watch for stalls begins with the download, so that time spent on making room doesn't
        // count as silence of the server.
        install.stallTimer.start(m_stallLimit);
        download->start();
    };
    freeRequiredSize(desc->compressedSize(), download, desc->id());
}

// Connects the download and its stall timer but starts neither. The handlers may hold a reference
// to the install because it owns both senders, so they can't outlive it.
void AppManager::prepareDownload(ApplicationData &install)
{
    install.download = std::make_unique<FileDownload>(*Application::instance()->networkAccessManagerFactory(),
                                                      install.desc->downloadUrl(), install.packagePath, false,
                                                      install.desc->compressedSize(), true);
    connect(install.download.get(), &FileDownload::downloadProgress, this, [this, &install](uint percent) {
        // 100 is kept for zipDownloadComplete(), when the package is really there.
        install.percent = int(std::min(percent, 99u));
        emit appChanged(install.desc->id());
    });
    connect(install.download.get(), &FileDownload::downloadComplete, this,
            [this, &install](const QString &from, const QString &to, const QString &errMsg) {
                logInfo() << "Finished download of app" << QUrl(from) << "to" << to << "error: " << errMsg;
                zipDownloadComplete(install, errMsg);
            });
    // Compares the size of the file with that at the previous timeout. Sizes of 500, 900 and 900
    // bytes fail at the third look. As the first look compares with 0, a file that is still empty
    // or absent then fails at once.
    connect(&install.stallTimer, &QTimer::timeout, this, [this, &install] {
        const qint64 bytes = QFileInfo(install.packagePath).size();
        if (std::exchange(install.bytesAtLastLook, bytes) == bytes)
            installError(install, DownloadFailed, "The server has stopped sending: " + install.desc->id());
    });
}

void AppManager::zipDownloadComplete(ApplicationData &install, const QString &errMsg)
{
    // The download reports errors as text only, so a full disk is recognized by the system's own
    // wording for ENOSPC within it.
    if (!errMsg.isEmpty())
        return installError(install, errMsg.contains(qt_error_string(ENOSPC)) ? NoRoom : DownloadFailed,
                            errMsg);
    install.stallTimer.stop();
    // From here on cancelInstall() leaves this install alone, so the callbacks of the pool jobs
    // can rely on their reference to it.
    install.download.reset();
    install.percent = 100;
    emit appChanged(install.desc->id());
    downloadComplete(install);
}

// The signatures come first: no app makes room for a package that nobody has signed, and nothing parses it.
void AppManager::downloadComplete(ApplicationData &install)
{
    const AppDesc &desc = *install.desc;
    logInfo() << "application downloaded" << desc.id();
    const AppSecurity security(install.packagePath, desc.appSig(), desc.publicKey(), desc.publicKeySig());
    // Runs on the pool with its own copies. An empty optional means that the signatures failed,
    // which keeps that case apart from a package whose contents measure 0 bytes.
    const auto trustedSize = [security, package = install.packagePath]() -> std::optional<qint64> {
        if (!security.verifySignature())
            return {};
        return ZipUtils::uncompressedSize(package);
    };
    onPool(this, trustedSize, [this, &install](std::optional<qint64> size) {
        const QString id = install.desc->id();
        if (!size)
            return installError(install, Untrusted, "Download error - can't verify signature for: " + id);
        const auto unpack = [this, &install, size = *size](bool hasRoom) {
            if (hasRoom)
                extract(install, size);
            else
                installError(install, NoRoom, "Not enough space to download : " + install.desc->id());
        };
        freeRequiredSize(*size, unpack, id);
    });
}

void AppManager::extract(ApplicationData &install, qint64 size)
{
    // This same descriptor enters m_installedApps in the end, so the app's size is known without
    // walking its folder.
    install.desc->setExtractedSize(size);
    const AppExtractJob job{install.packagePath, install.desc->localPath()};
    onPool(this, job, [this, &install](bool extracted) { extractComplete(install, extracted); });
}

// Back on the GUI thread, decides whether the draft may replace the app's folder. Each refusal
// goes through installError(), which removes the draft and leaves the folder as it was.
void AppManager::extractComplete(ApplicationData &install, bool extracted)
{
    const AppPointer desc = install.desc;
    // The descriptor is read from the draft, while the version in use is still in place.
    if (extracted && contradicts(AppFolder::draftOf(desc->localPath()) + '/' + AppDesc::fileName, *desc))
        return installError(install, Untrusted,
                            "The package holds another app or version than: " + desc->id());
    // Looked at only now because the developer's folder can appear during the download or the
    // extraction, and adoptDraft() would replace it.
    if (extracted && AppFolder::isLocal(desc->localPath()))
        return installError(install, Cancelled, "A developer's folder has come meanwhile: " + desc->id());
    if (!extracted || !AppFolder::adoptDraft(desc->localPath(), m_disk))
        return installError(install, BadPackage, "Failed to extract zip file");

    // The table is updated before the signals and the install is released before
    // appInstallComplete(), so that a slot which asks then finds the new version and no progress.
    m_installedApps[desc->id()] = desc;
    emit appInstalled(desc->id());
    const auto done = release(install);
    emit appInstallComplete(true);
    emit appChanged(desc->id());
    if (done->runAfterInstall) {
        m_currentId = desc->id();
        m_currentName = desc->name();
        actualRunApp(desc, done->args);
    }
}

// The common end of an install that failed or was cancelled. It leaves the map first, so the slots
// of the signals below find no install under way and may start another.
void AppManager::installError(ApplicationData &install, Failure failure, const QString &message)
{
    const auto done = release(install);
    if (done->download) {
        // Waits for its thread, which could otherwise delete the package of the next attempt.
        done->download->abort();
        done->download.reset();
    }
    // Where the chain broke before the extraction there is no draft, and this does nothing.
    AppFolder::remove(AppFolder::draftOf(done->desc->localPath()), m_disk);
    emit appInstallComplete(false);
    emit appChanged(done->desc->id());
    fail(done->desc->id(), failure, message);
}

// Takes the install out of the map but not out of memory: the object stays where it is, and
// references to it are good for as long as the caller keeps the result. The id must be in the map,
// since an empty node has no mapped value.
std::unique_ptr<ApplicationData> AppManager::release(ApplicationData &install)
{
    install.stallTimer.stop();
    return std::move(m_installs.extract(install.desc->id()).mapped());
}

// Nothing for an app that isn't being installed, as distinct from 0 for one whose download has yet
// to begin. It stays at 100 while the package is checked and extracted.
std::optional<int> AppManager::installProgress(const QString &appId) const
{
    const auto install = m_installs.find(appId);
    return install == m_installs.end() ? std::nullopt : std::optional(install->second->percent);
}

// The install itself goes on, and a later request to run the app can turn the launch on again.
void AppManager::cancelLaunch(const QString &appId)
{
    if (const auto install = m_installs.find(appId); install != m_installs.end())
        install->second->runAfterInstall = false;
}

// Works as long as the download object exists, thus also while room is being made for it. Later
// calls are ignored, because the checking and extracting jobs report to an install that must still
// be there.
void AppManager::cancelInstall(const QString &appId)
{
    if (const auto install = m_installs.find(appId); install != m_installs.end() && install->second->download)
        installError(*install->second, Cancelled, "Install cancelled: " + appId);
}

} // namespace velmo
