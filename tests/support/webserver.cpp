/*
 * Runs an HTTP or HTTPS server inside the test process and picks each reply by the path of the
 * request, from a table that the test fills. The constructor starts listening and notes the port
 * really in use, so that url() gives addresses that reach the server. A request is recorded first
 * and then passed to the handler its path has at that moment. A test can therefore change a reply
 * between two requests and count afterwards what came in.
 */
#include "webserver.h"

#include "program.h"

#include <QSslKey>
#include <QTemporaryDir>

#include <algorithm>

namespace velmo::test {

namespace {

// The certificate signs itself, so a client accepts it only through the process-wide default
// configuration changed here. Both files vanish with the folder on return, so they are read into
// memory before that.
QSslConfiguration newTrustedIdentity(const QString &host)
{
    const QTemporaryDir folder;
    const QString keyFile = folder.filePath("key"), certificateFile = folder.filePath("certificate");
    const QString kind = QHostAddress(host).isNull() ? "DNS" : "IP";
    const Outcome made =
        run({"openssl", "req", "-x509", "-newkey", "ec", "-pkeyopt", "ec_paramgen_curve:prime256v1", "-noenc",
             "-subj", "/CN=" + host, "-addext", "subjectAltName=" + kind + ':' + host, "-keyout", keyFile,
             "-out", certificateFile});
    EXPECT_EQ(made.status, 0) << qPrintable(made.output);
    const QSslCertificate certificate(readFile(certificateFile));

    QSslConfiguration configuration = QSslConfiguration::defaultConfiguration();
    configuration.addCaCertificate(certificate);
    QSslConfiguration::setDefaultConfiguration(configuration);

    // From here on only the returned copy changes, so the default gains the trust but not the
    // server's key.
    configuration.setLocalCertificate(certificate);
    configuration.setPrivateKey(QSslKey(readFile(keyFile), QSsl::Ec));
    // QueryPeer goes on with the handshake even if the client sends no certificate.
    configuration.setPeerVerifyMode(QSslSocket::QueryPeer);
    return configuration;
}

} // namespace

WebServer::WebServer(const QUrl &address)
    : m_address(address.adjusted(QUrl::RemovePath | QUrl::RemoveQuery)),
      m_server([this](const HttpRequest &request, QTcpSocket *socket) { serve(request, socket); })
{
    if (address.scheme() == "https")
        m_server.setTls(newTrustedIdentity(address.host()));
    const QHostAddress host(address.host() == "localhost" ? "127.0.0.1" : address.host());
    EXPECT_TRUE(m_server.listen(host, address.port(0))) << qPrintable(m_server.errorString());
    m_address.setPort(m_server.serverPort());
}

QString WebServer::url(const QString &path) const
{
    return m_address.toString() + path;
}

void WebServer::answer(const QString &path, const HttpResponse &response)
{
    handle(path, [response](const HttpRequest &, QTcpSocket *socket) { response.send(socket); });
}

void WebServer::redirect(const QString &path, const QString &target)
{
    answer(path, {302, "moved", {"Location: " + target.toUtf8()}});
}

void WebServer::hang(const QString &path)
{
    // An empty function body still counts as a handler, so serve() does not fall back to 404.
    handle(path, [](const HttpRequest &, QTcpSocket *) {});
}

void WebServer::handle(const QString &path, HttpServer::Handler handler)
{
    m_handlers[path] = std::move(handler);
}

int WebServer::count(const QString &path) const
{
    return int(std::count_if(m_requests.begin(), m_requests.end(),
                             [&](const HttpRequest &request) { return request.url.path() == path; }));
}

void WebServer::serve(const HttpRequest &request, QTcpSocket *socket)
{
    m_requests << request;
    // The handler is a copy, so it stays valid even if it replaces the entry for its own path
    // while it runs.
    if (const HttpServer::Handler handler = m_handlers.value(request.url.path()))
        handler(request, socket);
    else
        HttpResponse{404}.send(socket);
}

} // namespace velmo::test
