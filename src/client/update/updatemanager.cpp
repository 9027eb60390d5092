/*
 * Runs the firmware update as a chain of states: a check asks the server for an offer, a download
 * fetches the image, its digest decides whether it is accepted, and the install request goes to
 * the Application. m_state gates the download but m_imageVerified gates the install, so a later
 * check doesn't withdraw a verified image. m_download stays set through transfer and hashing and
 * marks that stage as busy. The poll timer stops when a download starts and runs again when it
 * ends.
 */
#include "updatemanager.h"

#include "application.h"
#include "apps/appmanager.h"
#include "device/deployment.h"
#include "device/deviceinfo.h"
#include "http/filedownload.h"
#include "http/replies.h"
#include "maker/servercomm.h"
#include "settings/devicesettings.h"

#include <basekit/fileutils.h>
#include <basekit/logger.h>
#include <kvtree/json.h>

#include <QCryptographicHash>
#include <QDir>
#include <QNetworkReply>
#include <QPointer>
#include <QUrlQuery>

#include <array>
#include <cstdio>

namespace velmo {

namespace {

// Twelve hours, or 43,200,000 ms, which fits into an int.
constexpr int pollMs = 12 * 60 * 60 * 1000;
constexpr char imageFolder[] = "/data/upgrade";
constexpr char imagePath[] = "/data/upgrade/velmo.iso";
// In the same folder as the image, so that moving the image here is a mere rename within one file
// system.
constexpr char discardedPath[] = "/data/upgrade/discarded";

/// A part that is missing or no number counts as 0.
std::array<int, 4> versionNumbers(const QString &version)
{
    // value() gives an empty string for a part that isn't there, so "5.2" becomes {5, 2, 0, 0}.
    const QStringList parts = version.split('.');
    return {parts.value(0).toInt(), parts.value(1).toInt(), parts.value(2).toInt(), parts.value(3).toInt()};
}

/// Empty when the file can't be read.
QString md5OfFile(const QString &path)
{
    QFile file(path);
    QCryptographicHash hash(QCryptographicHash::Md5);
    return file.open(QIODevice::ReadOnly) && hash.addData(&file) ? hash.result().toHex() : QString();
}

} // namespace

// Sets the interval but doesn't start the timer; the first check comes with settingsChanged or
// from a direct call.
UpdateManager::UpdateManager(QObject *parent) : QObject(parent)
{
    qRegisterMetaType<UpdateManagerState>("UpdateManager::UpdateManagerState");
    m_pollTimer.setInterval(pollMs);
    connect(&m_pollTimer, &QTimer::timeout, this, &UpdateManager::checkForUpdate);
    connect(Application::instance()->deviceSettings(), &DeviceSettings::settingsChanged, this,
            &UpdateManager::onStartUpdatePolling);
}

UpdateManager::~UpdateManager()
{
    if (m_download)
        m_download->abort();
    delete m_download;
}

// Emits even if the state is the same as before. Receivers may run before this returns, so callers
// set the other fields first, as onDigestKnown() does with m_imageVerified.
void UpdateManager::setState(UpdateManagerState state)
{
    m_state = state;
    emit stateChanged(state);
}

void UpdateManager::setDownloadProgress(uint percent)
{
    m_progress = percent;
    emit downloadProgress(percent);
}

void UpdateManager::onStartUpdatePolling()
{
    m_pollTimer.start();
    checkForUpdate();
}

// The state changes at once, so downloadUpdate() refuses until the answer has brought an offer.
void UpdateManager::checkForUpdate()
{
    setState(CheckingForUpdate);
    logInfo() << "checking if there's a software update available.";

    const Application *application = Application::instance();
    DeviceSettings *settings = application->deviceSettings();
    QUrlQuery query{{"client_id", application->deviceInfo()->clientId()}};
    // Before the settings are loaded the beta channel is not asked for.
    if (settings->loaded() && settings->get("accept_beta", false).toBool())
        query.addQueryItem("accept_beta", "true");

    QUrl url = Deployment::current().updateServer;
    url.setPath("/api/hx7100upgrade");
    url.setQuery(query);
    awaitAnswer(application->serverCommAgent()->get(url.toString(), true));
}

// Used for the first request and again for each redirect, so a chain of redirects ends in the same
// handler.
void UpdateManager::awaitAnswer(QNetworkReply *reply)
{
    connect(reply, &QNetworkReply::finished, this, [this, reply] { onCheckUpdateReply(reply); });
}

void UpdateManager::onCheckUpdateReply(QNetworkReply *reply)
{
    logInfo() << "got check update response";
    // Deferred, since the reply is still read below and is the sender of the signal being handled.
    reply->deleteLater();
    if (QNetworkReply *next = ServerComm::handleGetRedirect(reply)) {
        logInfo() << "check update redirecting..";
        awaitAnswer(next);
    } else if (reply->error() == QNetworkReply::NoError) {
        handleCheckVersionResponse(reply->readAll());
    } else {
        logError() << "Error checking for version update, reply error: " << int(reply->error())
                   << "http status" << httpStatus(reply);
        setState(ErrorCheckingForUpdate);
    }
}

void UpdateManager::handleCheckVersionResponse(const QByteArray &answer)
{
    json::Value root;
    if (!parseServerAnswer(answer, root)) {
        setState(ErrorCheckingForUpdate);
        return;
    }

    bool offered = false;
    const QString version = root.get("version").asQString();
    // An answer with a "success" field that isn't null counts as no offer, whatever the field
    // says.
    if (root.get("success").isNull()) {
        const QString running = QCoreApplication::applicationVersion();
        logInfo() << "running version" << running << "offered version" << version;
        // Arrays compare number by number: 4.9.2 is older than 4.10, as {4, 9, 2, 0} < {4, 10, 0,
        // 0}, where a comparison of the texts would say the opposite. An empty version counts as
        // all zeros and is never newer.
        offered = versionNumbers(running) < versionNumbers(version);
    }
    // Without a new offer the earlier one stays, so offeredVersion() keeps its value.
    if (offered) {
        m_offer = {version, root.get("url").asQString(), root.get("size").asInt64(),
                   root.get("signature").asQString()};
    }
    json::Value loggable = root.clone();
    // The log gets a masked address; the offer above has taken the full one.
    if (root.isMember("url"))
        loggable.set("url", maskedUrl(root.get("url").asQString()));
    logInfo() << (offered ? "update available - " : "no update available - ") << loggable.toStyledString();
    // Starts the twelve hours afresh from this answer, so a check made by hand delays the next
    // automatic one.
    m_pollTimer.start();
    setState(offered ? UpdateAvailable : NoUpdateAvailable);
}

bool UpdateManager::downloadUpdate()
{
    // A set m_download also means that an image is still being hashed, or that an attempt was
    // refused further down; abortUpdate() clears the latter.
    if (m_download || m_state != UpdateAvailable) {
        logError() << Q_FUNC_INFO << m_download << m_state;
        return false;
    }
    m_progress = 0;
    m_imageVerified = false;
    logInfo() << "installing" << m_offer.url << "with signature" << m_offer.signature;

    // A check during the download may bring another offer; this image answers to this one's signature.
    m_download = new FileDownload(*Application::instance()->networkAccessManagerFactory(), m_offer.url,
                                  imagePath, false, m_offer.size, true);
    connect(m_download, &FileDownload::downloadProgress, this, &UpdateManager::setDownloadProgress);
    connect(m_download, &FileDownload::downloadComplete, this,
            [this, signature = m_offer.signature](const QString &, const QString &, const QString &errMsg) {
                imgDownloadComplete(errMsg, signature);
            });

    if (!QDir().mkpath(imageFolder)) {
        logError() << "unable to mkdir" << imageFolder;
        return false;
    }
    // The old image is measured before deleteImage() moves it away. Its removal goes on in the
    // background, so its bytes are counted as free already: an offer of 300 MB over an old image
    // of 100 MB asks for 200 MB. If the old one is larger, the result is negative and any free
    // space will do.
    const qint64 oldSize = QFileInfo(imagePath).size();
    deleteImage();
    if (!freeRequiredSize(m_offer.size - oldSize)) {
        handleFileError("Not enough free space for upgrade.");
        return false;
    }
    m_download->start();
    // A poll during the transfer would replace the DownloadingUpdate state; endDownload() starts
    // the timer again.
    m_pollTimer.stop();
    setState(DownloadingUpdate);
    return true;
}

void UpdateManager::deleteImage()
{
    // The rename frees the image's path immediately, so a new download can write there while the
    // worker deletes the old data. If there is no image, the rename fails and does no harm.
    std::rename(imagePath, discardedPath);
    m_digester.run([] { QFile::remove(discardedPath); });
}

// Answers for the present moment. When room is short it asks the apps to make some, but returns
// false without waiting for them.
bool UpdateManager::freeRequiredSize(qint64 size)
{
    qint64 freeBytes = 0;
    qint64 totalBytes = 0;
    if (!FileUtils::freeTotalSpace(imageFolder, freeBytes, totalBytes)) {
        logError() << "Error trying to get size of the drive of: " << imageFolder;
        return false;
    }
    if (freeBytes >= size)
        return true;

    // Whatever room the apps give up serves the next attempt.
    Application::instance()->appManager()->freeRequiredSize(size, [](bool hasRoom) {
        if (!hasRoom)
            logError() << "Not enough space for upgrade image.";
    });
    return false;
}

void UpdateManager::imgDownloadComplete(const QString &errMsg, const QString &signature)
{
    logInfo() << "Download complete";
    if (!errMsg.isEmpty()) {
        // Comes before the error is announced, so that a receiver of the new state finds no
        // download in progress.
        endDownload();
        handleFileError(errMsg);
        return;
    }

    logInfo() << "Calculating hash of stored file of:" << QString(imagePath);
    m_digester.run([] { return md5OfFile(imagePath); },
                   [this, download = QPointer(m_download), signature](const QString &digest) {
                       // The hash may finish after abortUpdate(), or even after another download
                       // has begun, and must then be ignored. The null test is needed too: after
                       // an abort both pointers can be null and would compare equal.
                       const bool aborted = !download || download != m_download;
                       if (!aborted)
                           onDigestKnown(digest, signature);
                   });
}

void UpdateManager::onDigestKnown(const QString &digest, const QString &signature)
{
    endDownload();
    if (digest.isEmpty()) {
        handleFileError("Error opening downloaded file");
        return;
    }
    logInfo() << "Stored file hash is" << digest << "vs expected" << signature;
    // A plain comparison of texts, so the offer's signature has to be in lower-case hexadecimal,
    // as toHex() writes it.
    if (digest != signature) {
        handleFileError("md5 on image checksum failed.");
        return;
    }
    logInfo() << "Signature ok";
    m_imageVerified = true;
    setState(DownloadComplete);
}

// Needs a download to be set. Deletion is deferred because this can run inside the download's own
// downloadComplete signal.
void UpdateManager::endDownload()
{
    m_download->deleteLater();
    m_download = nullptr;
    m_pollTimer.start();
}

// Leaves m_download alone: the callers after a transfer have ended it already, while a refusal for
// lack of space keeps it set.
void UpdateManager::handleFileError(const QString &errorMsg)
{
    logError() << "Error downloading image. errorMsg:" << errorMsg;
    deleteImage();
    setDownloadProgress(0);
    setState(DownloadError);
}

void UpdateManager::abortUpdate()
{
    logInfo() << Q_FUNC_INFO << m_download << m_progress;
    if (m_download) {
        m_download->abort();
        endDownload();
        // The transfer may be over already, and the image not yet verified.
        deleteImage();
    }
    // Reached without a download as well, so an abort also withdraws an image that was verified
    // earlier. Its file stays until the next deleteImage().
    m_imageVerified = false;
    m_progress = 0;
    setState(DownloadError);
}

bool UpdateManager::installUpdate()
{
    logInfo() << Q_FUNC_INFO;
    // Asks for the flag and not for the state, which a poll may have changed since the download
    // was completed.
    if (!m_imageVerified) {
        logError() << "there is no verified image to install";
        return false;
    }
    return Application::instance()->initiateUpgrade();
}

} // namespace velmo

#include "moc_updatemanager.cpp"
