#pragma once

#include <QObject>
#include <QThread>

#include <memory>

class QUrl;

namespace velmo {

class FileDownloadPrivate;
class NetworkAccessManagerFactory;

/// Fetches one http or https URL into one file, once. Its owner connects, calls start(), waits for
/// downloadComplete() or calls abort(), and deletes it; all signals come on the owner's thread.
class FileDownload : public QObject {
    Q_OBJECT

public:
    /// A file that grows beyond expectedSize fails. Percentages are of that size when the server names no
    /// length; 0 means no limit and, then, no percentages. With ownThread the network and the disk are served
    /// on a thread of its own. The nameless value has no effect.
    FileDownload(NetworkAccessManagerFactory &network, const QUrl &url, const QString &destination, bool,
                 qint64 expectedSize, bool ownThread);
    /// Ends a running transfer without a signal; the partial file stays.
    ~FileDownload() override;

    void start();
    /// Ends a running transfer and removes the partial file. No signal follows.
    void abort();

signals:
    /// An empty errMsg means that the whole body is in the file; after a failure the file is gone.
    void downloadComplete(QString from, QString to, QString errMsg);
    void downloadProgress(uint percent);

private:
    FileDownloadPrivate *m_worker;
    std::unique_ptr<QThread> m_thread;
    bool m_active = false;
};

} // namespace velmo
