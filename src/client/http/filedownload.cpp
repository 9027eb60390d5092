#include "filedownload.h"

#include "filedownloadprivate.h"

#include <utility>

namespace velmo {

FileDownload::FileDownload(NetworkAccessManagerFactory &network, const QUrl &url, const QString &destination,
                           bool, qint64 expectedSize, bool ownThread)
    : m_worker(new FileDownloadPrivate(network, url, destination, expectedSize))
{
    // Always queued, so that an owner may abort or delete the download in its handlers. What is still on
    // its way after abort() is dropped here.
    const auto relayProgress = [this](uint percent) {
        if (m_active)
            emit downloadProgress(percent);
    };
    const auto relayCompletion = [this](const QString &from, const QString &to, const QString &errMsg) {
        if (std::exchange(m_active, false))
            emit downloadComplete(from, to, errMsg);
    };
    connect(m_worker, &FileDownloadPrivate::downloadProgress, this, relayProgress, Qt::QueuedConnection);
    connect(m_worker, &FileDownloadPrivate::downloadComplete, this, relayCompletion, Qt::QueuedConnection);

    if (ownThread) {
        m_thread = std::make_unique<QThread>();
        m_thread->setObjectName("download");
        m_worker->moveToThread(m_thread.get());
        connect(m_thread.get(), &QThread::finished, m_worker, &QObject::deleteLater);
        m_thread->start();
    }
}

FileDownload::~FileDownload()
{
    if (!m_thread) {
        delete m_worker;
        return;
    }
    // Through the queue, so that an abort that waits there still removes its file.
    QMetaObject::invokeMethod(m_worker, [] { QThread::currentThread()->quit(); });
    m_thread->wait();
}

void FileDownload::start()
{
    m_active = true;
    QMetaObject::invokeMethod(m_worker, &FileDownloadPrivate::start);
}

void FileDownload::abort()
{
    if (std::exchange(m_active, false))
        QMetaObject::invokeMethod(m_worker, &FileDownloadPrivate::abort);
}

} // namespace velmo

#include "moc_filedownload.cpp"
