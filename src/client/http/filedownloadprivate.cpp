#include "filedownloadprivate.h"

#include "networkaccessmanagerfactory.h"
#include "replies.h"

#include <basekit/logger.h>

#include <QNetworkReply>

#include <fcntl.h>
#include <utility>

namespace velmo {

namespace {

constexpr qint64 chunkBytes = 1000000;

/// Never through what stands under that name: in /tmp, anybody can have left a link or a file of his own.
int createPrivateFile(const QString &path)
{
    QFile::remove(path);
    return open(QFile::encodeName(path), O_WRONLY | O_CREAT | O_EXCL | O_NOFOLLOW | O_CLOEXEC, 0600);
}

/// A short write gives no reason; the one after it does.
bool writeAll(QFile &file, QByteArray data)
{
    while (!data.isEmpty()) {
        const qint64 written = file.write(data);
        if (written <= 0)
            return false;
        data = data.mid(int(written));
    }
    return true;
}

} // namespace

FileDownloadPrivate::FileDownloadPrivate(NetworkAccessManagerFactory &network, const QUrl &url,
                                         const QString &destination, qint64 expectedSize)
    : m_network(network), m_url(url), m_destination(destination), m_expectedSize(expectedSize)
{
}

FileDownloadPrivate::~FileDownloadPrivate()
{
    abandonReply(m_reply, this);
}

void FileDownloadPrivate::start()
{
    logInfo() << "downloading file from" << m_url << "to" << m_destination;
    const int descriptor = createPrivateFile(m_destination);
    if (descriptor < 0) {
        const QString reason = qt_error_string();
        logError() << "cannot create" << m_destination << reason;
        complete(reason);
        return;
    }
    m_file.open(descriptor, QIODevice::WriteOnly | QIODevice::Unbuffered, QFile::AutoCloseHandle);
    m_manager = m_network.createImpatient(this);
    request(m_url);
}

void FileDownloadPrivate::abort()
{
    abandonReply(m_reply, this);
    m_file.close();
    QFile::remove(m_destination);
}

void FileDownloadPrivate::request(const QUrl &url)
{
    if (!isWebUrl(url)) {
        fail(QNetworkReply::ProtocolUnknownError, "Not an http or https address");
        return;
    }
    // Nobody reads this manager's cache again, and a copy of a large file would fill the temporary folder.
    QNetworkRequest request(url);
    request.setAttribute(QNetworkRequest::CacheSaveControlAttribute, false);
    m_reply = m_manager->get(request);
    m_reply->setReadBufferSize(chunkBytes);
    connect(m_reply, &QNetworkReply::readyRead, this, &FileDownloadPrivate::storeBody);
    connect(m_reply, &QNetworkReply::finished, this, &FileDownloadPrivate::downloadFinished);
}

/// False when the file has not taken it, which ends the download.
bool FileDownloadPrivate::storeBody()
{
    const bool isTheFile = httpStatus(m_reply) / 100 == 2;
    for (QByteArray chunk; !(chunk = m_reply->read(chunkBytes)).isEmpty();) {
        if (!isTheFile)
            continue;
        if (!writeAll(m_file, chunk)) {
            fail(m_file.error(), "Cannot write the file: " + m_file.errorString());
            return false;
        }
        m_storedBytes += chunk.size();
        if (m_expectedSize > 0 && m_storedBytes > m_expectedSize) {
            fail(QNetworkReply::ProtocolFailure, "Larger than announced");
            return false;
        }
    }
    if (isTheFile)
        reportProgress();
    return true;
}

void FileDownloadPrivate::reportProgress()
{
    const qint64 length = m_reply->header(QNetworkRequest::ContentLengthHeader).toLongLong();
    const qint64 total = length > 0 ? length : m_expectedSize;
    if (total <= 0)
        return;
    const auto percent = uint(m_storedBytes * 100 / total);
    if (std::exchange(m_lastPercent, percent) == percent)
        return;
    logDebug() << "download progress" << percent;
    emit downloadProgress(percent);
}

void FileDownloadPrivate::downloadFinished()
{
    const QUrl target = redirectTarget(m_reply);
    if (m_reply->error() != QNetworkReply::NoError) {
        logError() << "file download error" << int(m_reply->error());
        fail(m_reply->error(), maskedErrorString(m_reply));
    } else if (httpStatus(m_reply) / 100 == 2) {
        if (!storeBody())
            return;
        // When the server hangs up right behind a part of the body, Qt now and then reports no error.
        if (m_storedBytes < m_reply->header(QNetworkRequest::ContentLengthHeader).toLongLong())
            fail(QNetworkReply::RemoteHostClosedError, "Connection closed");
        else
            complete({});
    } else if (target.isEmpty()) {
        fail(QNetworkReply::ProtocolFailure, QString("Unexpected status %1").arg(httpStatus(m_reply)));
    } else if (++m_redirects > maxRedirects) {
        fail(QNetworkReply::TooManyRedirectsError, "Too many redirects");
    } else {
        logDebug() << "redirecting to " << target;
        abandonReply(m_reply, this);
        request(target);
    }
}

void FileDownloadPrivate::fail(int code, const QString &errMsg)
{
    const bool removed = QFile::remove(m_destination);
    logError() << "error" << code << "downloading file, deleting local file" << removed;
    complete(errMsg);
}

void FileDownloadPrivate::complete(const QString &errMsg)
{
    abandonReply(m_reply, this);
    m_file.close();
    logInfo() << "download complete";
    emit downloadComplete(m_url.toString(), m_destination, errMsg);
}

} // namespace velmo

#include "moc_filedownloadprivate.cpp"
