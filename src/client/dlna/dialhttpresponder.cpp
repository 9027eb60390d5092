/*
 * Answers DIAL requests by looking at the browser and steering it. The server's callback only
 * posts a request to a queue; handleDialRequest() then turns foreign pages away before anything
 * else, and picks the action by method and path. Whether the application runs is asked of the skin
 * whenever an answer depends on it, so a page that was closed on the screen counts as stopped too.
 */
#include "dialhttpresponder.h"

#include "application.h"
#include "device/deployment.h"
#include "view/declarativeview.h"

#include <basekit/logger.h>

#include <QQuickItem>
#include <QRegularExpression>
#include <QUrlQuery>

namespace velmo {

namespace {

bool isYouTubeRunning()
{
    const DeclarativeView *view = Application::instance()->declarativeView();
    const QObject *root = view ? view->rootObject() : nullptr;
    QObject *skin = root ? root->findChild<QObject *>("velmo") : nullptr;
    QVariant shown;
    if (!skin || !QMetaObject::invokeMethod(skin, "runningBrowserUrl", Q_RETURN_ARG(QVariant, shown)))
        return false;

    const QUrl &page = Deployment::current().dialLaunchUrl;
    const QString marker = page.authority().remove(QRegularExpression("^www\\.")) + page.path();
    return !marker.isEmpty() && shown.toUrl().toString().contains(marker);
}

/// A browser at home sends requests here for any page that it has opened, and names the page's origin. It
/// names none for a page that passes the box off as its own server, but then the host gives the page away.
bool isFromForeignPage(const bdlna::HttpServer::Request &request)
{
    const QString origin = QString(request.origin.c_str()).toLower();
    const QUrl &ours = Deployment::current().dialLaunchUrl;
    // Other origins, and none at all, don't count as a page here; the host alone decides about
    // them.
    const bool isPage = origin == "null" || origin.startsWith("http:") || origin.startsWith("https:") ||
                        origin.startsWith("file:");
    if (isPage && origin != ours.scheme() + "://" + ours.authority())
        return true;
    // Parsing it as a URL cuts off the port, so box:12789 is compared as box. A request without a
    // host passes.
    const QString host = QUrl(("http://" + request.host).c_str()).host();
    const bool isLocal = host == "localhost" && request.address == "127.0.0.1";
    return !request.host.empty() && !isLocal && host != request.address.c_str();
}

std::string description(const QString &runAddress)
{
    // This arg() fills both places in one pass, so a %1 inside the address stays as it is.
    return QString("<?xml version=\"1.0\" encoding=\"UTF-8\"?>\r\n"
                   "<service xmlns=\"urn:dial-multiscreen-org:schemas:dial\">\r\n"
                   "<name>YouTube</name>\r\n"
                   "<options allowStop=\"true\"/>\r\n"
                   "<state>%1</state>\r\n"
                   "<link rel=\"run\" href=\"%2\"/>\r\n"
                   "</service>\r\n")
        .arg(isYouTubeRunning() ? "running" : "stopped", runAddress.toHtmlEscaped())
        .toStdString();
}

void runBrowser(const char *body)
{
    // Decoded here and encoded again below, so that a & or # in the code can't end the parameter.
    const QString code = QUrlQuery(QString::fromUtf8(body)).queryItemValue("pairingCode", QUrl::FullyDecoded);
    const QString launchAddress = Deployment::current().dialLaunchUrl.toString() + "?pairingCode=";
    // Logged before the code is added, which keeps the code out of the log.
    logInfo() << "Launching YouTube with url: " << launchAddress;
    Application::instance()->goHome(true);
    Application::instance()->launchBrowser(launchAddress + QUrl::toPercentEncoding(code));
}

} // namespace

DialHttpResponder::DialHttpResponder()
    : m_server([this](const Server::Request &request, const Server::Reply &reply) {
          // Captured by value, since the task may run after this callback has returned.
          m_requests.post([request, reply] { handleDialRequest(request, reply); });
      })
{
    if (!m_server.listen(port))
        logError() << "cannot listen for DIAL requests on port" << port;
}

void DialHttpResponder::handleDialRequest(const Server::Request &request, const Server::Reply &reply)
{
    const bool isYouTube = request.path == "/apps/YouTube" || request.path == "/apps//YouTube";
    const std::string runAddress = "http://" + request.host + request.path + "/run";

    if (isFromForeignPage(request)) {
        logWarning() << "Refusing a DIAL request from" << request.origin.c_str() << "for"
                     << request.host.c_str();
        reply({403});
    } else if (request.method == "GET" && isYouTube) {
        reply({200, {{"Content-Type", "application/xml"}}, description(runAddress.c_str())});
    } else if (request.method == "POST" && isYouTube) {
        // Must come before the launch, which changes what isYouTubeRunning() finds: 200 when the
        // page is already shown, 201 with the run address otherwise. The browser is launched in
        // both cases.
        reply(isYouTubeRunning() ? Server::Response{200} : Server::Response{201, {{"Location", runAddress}}});
        runBrowser(request.body.c_str());
    } else if (request.method == "DELETE") {
        // The path isn't looked at, so the run address works as well. Ending what doesn't run also
        // gives 200.
        if (isYouTubeRunning()) {
            logInfo() << "Closing YouTube";
            Application::instance()->closeBrowser();
        }
        reply({200});
    } else {
        reply({404, {}, "What are you looking for??"});
    }
}

} // namespace velmo
