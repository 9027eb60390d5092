/*
 * Wraps one QWebSocket at a time and turns its signals into its own: a failure before the
 * connection stands is wsConnectionError, an end after it is wsClosed.
 */
#include <pushlink/websocketclient.h>

#include <QWebSocket>

namespace velmo {

constexpr quint64 maxMessageBytes = 4 << 20;

WebSocketClient::WebSocketClient(QObject *parent) : QObject(parent) {}

WebSocketClient::~WebSocketClient()
{
    dropSocket();
}

void WebSocketClient::open(const QUrl &url)
{
    dropSocket();
    m_socket = new QWebSocket(QString(), QWebSocketProtocol::VersionLatest, this);
    m_socket->setMaxAllowedIncomingMessageSize(maxMessageBytes);

    const auto failure =
        connect(m_socket, qOverload<QAbstractSocket::SocketError>(&QWebSocket::error), this, [this] {
            // The socket goes first, so that a slot of wsConnectionError may call open() at once.
            dropSocket();
            emit wsConnectionError();
        });
    connect(m_socket, &QWebSocket::connected, this, [this, failure] {
        // From here on the end is told by disconnected, and an error must not count as a failed
        // connection too.
        disconnect(failure);
        connect(m_socket, &QWebSocket::disconnected, this, &WebSocketClient::wsClosed);
        emit wsOpened();
    });
    connect(m_socket, &QWebSocket::binaryMessageReceived, this, &WebSocketClient::wsMessage);
    connect(m_socket, &QWebSocket::textMessageReceived, this,
            [this](const QString &text) { emit wsMessage(text.toUtf8()); });
    m_socket->open(url);
}

void WebSocketClient::send(const QByteArray &message)
{
    if (m_socket)
        m_socket->sendTextMessage(QString::fromUtf8(message));
}

void WebSocketClient::close()
{
    if (m_socket)
        m_socket->close();
}

void WebSocketClient::dropSocket()
{
    if (!m_socket)
        return;
    // A dropped socket must report nothing more. It may be in the middle of its own signal, so it
    // is deleted later.
    m_socket->disconnect(this);
    m_socket->deleteLater();
    m_socket = nullptr;
}

} // namespace velmo
