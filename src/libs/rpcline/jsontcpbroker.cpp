#include "jsontcpbroker.h"

#include "jsontcpconnection.h"

#include <basekit/logger.h>

#include <QTcpServer>

#include <algorithm>

namespace velmo {

/// Leaves half of the usual 1024 file descriptors to the rest of the program.
constexpr int maxConnections = 500;
constexpr int maxConnectionsOfOne = maxConnections / 2;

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
    const auto others = m_listener->findChildren<JsonTcpConnection *>();
    auto *connection = new JsonTcpConnection(m_server, socket, m_listener);
    const auto ofThisPeer = std::count_if(
        others.begin(), others.end(), [=](const auto *other) { return other->peer() == connection->peer(); });
    if (others.size() >= maxConnections || ofThisPeer >= maxConnectionsOfOne) {
        logWarning() << "Too many connections, refusing" << connection->peer();
        delete connection;
    } else {
        logInfo() << "New Connection: " << connection->peer();
    }
}

} // namespace velmo

#include "moc_jsontcpbroker.cpp"
