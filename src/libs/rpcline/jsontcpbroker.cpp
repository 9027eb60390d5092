#include "jsontcpbroker.h"

#include "jsontcpconnection.h"

#include <basekit/logger.h>

#include <QHash>
#include <QTcpServer>
#include <QTimer>

#include <algorithm>
#include <chrono>

namespace velmo {

/// Leaves most of the usual 1024 file descriptors to the rest of the program.
constexpr int maxConnections = 250;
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
    makeRoom();
    const auto *connection = new JsonTcpConnection(m_server, socket, m_listener);
    logInfo() << "New Connection: " << connection->peer();
}

void JsonTcpBroker::makeRoom()
{
    const auto connections = m_listener->findChildren<JsonTcpConnection *>(); // the oldest first
    if (connections.size() < maxConnections)
        return;
    QHash<QString, int> counts;
    for (const auto *connection : connections)
        ++counts[connection->peer()];
    const auto *oldest =
        *std::max_element(connections.begin(), connections.end(), [&](const auto *a, const auto *b) {
            return counts[a->peer()] < counts[b->peer()];
        });
    logWarning() << "Too many connections, closing the oldest of" << oldest->peer();
    delete oldest;
}

} // namespace velmo

#include "moc_jsontcpbroker.cpp"
