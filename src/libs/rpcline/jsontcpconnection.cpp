/*
 * Serves one client's socket from the event loop. serve() takes whole requests out of the splitter
 * and runs them on the server, and flush() writes the answers; when the splitter has none,
 * receive() fetches more bytes, and awaitMore() chooses between waiting and ending. Two flags, for
 * whether the client still sends and still listens, decide how the object winds up. Reading is
 * switched off when serve() begins and comes on again only in awaitMore().
 */
#include "jsontcpconnection.h"

#include "jsonrpccaller.h"
#include "jsontcpbroker.h"

#include <basekit/logger.h>

#include <QHostAddress>

#include <cstring>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <sys/socket.h>
#include <unistd.h>

namespace velmo {
namespace {

using namespace std::chrono_literals;

constexpr int requestsPerTurn = 4;
constexpr int bufferBytes = 64 << 10;

// Reads the address as IPv4. QHostAddress takes the number in host byte order, hence ntohl(). If
// getpeername() fails, the zeroed address gives 0.0.0.0.
QString peerOf(int socket)
{
    sockaddr_in address{};
    socklen_t size = sizeof address;
    getpeername(socket, reinterpret_cast<sockaddr *>(&address), &size);
    return QHostAddress(ntohl(address.sin_addr.s_addr)).toString();
}

} // namespace

JsonTcpConnection::JsonTcpConnection(IJsonRpcServer *server, int socket, QObject *parent)
    : QObject(parent),
      m_server(server),
      m_socket(socket),
      m_peer(peerOf(socket)),
      m_readable(socket, QSocketNotifier::Read),
      m_writable(socket, QSocketNotifier::Write)
{
    const int on = 1;
    setsockopt(socket, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
    // Phones leave the house without a word.
    setsockopt(socket, SOL_SOCKET, SO_KEEPALIVE, &on, sizeof on);
    // A socket with room in its send buffer counts as writable, so this notifier would fire again
    // and again; flush() enables it only while bytes are left over.
    m_writable.setEnabled(false);
    connect(&m_readable, &QSocketNotifier::activated, this, &JsonTcpConnection::serve);
    connect(&m_writable, &QSocketNotifier::activated, this, [this] {
        flush();
        m_nextTurn.start();
    });

    const auto setUp = [this](QTimer &timer, std::chrono::milliseconds interval, auto action) {
        timer.setSingleShot(true);
        timer.setInterval(interval);
        connect(&timer, &QTimer::timeout, this, action);
    };
    setUp(m_nextTurn, 0ms, &JsonTcpConnection::serve);
    setUp(m_waitForRest, 200ms, [this] {
        // When it was this program that was busy, the rest has arrived unnoticed.
        if (!receive() && m_splitter.isWaiting())
            parseRequest(m_splitter.takeAll());
        serve();
    });
    setUp(m_waitForReader, 30s, [this] {
        logError() << "Bytes not written to socket: " << m_unsent.size();
        drop();
    });
    setUp(m_waitForFirst, JsonTcpBroker::longestSilence, [this] {
        if (!m_speaksJson)
            drop();
    });
    m_waitForFirst.start();
}

JsonTcpConnection::~JsonTcpConnection()
{
    // The notifiers are members and outlive this body, so they must stop watching the descriptor
    // before it is closed and its number can be used again.
    m_readable.setEnabled(false);
    m_writable.setEnabled(false);
    close(m_socket);
}

void JsonTcpConnection::serve()
{
    m_waitForRest.stop();
    m_readable.setEnabled(false);
    for (int served = 0; served < requestsPerTurn;) {
        // Reading stays off on this way out; the write notifier restarts serve() through
        // m_nextTurn after its next flush().
        if (m_unsent.size() > bufferBytes)
            return;
        if (const auto text = m_splitter.take()) {
            parseRequest(*text);
            ++served;
        } else if (!receive()) {
            return awaitMore();
        }
    }
    m_nextTurn.start();
}

bool JsonTcpConnection::receive()
{
    if (!m_clientSends)
        return false;
    char buffer[16 << 10];
    const ssize_t count = recv(m_socket, buffer, sizeof buffer, MSG_DONTWAIT);
    if (count <= 0) {
        // A count of 0 means that the client has ended its sending; errno is looked at only below
        // 0, where EAGAIN and EINTR just mean that nothing has come yet.
        m_clientSends = count < 0 && (errno == EAGAIN || errno == EINTR);
        if (!m_clientSends)
            logInfo() << "Client disconnected" << m_peer;
        return false;
    }

    const QByteArray bytes(buffer, int(count));
    // Blank bytes alone decide nothing: they go to the splitter, and the next bytes are tested as
    // well.
    if (!m_speaksJson) {
        const QByteArray text = bytes.trimmed();
        m_speaksJson = text.startsWith('{') || text.startsWith('[');
        // Any web page can make a browser at home send a POST or a TLS greeting here, with requests inside.
        if (!m_speaksJson && !text.isEmpty()) {
            logWarning() << "Refusing what is no JSON from" << m_peer;
            drop();
            return false;
        }
    }
    m_splitter.append(bytes);
    return true;
}

void JsonTcpConnection::awaitMore()
{
    if (m_clientSends) {
        m_readable.setEnabled(true);
        if (m_splitter.isWaiting())
            m_waitForRest.start();
        return;
    }
    if (m_splitter.isWaiting())
        parseRequest(m_splitter.takeAll());
    // With answers still unsent the object lives on; the write notifier leads back here through
    // serve() after each flush().
    if (m_unsent.isEmpty())
        deleteLater();
}

void JsonTcpConnection::parseRequest(const QByteArray &text)
{
    const auto request = QSharedPointer<JsonRequest>::create(text);
    const auto response = JsonRpcCaller(m_server).callRpcServer(request);
    if (request->isResponseNeeded() && m_clientListens) {
        sendResponse(*response);
        logDebug() << "Finished handling id= " << request->id();
    }
}

void JsonTcpConnection::sendResponse(const JsonResponse &response)
{
    // The kernel gets it at once, so that an answer also leaves when the program ends next.
    m_unsent += response.serialize();
    flush();
    logInfo() << "Sending to client: " << m_peer << " The response: " << response.toString();
}

void JsonTcpConnection::flush()
{
    // MSG_NOSIGNAL turns a write to a closed connection into an error; otherwise SIGPIPE could end
    // the program.
    const ssize_t sent = send(m_socket, m_unsent.constData(), m_unsent.size(), MSG_DONTWAIT | MSG_NOSIGNAL);
    if (sent >= 0) {
        m_unsent.remove(0, int(sent));
    } else if (const int error = errno; error != EAGAIN && error != EINTR) {
        // What the client has sent still runs.
        logError() << "Error flushing socket: " << std::strerror(error);
        m_clientListens = false;
        m_unsent.clear();
    }

    m_writable.setEnabled(!m_unsent.isEmpty());
    // The 30 seconds begin anew whenever the client takes some bytes, so a slow reader stays.
    // Further answers that pile up don't extend them.
    if (m_unsent.isEmpty())
        m_waitForReader.stop();
    else if (sent > 0 || !m_waitForReader.isActive())
        m_waitForReader.start();
}

void JsonTcpConnection::drop()
{
    m_clientSends = m_clientListens = false;
    m_splitter.takeAll();
    m_unsent.clear();
    deleteLater();
}

} // namespace velmo

#include "moc_jsontcpconnection.cpp"
