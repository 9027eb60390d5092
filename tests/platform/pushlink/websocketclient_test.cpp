/*
 * Runs the client against a local server that answers one message in capitals and then closes. The
 * signals are gathered in a single list, so both their kind and their order are checked: a
 * connection that stood ends with closed, one that never did with error, and neither gives both.
 */
#include <pushlink/websocketclient.h>

#include <support/testing.h>

#include <QWebSocket>
#include <QWebSocketServer>

namespace velmo::test {
namespace {

TEST(WebSocketClient, TellsAnEndedConnectionFromOneThatNeverStood)
{
    QWebSocketServer server("echo", QWebSocketServer::NonSecureMode);
    ASSERT_TRUE(server.listen(QHostAddress::LocalHost));
    QObject::connect(&server, &QWebSocketServer::newConnection, [&] {
        QWebSocket *peer = server.nextPendingConnection();
        peer->setParent(&server);
        QObject::connect(peer, &QWebSocket::textMessageReceived, [peer](const QString &text) {
            peer->sendTextMessage(text.toUpper());
            peer->close();
        });
    });

    QStringList events;
    WebSocketClient client;
    // Sent on opening, as there is no connection before. The accent shows that text beyond ASCII
    // survives both ways.
    QObject::connect(&client, &WebSocketClient::wsOpened, [&] { client.send("é"); });
    QObject::connect(&client, &WebSocketClient::wsMessage, [&](const QByteArray &text) { events << text; });
    QObject::connect(&client, &WebSocketClient::wsClosed, [&] { events << "closed"; });
    QObject::connect(&client, &WebSocketClient::wsConnectionError, [&] { events << "error"; });

    client.open(server.serverUrl());
    ASSERT_TRUE(waitUntil([&] { return events.contains("closed"); }));
    // Nothing is expected to listen on port 1, so this attempt fails before it is open.
    client.open(QUrl("ws://127.0.0.1:1"));
    ASSERT_TRUE(waitUntil([&] { return events.contains("error"); }));
    EXPECT_EQ(events.join(' '), "É closed error");
}

} // namespace
} // namespace velmo::test
