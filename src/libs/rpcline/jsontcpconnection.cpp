#include "jsontcpconnection.h"

#include "jsonrpccaller.h"

#include <basekit/logger.h>

#include <QHostAddress>
#include <QRegularExpression>
#include <QTcpSocket>

namespace velmo {
namespace {

using namespace std::chrono_literals;

constexpr int requestsPerTurn = 4;
constexpr int bufferBytes = 64 << 10;

/// Any web page can make a browser at home send a POST to this port, with a request as its body.
bool isHttp(const QByteArray &firstBytes)
{
    static const QRegularExpression requestLine("^[A-Z-]+ [/*]");
    return requestLine.match(QString::fromLatin1(firstBytes)).hasMatch();
}

} // namespace

JsonTcpConnection::JsonTcpConnection(IJsonRpcServer *server, QTcpSocket *socket, QObject *parent)
    : QObject(parent), m_server(server), m_socket(socket), m_peer(socket->peerAddress().toString())
{
    socket->setParent(this);
    socket->setReadBufferSize(bufferBytes);
    socket->setSocketOption(QAbstractSocket::LowDelayOption, true);
    // Phones leave the house without a word.
    socket->setSocketOption(QAbstractSocket::KeepAliveOption, true);
    connect(socket, &QTcpSocket::readyRead, this, &JsonTcpConnection::serve);
    connect(socket, &QTcpSocket::bytesWritten, this, &JsonTcpConnection::onBytesWritten);
    connect(socket, &QTcpSocket::disconnected, this, &JsonTcpConnection::onClientDisconnected);

    const auto setUp = [this](QTimer &timer, std::chrono::milliseconds interval, auto action) {
        timer.setSingleShot(true);
        timer.setInterval(interval);
        connect(&timer, &QTimer::timeout, this, action);
    };
    setUp(m_nextTurn, 0ms, &JsonTcpConnection::serve);
    setUp(m_waitForRest, 200ms, [this] {
        // When it was this program that was busy, the rest has arrived unnoticed.
        if (!m_socket->waitForReadyRead(0) && m_splitter.isWaiting())
            parseRequest(m_splitter.takeAll());
    });
    setUp(m_waitForReader, 30s, [this] {
        logError() << "Bytes not written to socket: " << m_socket->errorString();
        drop();
    });
}

JsonTcpConnection::~JsonTcpConnection()
{
    m_socket->disconnect(this);
}

void JsonTcpConnection::serve()
{
    m_waitForRest.stop();
    for (int served = 0; served < requestsPerTurn;) {
        if (isConnected() && m_socket->bytesToWrite() > bufferBytes)
            return;
        if (const auto text = m_splitter.take()) {
            parseRequest(*text);
            ++served;
        } else if (!receive()) {
            if (!isConnected())
                deleteLater();
            else if (m_splitter.isWaiting())
                m_waitForRest.start();
            return;
        }
    }
    m_nextTurn.start();
}

bool JsonTcpConnection::receive()
{
    if (m_socket->bytesAvailable() == 0)
        return false;
    const QByteArray bytes = m_socket->readAll();
    if (const int missing = 32 - m_firstBytes.size();
        missing > 0 && isHttp(m_firstBytes += bytes.left(missing))) {
        logWarning() << "Refusing an HTTP request from" << m_peer;
        drop();
        return false;
    }
    m_splitter.append(bytes);
    return true;
}

void JsonTcpConnection::parseRequest(const QByteArray &text)
{
    const auto request = QSharedPointer<JsonRequest>::create(text);
    const auto response = JsonRpcCaller(m_server).callRpcServer(request);
    if (request->isResponseNeeded() && isConnected()) {
        sendResponse(*response);
        logDebug() << "Finished handling id= " << request->id();
    }
}

void JsonTcpConnection::sendResponse(const JsonResponse &response)
{
    if (m_socket->write(response.serialize()) < 0) {
        logError() << "Error trying to send the response. Socket state: " << m_socket->state()
                   << " socket error: " << m_socket->error()
                   << " socket error string: " << m_socket->errorString();
    }
    // Hands over what the kernel takes at once, so that an answer also leaves when the program ends next.
    if (!m_socket->flush() && !isConnected())
        logError() << "Error flushing socket: " << m_socket->errorString();
    if (m_socket->bytesToWrite() > 0 && !m_waitForReader.isActive())
        m_waitForReader.start();
    logInfo() << "Sending to client: " << m_peer << " The response: " << response.toString();
}

void JsonTcpConnection::onBytesWritten()
{
    if (!m_waitForReader.isActive())
        return;
    if (m_socket->bytesToWrite() > 0)
        m_waitForReader.start();
    else
        m_waitForReader.stop();
    m_nextTurn.start();
}

void JsonTcpConnection::onClientDisconnected()
{
    logInfo() << "Client disconnected" << m_peer;
    // What it has sent still runs.
    m_nextTurn.start();
}

void JsonTcpConnection::drop()
{
    m_splitter.takeAll();
    m_socket->abort();
    deleteLater();
}

bool JsonTcpConnection::isConnected() const
{
    return m_socket->state() == QAbstractSocket::ConnectedState;
}

} // namespace velmo
