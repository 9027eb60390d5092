/*
 * Turns JSON messages from a websocket client into Qt signals. The client lives on a thread passed
 * in from outside, and its signals arrive here through queued connections, so parsing and emitting
 * happen on this object's own thread. invokeSignal() looks for the message's component and action
 * in the routes table and emits the signal of the matching row.
 */
#include "serverws.h"

#include <basekit/logger.h>
#include <kvtree/json.h>
#include <pushlink/websocketclient.h>

#include <QThread>
#include <QTimer>

namespace velmo {

namespace {

constexpr int openingMs = 200;

// A row matches when the component is equal and the action fits; an empty prefix fits every
// action.
struct Route {
    enum Match { Prefix, Whole };

    const char *component;
    const char *action;
    Match match;
    void (ServerWS::*signal)(QString, QString);
};

// The first matching row wins. With component "user", the action "recordings:added" fits a prefix,
// while "favorite_shows:updated2" fits no row and is dropped without a log entry.
constexpr Route routes[] = {
    {"setup", "", Route::Prefix, &ServerWS::setupMessage},
    {"settings", "", Route::Prefix, &ServerWS::deviceSettingsMessage},
    {"profile", "", Route::Prefix, &ServerWS::userProfileMessage},
    {"livetv", "", Route::Prefix, &ServerWS::livetvMessage},
    {"epg", "", Route::Prefix, &ServerWS::epgMessage},
    {"user", "recordings:", Route::Prefix, &ServerWS::recordingMessage},
    {"user", "favorite_shows:updated", Route::Whole, &ServerWS::recordingMessage},
    {"device", "recordings:", Route::Prefix, &ServerWS::recordingMessage},
    {"device", "system:", Route::Prefix, &ServerWS::systemMessage},
};

} // namespace

// The client gets no parent because Qt refuses to move an object with a parent to another thread.
ServerWS::ServerWS(QThread *thread, QObject *parent)
    : QObject(parent), m_socketClient(new WebSocketClient(nullptr))
{
    m_socketClient->moveToThread(thread);
    QObject::connect(m_socketClient, &WebSocketClient::wsMessage, this, &ServerWS::invokeSignal);
    QObject::connect(m_socketClient, &WebSocketClient::wsClosed, this, &ServerWS::handleClose);
    QObject::connect(m_socketClient, &WebSocketClient::wsOpened, this, &ServerWS::connectionOpened);
    QObject::connect(m_socketClient, &WebSocketClient::wsConnectionError, this, &ServerWS::connectError);
}

ServerWS::~ServerWS()
{
    // From here on the client can no longer call into this half-destroyed object.
    m_socketClient->disconnect(this);
    if (QThread *thread = m_socketClient->thread()) {
        // The client must be deleted on its own thread. Qt still carries out deferred deletions
        // when a thread finishes, so this works although its event loop has ended.
        QObject::connect(thread, &QThread::finished, m_socketClient, &QObject::deleteLater);
        // Only tells the event loop to end; whoever owns the thread has to wait for it.
        thread->exit(0);
    }
}

bool ServerWS::connect(QString)
{
    logError() << "unexpected connect with no network";
    // The signal comes from the event loop, after connect() has returned, and not at all if this
    // object is gone by then.
    QTimer::singleShot(openingMs, this, &ServerWS::connectionOpened);
    return true;
}

void ServerWS::invokeSignal(QByteArray data)
{
    logInfo() << "Got message from websocket" << data.constData();
    json::Value root;
    if (!json::Reader().parse(data, root)) {
        logError() << "Error parsing websocket message:" << data.constData();
        return;
    }

    const QString component = root.get("component").asQString();
    const QString action = root.get("action").asQString();
    for (const Route &route : routes) {
        if (component == route.component &&
            (route.match == Route::Whole ? action == route.action : action.startsWith(route.action))) {
            // The row holds a pointer to the signal, so one emit serves all routes.
            emit(this->*route.signal)(action, root.get("parameters").toStyledString());
            return;
        }
    }
}

void ServerWS::handleClose()
{
    emit connectionClosed();
}

} // namespace velmo

#include "moc_serverws.cpp"
