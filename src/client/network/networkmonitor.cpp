/*
 * Finds out whether the server can be reached and reports it as networkStateChanged(). A
 * table-driven state machine leads from an interface that is up, through a successful ping and a
 * clock request, to Ready, the one state reported as NetworkUp. Events arrive through the
 * createMonitorEvent signal; handleMonitorEvent() looks up the next state and runs its action,
 * which may start a request, and the slot for the finished request emits the next event. One timer
 * repeats the pings and another repeats the clock request. One reply of each kind is tracked at a
 * time.
 */
#include "networkmonitor.h"

#include "device/deployment.h"
#include "http/replies.h"
#include "maker/servercomm.h"
#include "networkmanager.h"

#include <basekit/logger.h>
#include <basekit/logtrace.h>
#include <basekit/wallclock.h>
#include <kvtree/json.h>

#include <QDateTime>
#include <QNetworkAccessManager>
#include <QNetworkReply>
#include <QRegularExpression>

#include <utility>

namespace velmo {

namespace {

constexpr int connectedPingMs = 60000;
constexpr int disconnectedPingMs = 10000;
// A ping's age is checked only when the ping timer ticks, so this is not an exact timeout. It
// spares a request that was sent shortly before the tick.
constexpr int latePingMs = 3000;
constexpr int clockRetryMs = 2000;

/// Codes above this one mean that a server or a proxy has answered, if only with an error.
constexpr int lastConnectionError = 100;

/// Reads "Wed, 01 Jan 2020 00:00:00" as UTC, whatever follows; invalid for all else.
QDateTime parseHttpDate(const QString &text)
{
    // The day may have one or two digits. The lookahead refuses a third digit in the seconds but
    // lets " GMT" or other text follow.
    static const QRegularExpression format(
        R"(^(?:Mon|Tue|Wed|Thu|Fri|Sat|Sun), (\d\d? \w{3} \d{4}) (\d\d:\d\d:\d\d)(?!\d))");
    const auto match = format.match(text);
    // The C locale reads English month names whatever language the box uses. Without a match the
    // captures are null, both parts come out invalid, and so does the result.
    const QDate date = QLocale::c().toDate(match.captured(1), "d MMM yyyy");
    const QTime time = QTime::fromString(match.captured(2), "hh:mm:ss");
    return date.isValid() && time.isValid() ? QDateTime(date, time, Qt::UTC) : QDateTime();
}

} // namespace

// A cell of the table: the state to enter and what to do on entering it. A cell that names no
// action gets noOp, so the call needs no null check.
struct NetworkMonitor::Transition {
    MonitorStates next;
    void (NetworkMonitor::*action)() = &NetworkMonitor::noOp;
};

// clang-format off
const NetworkMonitor::Transition NetworkMonitor::FSM[LastState][LastEvent] = {
    //  InterfaceReady                                InterfaceNotReady
    //  SuccessfulPing                                UnsuccessfulPing
    //  SuccessfulSetdate                             UnsuccessfulSetdate
    { // Initial
        {InitialPing, &NetworkMonitor::initPing},     {Initial},
        {Initial},                                    {Initial},
        {Initial},                                    {Initial},
    }, { // InitialPing
        {InitialPing},                                {Initial},
        {SettingDate, &NetworkMonitor::beginSetdate}, {InitialPing},
        {InitialPing},                                {InitialPing},
    }, { // SettingDate
        {SettingDate},                                {Initial},
        {SettingDate},                                {InitialPing},
        {Ready, &NetworkMonitor::endSetdate},         {SettingDate},
    }, { // Ready
        {Ready, &NetworkMonitor::ping},               {Initial},
        {Ready},                                      {InitialPing},
        {Ready},                                      {Ready},
    },
};
// clang-format on

NetworkMonitor::NetworkMonitor(ServerComm &server, ServerComm *pings, NetworkManager *networkManager,
                               QObject *parent)
    : QObject(parent), m_server(server), m_pings(pings), m_endpoints(Deployment::current().pingUrls)
{
    m_pings->setParent(this);
    qRegisterMetaType<NetworkState>("NetworkMonitor::NetworkState");
    qRegisterMetaType<MonitorEvents>("NetworkMonitor::MonitorEvents");

    connect(networkManager, &NetworkManager::networkUp, this, &NetworkMonitor::onInterfaceUp);
    connect(networkManager, &NetworkManager::networkDown, this, &NetworkMonitor::onInterfaceDown);
    connect(this, &NetworkMonitor::createMonitorEvent, this, &NetworkMonitor::handleMonitorEvent);
    connect(&m_pingTimer, &QTimer::timeout, this, &NetworkMonitor::handlePingTimer);
    connect(&m_clockTimer, &QTimer::timeout, this, &NetworkMonitor::setdate);
    m_clockTimer.setInterval(clockRetryMs);

    // The interface may have come up before the signals were connected. This check comes last
    // because the event is handled at once and needs the connections and timers above.
    if (networkManager->readNetworkState())
        onInterfaceUp();
}

NetworkMonitor::~NetworkMonitor()
{
    // The replies are disconnected before deletion, so that a dying request cannot call back into
    // a monitor that is being destroyed.
    for (QNetworkReply *reply : {m_reply, m_setdateReply}) {
        if (reply)
            reply->disconnect();
        delete reply;
    }
}

void NetworkMonitor::onInterfaceUp()
{
    emit createMonitorEvent(InterfaceReady);
}

void NetworkMonitor::onInterfaceDown()
{
    emit createMonitorEvent(InterfaceNotReady);
}

void NetworkMonitor::handleMonitorEvent(MonitorEvents event)
{
    // QML can emit the signal too, with any number.
    if (event < InterfaceReady || event >= LastEvent)
        return;
    const Transition &transition = FSM[m_state][event];
    // The new state must be in place before the action runs: on the way from Initial to
    // InitialPing, ping() would otherwise still see Initial and send nothing.
    m_state = transition.next;
    (this->*transition.action)();

    const NetworkState networkState = m_state == Ready ? NetworkUp : NetworkDown;
    // Steps between states that look the same from outside stay silent: InitialPing to SettingDate
    // is NetworkDown both times, whereas Ready to InitialPing emits NetworkDown once.
    if (std::exchange(m_networkState, networkState) != networkState) {
        logInfo() << "emit new network state -" << (networkState == NetworkUp ? "NetworkUp" : "NetworkDown");
        emit networkStateChanged(networkState);
    }
}

void NetworkMonitor::setConnectedPingTimer()
{
    // Setting an interval restarts the timer.
    if (m_pingTimer.interval() != connectedPingMs)
        m_pingTimer.setInterval(connectedPingMs);
}

// Restarts the running timer even if the interval is unchanged, so after a failure the next tick
// is a full ten seconds away.
void NetworkMonitor::setDisconnectedPingTimer()
{
    m_pingTimer.setInterval(disconnectedPingMs);
}

void NetworkMonitor::initPing()
{
    setDisconnectedPingTimer();
    m_pingTimer.start();
    ping();
}

void NetworkMonitor::ping()
{
    if (m_reply)
        logInfo() << "delete previous" << m_reply.data() << "http request and create a new one";
    abandonReply(m_reply, this);

    // The ping timer keeps ticking when the interface goes down, and this check holds the requests
    // back. It also keeps an empty list from being indexed or used as a divisor below.
    if (m_state == Initial || m_endpoints.isEmpty()) {
        logDebug() << "no network, not pinging";
        return;
    }
    awaitPing(m_pings->get(m_endpoints[m_nextEndpoint], false));
    // Takes the addresses in turn: with three of them the order is 0, 1, 2, 0.
    m_nextEndpoint = (m_nextEndpoint + 1) % m_endpoints.size();
    // Started here and not in awaitPing(), so a ping that is redirected keeps its first start time
    // and the limit covers the whole chain.
    m_sincePing.start();
}

void NetworkMonitor::awaitPing(QNetworkReply *reply)
{
    m_reply = reply;
    connect(reply, &QNetworkReply::finished, this, &NetworkMonitor::onPingFinished);
}

// Sends a ping if none is under way, else gives up on one that has taken too long. Aborting makes
// the reply finish with an error, so onPingFinished() counts it as a failure like the others.
void NetworkMonitor::handlePingTimer()
{
    const LogTrace trace(Q_FUNC_INFO, __FILE__, __LINE__);
    if (!m_reply) {
        ping();
        return;
    }
    logInfo() << "waiting for ping reply" << m_sincePing.elapsed() / 1000 << "seconds";
    if (m_sincePing.hasExpired(latePingMs) && m_reply->isRunning()) {
        logInfo() << "aborting ping";
        m_reply->abort();
    }
}

void NetworkMonitor::onPingFinished()
{
    const LogTrace trace(Q_FUNC_INFO, __FILE__, __LINE__);
    // The pointer is copied first, because m_reply is given up on the next line and the rest of
    // the method still reads the reply.
    QNetworkReply *reply = m_reply;
    abandonReply(m_reply, this);
    if (QNetworkReply *next = ServerComm::handleGetRedirect(reply)) {
        awaitPing(next);
        // Only the step from SettingDate to Ready stops this timer: in Ready it goes on setting the clock.
        m_clockTimer.start();
        return;
    }
    // Qt spins for a second or two when it drops the idle connections to several hosts.
    reply->manager()->clearConnectionCache();

    const int code = reply->error();
    // An HTTP 404 has Qt's code 203 and counts as success, since something answered; an unknown
    // host has code 3 and counts as failure.
    if (code == QNetworkReply::NoError || code > lastConnectionError) {
        m_failures = 0;
        emit createMonitorEvent(SuccessfulPing);
        setConnectedPingTimer();
        return;
    }

    ++m_failures;
    logError() << "ping failed with error" << reply->url() << code << "(" << maskedErrorString(reply) << ")"
               << "," << m_failures << "pings already failed";
    // With three addresses, failures 1 and 2 try the next address at once, while failure 3 ends
    // the round and leaves the next ping to the timer. UnsuccessfulPing is emitted at exactly 3,
    // not again at 6 or 9, until a success resets the count. The division is sound because a ping
    // is sent only when there are addresses.
    if (m_failures % m_endpoints.size() != 0)
        ping();
    if (m_failures == m_endpoints.size())
        emit createMonitorEvent(UnsuccessfulPing);
    setDisconnectedPingTimer();
}

// Sends the first clock request at once; the timer then repeats it every two seconds until
// endSetdate() stops it on the step to Ready.
void NetworkMonitor::beginSetdate()
{
    m_clockTimer.start();
    setdate();
}

void NetworkMonitor::endSetdate()
{
    m_clockTimer.stop();
}

void NetworkMonitor::setdate()
{
    if (m_setdateReply)
        logInfo() << "delete previous set date" << m_setdateReply.data()
                  << "http request and create a new one";
    // A request that is still waiting when the timer ticks is given up in favour of the new one,
    // so only the latest answer can set the clock.
    abandonReply(m_setdateReply, this);

    // Plain HTTP: no certificate can be judged before the clock is right.
    const QUrl url = Deployment::current().serverUrl("/api/gettz");
    awaitDate(m_server.get(url.toString(), false));
}

void NetworkMonitor::awaitDate(QNetworkReply *reply)
{
    m_setdateReply = reply;
    connect(reply, &QNetworkReply::finished, this, &NetworkMonitor::onSetdateFinished);
}

void NetworkMonitor::onSetdateFinished()
{
    QNetworkReply *reply = m_setdateReply;
    abandonReply(m_setdateReply, this);
    if (QNetworkReply *next = ServerComm::handleGetRedirect(reply)) {
        awaitDate(next);
        return;
    }

    const QByteArray answer = reply->readAll();
    if (answer.isEmpty()) {
        // In SettingDate this event changes nothing, and the clock timer brings the next attempt.
        emit createMonitorEvent(UnsuccessfulSetdate);
        logInfo() << "failed to get Date header";
        return;
    }
    // The clock is set before the event, so listeners that hear NetworkUp find it already
    // adjusted. The event depends only on a body having arrived: an answer whose date is refused
    // still leads to Ready.
    setClockFrom(answer);
    emit createMonitorEvent(SuccessfulSetdate);
}

// Sets the clock from the "gmt" text of the server's answer. An answer that cannot be parsed, an
// unreadable date or one older than this program leaves the clock untouched.
void NetworkMonitor::setClockFrom(const QByteArray &answer)
{
    json::Value root;
    if (!parseServerAnswer(answer, root))
        return;

    const QString text = root.get("gmt").asQString();
    const QDateTime time = parseHttpDate(text);
    if (!time.isValid()) {
        logError() << "not setting the date, cannot read" << text;
        return;
    }
    // Anybody on the way can forge the answer, and a clock that runs behind makes every certificate invalid.
    if (WallClock::isOlderThanThisProgram(time)) {
        logError() << "not setting the date, it has passed:" << text;
        return;
    }
    logInfo() << "setting date to" << text;
    // The outcome is only logged; the caller does not learn of it.
    const bool set = WallClock::set(time, WallClock::Source::Server);
    logInfo() << (set ? "date set successfully" : "failed to set date");
}

} // namespace velmo

#include "moc_networkmonitor.cpp"
