#pragma once

#include "ijsonrpcserver.h"
#include "jsonsplitter.h"

#include <QTimer>

class QTcpSocket;

namespace velmo {

/// One client of a JsonTcpBroker. It runs a few requests at a time and then lets the event loop turn, and
/// takes no more while the client leaves its answers unread. It deletes itself when the client has gone.
class JsonTcpConnection : public QObject {
    Q_OBJECT

public:
    /// Takes over the socket.
    JsonTcpConnection(IJsonRpcServer *server, QTcpSocket *socket, QObject *parent);
    ~JsonTcpConnection() override;

private:
    void serve();
    /// False when nothing new has come.
    bool receive();
    void parseRequest(const QByteArray &text);
    void sendResponse(const JsonResponse &response);
    void onBytesWritten();
    void onClientDisconnected();
    void drop();
    bool isConnected() const;

    IJsonRpcServer *m_server;
    QTcpSocket *m_socket;
    const QString m_peer;
    JsonSplitter m_splitter;
    QByteArray m_firstBytes;
    QTimer m_nextTurn;
    QTimer m_waitForRest;
    QTimer m_waitForReader;
};

} // namespace velmo
