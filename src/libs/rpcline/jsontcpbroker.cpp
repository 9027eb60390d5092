#include "jsontcpbroker.h"

#include "jsontcpconnection.h"

#include <basekit/logger.h>

#include <QTcpServer>

namespace velmo {

/// Leaves half of the usual 1024 file descriptors to the rest of the program.
constexpr int maxConnections = 500;

/// The parent of the connections.
class JsonTcpBroker::Listener : public QTcpServer {
public:
    using QTcpServer::QTcpServer;

protected:
    void incomingConnection(qintptr socket) override
    {
        static_cast<JsonTcpBroker *>(parent())->incomingConnection(int(socket));
    }
};

JsonTcpBroker::JsonTcpBroker(IJsonRpcServer *server, short port, QObject *parent)
    : QObject(parent), m_server(server), m_listener(new Listener(this))
{
    logInfo() << "Starting JSON-RPC TCP Broker on port: " << quint16(port);
    if (!m_listener->listen(QHostAddress::AnyIPv4, quint16(port)))
        logError() << "Error setting connection with a new client: " << m_listener->errorString();
}

JsonTcpBroker::~JsonTcpBroker()
{
    delete m_listener;
    logInfo() << "Stopping JSON-RPC TCP Broker";
}

void JsonTcpBroker::incomingConnection(int socket)
{
    const bool full = m_listener->children().size() >= maxConnections;
    auto *connection = new JsonTcpConnection(m_server, socket, m_listener);
    if (full) {
        logWarning() << "Too many connections, refusing" << connection->peer();
        delete connection;
    } else {
        logInfo() << "New Connection: " << connection->peer();
    }
}

} // namespace velmo
