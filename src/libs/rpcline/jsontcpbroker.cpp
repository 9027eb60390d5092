#include "jsontcpbroker.h"

#include "jsontcpconnection.h"

#include <basekit/logger.h>

#include <QTcpServer>
#include <QTimer>

#include <algorithm>
#include <chrono>

namespace velmo {

/// Leaves half of the usual 1024 file descriptors to the rest of the program.
constexpr int maxConnections = 500;
constexpr int maxConnectionsOfOne = maxConnections / 2;
constexpr std::chrono::milliseconds restPeriod{100};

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
    // Without free descriptors, for one, it lets nobody in any more.
    connect(m_listener, &QTcpServer::acceptError, m_listener,
            [this] { QTimer::singleShot(restPeriod, m_listener, &QTcpServer::resumeAccepting); });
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
