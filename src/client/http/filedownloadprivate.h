#pragma once

#include <QFile>
#include <QPointer>
#include <QUrl>

#include <optional>

class QNetworkAccessManager;
class QNetworkReply;

namespace velmo {

class NetworkAccessManagerFactory;

/// The transfer behind a FileDownload, which owns it. It lives, with its network manager and its file, on the
/// download's own thread, or else on the owner's.
class FileDownloadPrivate : public QObject {
    Q_OBJECT

public:
    FileDownloadPrivate(NetworkAccessManagerFactory &network, const QUrl &url, const QString &destination,
                        qint64 expectedSize);
    ~FileDownloadPrivate() override;

    void start();
    /// Also removes a file that is complete: the owner has not heard of it, and never will.
    void abort();

signals:
    void downloadComplete(QString from, QString to, QString errMsg);
    void downloadProgress(uint percent);

private:
    void request(const QUrl &url);
    bool storeBody();
    void reportProgress();
    void downloadFinished();
    void fail(int code, const QString &errMsg);
    void complete(const QString &errMsg);

    NetworkAccessManagerFactory &m_network;
    const QUrl m_url;
    const QString m_destination;
    const qint64 m_expectedSize;
    QFile m_file{this};
    QNetworkAccessManager *m_manager = nullptr;
    QPointer<QNetworkReply> m_reply;
    int m_redirects = 0;
    qint64 m_storedBytes = 0;
    std::optional<uint> m_lastPercent;
};

} // namespace velmo
