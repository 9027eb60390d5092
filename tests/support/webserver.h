#pragma once

#include <http/httpserver.h>

#include <QTcpSocket>

namespace velmo::test {

/// A web server that answers as the test tells it, with 404 where it was told nothing, and keeps the
/// requests. It works while the test's event loop runs.
///
///     WebServer maker(Deployment::current().serverUrl("/"));
///     maker.answer("/api/gettz", {200, R"({"time_zone": "Europe/Paris"})"});
class WebServer {
public:
    /// Listens at the URL's host, a numeric address or "localhost", and port; a free port when it names none.
    /// With "https" it shows a certificate for that host, which this process then trusts, and asks for the
    /// client's.
    explicit WebServer(const QUrl &address = QUrl("http://127.0.0.1"));

    QString url(const QString &path = "/") const;

    /// Each of these replaces what was said for the path before; the query plays no part.
    void answer(const QString &path, const HttpResponse &response);
    void redirect(const QString &path, const QString &target);
    /// Takes the request and never answers.
    void hang(const QString &path);
    void handle(const QString &path, HttpServer::Handler handler);

    const QList<HttpRequest> &requests() const { return m_requests; }
    int count(const QString &path) const;

private:
    void serve(const HttpRequest &request, QTcpSocket *socket);

    QUrl m_address;
    QMap<QString, HttpServer::Handler> m_handlers;
    QList<HttpRequest> m_requests;
    HttpServer m_server;
};

} // namespace velmo::test
