/*
 * Reads one HTTP request from each connection and lets a handler answer it. A connection's bytes
 * gather in a buffer of its own, and parseRequest goes over the whole buffer whenever more arrive,
 * until the request is whole or broken. The handler then writes to the socket through
 * HttpResponse, whose send and sendFile also close the connection, upon which the socket deletes
 * itself.
 */
#include "httpserver.h"

#include <QFile>
#include <QSslSocket>

namespace velmo {

namespace {

constexpr int maxRequestBytes = 16 << 20;
constexpr qint64 chunkBytes = 256 << 10;

enum class Parsed { Incomplete, Broken, Whole };

Parsed parseRequest(const QByteArray &text, HttpRequest &request)
{
    const int headEnd = text.indexOf("\r\n\r\n");
    // This comes before the test for the head's end, so a client that never ends its head is
    // turned down at 16 MiB instead of filling the memory.
    if (text.size() > maxRequestBytes)
        return Parsed::Broken;
    if (headEnd < 0)
        return Parsed::Incomplete;

    // Splitting at the line feed leaves a carriage return on the lines; trimmed() takes it off the
    // header values, and the third word of the request line isn't looked at.
    QByteArrayList lines = text.left(headEnd).split('\n');
    const QByteArrayList words = lines.takeFirst().split(' ');
    if (words.size() != 3 || !words[1].startsWith('/'))
        return Parsed::Broken;
    request.method = words[0];
    request.url = QUrl::fromEncoded(words[1]);
    for (const QByteArray &line : qAsConst(lines)) {
        const int colon = line.indexOf(':');
        if (colon <= 0)
            return Parsed::Broken;
        request.headers[line.left(colon).toLower()] = line.mid(colon + 1).trimmed();
    }

    bool isNumber = false;
    const int length = request.headers.value("content-length", "0").toInt(&isNumber);
    if (!isNumber || length < 0 || length > maxRequestBytes)
        return Parsed::Broken;
    // Bytes after the announced length are dropped. A shorter body means that more has yet to
    // arrive.
    request.body = text.mid(headEnd + 4, length);
    return request.body.size() == length ? Parsed::Whole : Parsed::Incomplete;
}

} // namespace

QByteArray HttpResponse::head(std::optional<qint64> length) const
{
    const QByteArray phrase = !reason.isEmpty() ? reason : QByteArray(status < 400 ? "OK" : "Error");
    QByteArrayList lines{"HTTP/1.1 " + QByteArray::number(status) + ' ' + phrase, "Connection: close"};
    if (length)
        lines << "Content-Length: " + QByteArray::number(*length);
    return (lines + headers).join("\r\n") + "\r\n\r\n";
}

void HttpResponse::send(QTcpSocket *socket) const
{
    socket->write(head(body.size()) + body);
    // Qt sends what is still waiting in the socket before it closes the connection.
    socket->disconnectFromHost();
}

void HttpResponse::sendFile(QTcpSocket *socket, const QString &path) const
{
    auto *file = new QFile(path, socket);
    if (!file->open(QIODevice::ReadOnly)) {
        HttpResponse{404}.send(socket);
        return;
    }
    // The head's own bytesWritten starts the copying. Each later one adds a chunk once less than
    // 256 KiB is waiting, so a large file never sits in memory whole. At the file's end read()
    // gives nothing, write() returns 0 and the connection closes. The file belongs to the socket
    // and goes with it.
    QObject::connect(socket, &QIODevice::bytesWritten, file, [socket, file] {
        if (socket->bytesToWrite() < chunkBytes && socket->write(file->read(chunkBytes)) <= 0)
            socket->disconnectFromHost();
    });
    socket->write(head(file->size()));
}

HttpServer::HttpServer(Handler handler, QObject *parent) : QTcpServer(parent), m_handler(std::move(handler))
{
}

void HttpServer::incomingConnection(qintptr descriptor)
{
    // Making a QSslSocket loads the TLS library, which plain HTTP can do without.
    QSslSocket *secure = m_tls ? new QSslSocket(this) : nullptr;
    QTcpSocket *socket = secure ? secure : new QTcpSocket(this);
    socket->setSocketDescriptor(descriptor);
    connect(socket, &QTcpSocket::disconnected, socket, &QObject::deleteLater);
    connect(socket, &QTcpSocket::readyRead, this, [this, socket, secure, text = QByteArray()]() mutable {
        text += socket->readAll();
        // Lives until this call returns; a handler that answers later must copy what it needs.
        HttpRequest request;
        const Parsed parsed = parseRequest(text, request);
        if (parsed == Parsed::Incomplete)
            return;
        // From here on further bytes are ignored, so the handler runs at most once for a
        // connection.
        disconnect(socket, &QTcpSocket::readyRead, this, nullptr);
        if (secure)
            request.certificate = secure->peerCertificate();
        if (parsed == Parsed::Whole)
            m_handler(request, socket);
        else
            HttpResponse{400}.send(socket);
    });
    if (secure) {
        secure->setSslConfiguration(*m_tls);
        secure->startServerEncryption();
    }
}

} // namespace velmo
