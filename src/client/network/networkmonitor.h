#pragma once

#include <QElapsedTimer>
#include <QObject>
#include <QPointer>
#include <QStringList>
#include <QTimer>

class QNetworkReply;

namespace velmo {

class NetworkManager;
class ServerComm;

/// Decides whether the box reaches the maker's service: once the interface is up it pings the service's
/// endpoints in turn, and sets the clock from the application server before it reports the network as up.
/// Owned by the application; lives on the GUI thread.
class NetworkMonitor : public QObject {
    Q_OBJECT
    Q_PROPERTY(NetworkState networkState READ networkState NOTIFY networkStateChanged)

public:
    enum NetworkState { NetworkDown, NetworkUp };
    Q_ENUM(NetworkState)
    enum MonitorEvents {
        InterfaceReady,
        InterfaceNotReady,
        SuccessfulPing,
        UnsuccessfulPing,
        SuccessfulSetdate,
        UnsuccessfulSetdate,
        LastEvent
    };
    Q_ENUM(MonitorEvents)
    enum MonitorStates { Initial, InitialPing, SettingDate, Ready, LastState };
    Q_ENUM(MonitorStates)

    /// Takes the second one over: the pings need it to themselves, since its connections are forgotten after
    /// each.
    NetworkMonitor(ServerComm &server, ServerComm *pings, NetworkManager *networkManager,
                   QObject *parent = nullptr);
    ~NetworkMonitor() override;

    NetworkState networkState() const { return m_networkState; }
    MonitorStates state() const { return m_state; }

public slots:
    void handlePingTimer();

signals:
    void networkStateChanged(int newState);
    void createMonitorEvent(NetworkMonitor::MonitorEvents event);

private:
    struct Transition;
    static const Transition FSM[LastState][LastEvent];

    void handleMonitorEvent(MonitorEvents event);
    void onInterfaceUp();
    void onInterfaceDown();

    void noOp() {}
    void initPing();
    void ping();
    void beginSetdate();
    void endSetdate();

    void awaitPing(QNetworkReply *reply);
    void onPingFinished();
    void setConnectedPingTimer();
    void setDisconnectedPingTimer();

    void setdate();
    void awaitDate(QNetworkReply *reply);
    void onSetdateFinished();
    void setClockFrom(const QByteArray &answer);

    ServerComm &m_server;
    ServerComm *const m_pings;
    MonitorStates m_state = Initial;
    NetworkState m_networkState = NetworkDown;
    QTimer m_pingTimer;
    QTimer m_clockTimer;
    /// The requests in flight. They end with the ServerComm, which may go first.
    QPointer<QNetworkReply> m_reply;
    QPointer<QNetworkReply> m_setdateReply;
    const QStringList m_endpoints;
    int m_failures = 0;
    int m_nextEndpoint = 0;
    QElapsedTimer m_sincePing;
};

} // namespace velmo
