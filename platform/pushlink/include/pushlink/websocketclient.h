#pragma once

#include <QObject>
#include <QUrl>

class QWebSocket;

namespace velmo {

/// One websocket connection. It may be moved to any thread before it is opened; call its slots there.
class WebSocketClient : public QObject {
    Q_OBJECT

public:
    explicit WebSocketClient(QObject *parent = nullptr);
    ~WebSocketClient() override;

public slots:
    /// Drops the connection that stands, if any. wsOpened or wsConnectionError follows.
    void open(const QUrl &url);
    void send(const QByteArray &message);
    void close();

signals:
    void wsOpened();
    void wsMessage(const QByteArray &message);
    /// An open connection has ended, from either side.
    void wsClosed();
    void wsConnectionError();

private:
    void dropSocket();

    QWebSocket *m_socket = nullptr;
};

} // namespace velmo
