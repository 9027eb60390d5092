#pragma once

#include <QObject>
#include <QPointer>

class QNetworkReply;

namespace velmo {

class LocalSettings;
class ServerComm;
class ServerWS;

/// Opens the push channel for the staged loading, and asks the maker's server for its address where it
/// must. Owned by the StagedLoader; lives on the GUI thread.
class PushConnector : public QObject {
    Q_OBJECT

public:
    PushConnector(ServerWS *channel, ServerComm &server, const LocalSettings &settings, QObject *parent);

    bool isConnecting() const { return m_connecting; }
    /// Connects to the address in the local settings; false when they hold none.
    bool connectToStoredAddress();
    /// Connects to the address that the server names, or named last time.
    void connectToServersAddress();

signals:
    void connected();
    /// The channel has closed, or the attempt to open it has failed.
    void unconnected();

private:
    void connectTo(const QString &address);
    void await(QNetworkReply *reply);
    void onWSFinished(QNetworkReply *reply);
    void onWebSocketConnected();
    void onWebSocketDisconnected();
    void onWebSocketConnectionError();

    ServerWS *m_channel;
    ServerComm &m_server;
    const LocalSettings &m_settings;
    bool m_connecting = false;
    QString m_webSocketUrl;
    QPointer<QNetworkReply> m_webSocketUrlReply;
};

} // namespace velmo
