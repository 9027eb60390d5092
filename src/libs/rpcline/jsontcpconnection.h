#pragma once

#include "ijsonrpcserver.h"
#include "jsonsplitter.h"

#include <QSocketNotifier>
#include <QTimer>

namespace velmo {

/// One client of a JsonTcpBroker. It runs a few requests at a time and then lets the event loop turn, and
/// takes no more while the client leaves its answers unread. It deletes itself when the client has gone.
/// It uses the bare socket, since a QTcpSocket hangs up on a client that has only closed its sending side.
class JsonTcpConnection : public QObject {
    Q_OBJECT

public:
    /// Takes over the socket.
    JsonTcpConnection(IJsonRpcServer *server, int socket, QObject *parent);
    ~JsonTcpConnection() override;

    const QString &peer() const { return m_peer; }

private:
    void serve();
    /// False when nothing new has come.
    bool receive();
    void awaitMore();
    void parseRequest(const QByteArray &text);
    void sendResponse(const JsonResponse &response);
    void flush();
    void drop();

    IJsonRpcServer *m_server;
    const int m_socket;
    const QString m_peer;
    QSocketNotifier m_readable;
    QSocketNotifier m_writable;
    bool m_clientSends = true;
    bool m_clientListens = true;
    bool m_speaksJson = false;
    JsonSplitter m_splitter;
    QByteArray m_unsent;
    QTimer m_nextTurn;
    QTimer m_waitForFirst;
    QTimer m_waitForRest;
    QTimer m_waitForReader;
};

} // namespace velmo
