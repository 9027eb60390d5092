#pragma once

#include <QObject>

namespace velmo {

class WebSocketClient;

/// The box's end of the channel through which the maker's server pushes messages: each becomes the signal of
/// its component, with its parameters as JSON text. Owned by the application; lives on the GUI thread.
class ServerWS : public QObject {
    Q_OBJECT

public:
    /// The websocket client works on the thread, which must be running and is told to end with this object.
    explicit ServerWS(QThread *thread, QObject *parent = nullptr);
    ~ServerWS() override;

    bool isConnected() const { return true; }

public slots:
    /// Opens nothing, and reports connectionOpened() shortly after. Before it may open a real channel, the
    /// address has to come over https and the peer be checked: pushed actions reboot and reset the box.
    bool connect(QString url_ws);

signals:
    void setupMessage(QString action, QString params);
    void deviceSettingsMessage(QString action, QString params);
    void userProfileMessage(QString action, QString params);
    void livetvMessage(QString action, QString params);
    void recordingMessage(QString action, QString params);
    void epgMessage(QString action, QString params);
    void systemMessage(QString action, QString params);
    void connectionClosed();
    void connectionOpened();
    void connectError();

private slots:
    void invokeSignal(QByteArray data);
    void handleClose();

private:
    WebSocketClient *m_socketClient;
};

} // namespace velmo
