#include "jsontcpbroker.h"

#include "jsontcpconnection.h"

#include <basekit/logger.h>

#include <QTcpServer>
#include <QTcpSocket>

namespace velmo {

/// Leaves half of the usual 1024 file descriptors to the rest of the program.
constexpr int maxConnections = 500;

JsonTcpBroker::JsonTcpBroker(IJsonRpcServer *server, short port, QObject *parent)
    : QObject(parent), m_server(server), m_listener(new QTcpServer(this))
{
    logInfo() << "Starting JSON-RPC TCP Broker on port: " << quint16(port);
    connect(m_listener, &QTcpServer::newConnection, this, &JsonTcpBroker::incomingConnection);
    if (!m_listener->listen(QHostAddress::AnyIPv4, quint16(port)))
        logError() << "Error setting connection with a new client: " << m_listener->errorString();
}

JsonTcpBroker::~JsonTcpBroker()
{
    delete m_listener;
    logInfo() << "Stopping JSON-RPC TCP Broker";
}

void JsonTcpBroker::incomingConnection()
{
    while (QTcpSocket *socket = m_listener->nextPendingConnection()) {
        if (m_listener->children().size() > maxConnections) {
            logWarning() << "Too many connections, refusing" << socket->peerAddress().toString();
            delete socket;
        } else {
            logInfo() << "New Connection: " << socket->peerAddress().toString();
            new JsonTcpConnection(m_server, socket, m_listener);
        }
    }
}

} // namespace velmo
