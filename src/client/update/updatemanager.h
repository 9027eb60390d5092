#pragma once

#include <basekit/worker.h>

#include <QObject>
#include <QTimer>
#include <QUrl>

class QNetworkReply;

namespace velmo {

class FileDownload;

/// Keeps the firmware current: asks the maker's server for a newer image, downloads it, verifies its digest
/// and hands over to the upgrade mode. Owned by the application; lives on the GUI thread.
class UpdateManager : public QObject {
    Q_OBJECT
    Q_PROPERTY(bool isUpdateAvailable READ isUpdateAvailable NOTIFY stateChanged)
    Q_PROPERTY(QString offeredVersion READ offeredVersion NOTIFY stateChanged)
    Q_PROPERTY(uint downloadProgress READ progress NOTIFY downloadProgress)

public:
    enum UpdateManagerState {
        Initial,
        CheckingForUpdate,
        UpdateAvailable,
        NoUpdateAvailable,
        ErrorCheckingForUpdate,
        DownloadingUpdate,
        DownloadComplete,
        DownloadError
    };
    Q_ENUM(UpdateManagerState)

    explicit UpdateManager(QObject *parent = nullptr);
    ~UpdateManager() override;

    bool isUpdateAvailable() const { return m_state == UpdateAvailable; }
    uint progress() const { return m_progress; }
    /// The newest one that the server has offered.
    QString offeredVersion() const { return m_offer.version; }

    Q_INVOKABLE void checkForUpdate();
    /// Whether the download started. After a refusal for lack of space, call abortUpdate() before the next.
    Q_INVOKABLE bool downloadUpdate();
    /// Reboots into the upgrade mode; false unless a downloaded image has matched its digest.
    Q_INVOKABLE bool installUpdate();
    Q_INVOKABLE void abortUpdate();

signals:
    void stateChanged(int newState);
    void downloadProgress(uint percent);

private:
    struct Offer {
        QString version;
        QUrl url;
        qint64 size = 0;
        /// The image's MD5 digest in lower-case hexadecimal.
        QString signature;
    };

    void setState(UpdateManagerState state);
    void setDownloadProgress(uint percent);

    void onStartUpdatePolling();
    void awaitAnswer(QNetworkReply *reply);
    void onCheckUpdateReply(QNetworkReply *reply);
    void handleCheckVersionResponse(const QByteArray &answer);

    /// At once, while the disk does its part in the background.
    void deleteImage();
    bool freeRequiredSize(qint64 size);
    void imgDownloadComplete(const QString &errMsg, const QString &signature);
    void onDigestKnown(const QString &digest, const QString &signature);
    void endDownload();
    void handleFileError(const QString &errorMsg);

    UpdateManagerState m_state = Initial;
    uint m_progress = 0;
    QTimer m_pollTimer;
    Offer m_offer;
    /// Stays until the image's digest is known.
    FileDownload *m_download = nullptr;
    bool m_imageVerified = false;
    Worker m_digester{this};
};

} // namespace velmo
