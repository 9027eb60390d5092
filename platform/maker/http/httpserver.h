#pragma once

#include <QMap>
#include <QSslConfiguration>
#include <QTcpServer>
#include <QUrl>

#include <functional>
#include <optional>

namespace velmo {

struct HttpRequest {
    QByteArray method;
    /// Path and query.
    QUrl url;
    /// By their names in lower case.
    QMap<QByteArray, QByteArray> headers;
    QByteArray body;
    /// Null unless the client has shown one.
    QSslCertificate certificate;
};

struct HttpResponse {
    int status = 200;
    QByteArray body = {};
    /// Whole lines without their ends, such as "Location: /new".
    QByteArrayList headers = {};
    /// In place of the usual reason phrase.
    QByteArray reason = {};

    /// Sends the answer, with its length, and closes the connection.
    void send(QTcpSocket *socket) const;
    /// The same with a file of any size in place of the body; 404 when it can't be read.
    void sendFile(QTcpSocket *socket, const QString &path) const;
    /// The status line and the headers, up to the empty line. Without a length the connection's end marks
    /// that of the body.
    QByteArray head(std::optional<qint64> length) const;
};

/// A small HTTP server that takes one request on each connection. Lives on the thread that made it.
class HttpServer : public QTcpServer {
public:
    /// Answers on the socket, at once or later. The socket is deleted when its connection has ended.
    using Handler = std::function<void(const HttpRequest &request, QTcpSocket *socket)>;

    explicit HttpServer(Handler handler, QObject *parent = nullptr);

    /// Speaks https from the next connection on.
    void setTls(const QSslConfiguration &configuration) { m_tls = configuration; }

protected:
    void incomingConnection(qintptr descriptor) override;

private:
    const Handler m_handler;
    std::optional<QSslConfiguration> m_tls;
};

} // namespace velmo
