/*
 * Brings the push channel's WebSocket up, with the address from the settings or with one that the
 * server is asked for. Both ways meet in connectTo(), and the channel's signals then lead to
 * connected() or unconnected(). An address from the server is kept in m_webSocketUrl for later
 * attempts until one fails. m_connecting is set from the start of an attempt to its outcome, which
 * tells a failed attempt from the loss of a working connection. Nothing here tries again by
 * itself.
 */
#include "pushconnector.h"

#include "http/replies.h"
#include "servercomm.h"
#include "serverws.h"
#include "settings/localsettings.h"

#include <basekit/logtrace.h>
#include <kvtree/json.h>

#include <QNetworkReply>

#include <optional>
#include <utility>

namespace velmo {

namespace {

// Returns no value, as opposed to an empty address, if the request failed or the body is not a
// JSON object. onWSFinished() then gives the attempt up.
std::optional<QString> addressIn(QNetworkReply *reply)
{
    if (reply->error()) {
        logError() << "websocket get failed with error" << int(reply->error()) << maskedErrorString(reply);
        return {};
    }
    const QByteArray body = reply->readAll();
    json::Reader reader;
    json::Value answer;
    if (!reader.parse(body, answer)) {
        logError() << "Error parsing Json RPC request. Error is " << reader.getFormattedErrorMessages()
                   << " Request is: " << body;
        return {};
    }
    if (!answer.isObject()) {
        logError() << "setup replay not a json object";
        return {};
    }
    const QString address = answer.get("ws_url").asQString();
    logInfo() << "websocket reply:" << QUrl(address);
    return address;
}

} // namespace

PushConnector::PushConnector(ServerWS *channel, ServerComm &server, const LocalSettings &settings,
                             QObject *parent)
    : QObject(parent), m_channel(channel), m_server(server), m_settings(settings)
{
    connect(channel, &ServerWS::connectionOpened, this, &PushConnector::onWebSocketConnected);
    connect(channel, &ServerWS::connectionClosed, this, &PushConnector::onWebSocketDisconnected);
    connect(channel, &ServerWS::connectError, this, &PushConnector::onWebSocketConnectionError);
}

// Without a stored address it returns false and emits nothing, so the caller has to act on the
// result. The stored address does not go into m_webSocketUrl.
bool PushConnector::connectToStoredAddress()
{
    const QString address = m_settings.wsUrl();
    if (address.isEmpty()) {
        logError() << "No websocket url info. Not connecting to websocket.";
        return false;
    }
    logInfo() << "Connecting to websocket" << QUrl(address);
    connectTo(address);
    return true;
}

void PushConnector::connectToServersAddress()
{
    // Gives up an older request first, since its late answer would start a second attempt beside
    // this one.
    abandonReply(m_webSocketUrlReply, this);
    if (!m_webSocketUrl.isEmpty()) {
        logInfo() << "using previous websocket url";
        return connectTo(m_webSocketUrl);
    }

    logInfo() << "get new websocket url, calling ws endpoint";
    const QString host = m_settings.serverHost();
    // Set before the request, so that fetching the address already counts as part of the attempt.
    m_connecting = true;
    await(m_server.get("http://" + host + "/api/v2/device/current/ws", true));
}

void PushConnector::connectTo(const QString &address)
{
    m_connecting = true;
    m_channel->connect(address);
}

// Serves the first request and every redirect after it, so m_webSocketUrlReply points to the one
// that is outstanding.
void PushConnector::await(QNetworkReply *reply)
{
    m_webSocketUrlReply = reply;
    connect(reply, &QNetworkReply::finished, this, [this, reply] { onWSFinished(reply); });
}

void PushConnector::onWSFinished(QNetworkReply *reply)
{
    const LogTrace trace("void velmo::Application::onWSFinished()", __FILE__, __LINE__);
    // The reply is still emitting its signal, so it can't be deleted directly. It stays readable
    // below until control is back in the event loop.
    reply->deleteLater();
    // Has to come before await(), which stores the redirected request here.
    m_webSocketUrlReply = nullptr;
    if (QNetworkReply *next = ServerComm::handleGetRedirect(reply)) {
        logInfo() << "websocket redirected";
        return await(next);
    }

    if (const std::optional<QString> address = addressIn(reply)) {
        m_webSocketUrl = *address;
        connectTo(m_webSocketUrl);
    } else {
        m_connecting = false;
        emit unconnected();
    }
}

void PushConnector::onWebSocketConnected()
{
    logInfo() << "websocket connected";
    // From now on a disconnect means that a working connection was lost, and the address is kept.
    m_connecting = false;
    emit connected();
}

void PushConnector::onWebSocketDisconnected()
{
    logInfo() << "websocket disconnected";
    // Reads the flag and clears it in one step. If it was still set, the address never led to a
    // connection; forgetting it makes the next connectToServersAddress() ask the server anew.
    if (std::exchange(m_connecting, false)) {
        logInfo() << "clear websocket url";
        m_webSocketUrl.clear();
    }
    emit unconnected();
}

void PushConnector::onWebSocketConnectionError()
{
    logInfo() << "websocket connect error";
    // An address that could not be reached is dropped whatever the flag says, so it is not reused.
    m_webSocketUrl.clear();
    m_connecting = false;
    emit unconnected();
}

} // namespace velmo

#include "moc_pushconnector.cpp"
