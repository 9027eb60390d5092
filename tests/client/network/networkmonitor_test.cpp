#include "network/networkmonitor.h"

#include "clienttest.h"
#include "device/deployment.h"
#include "maker/servercomm.h"
#include "network/networkmanager.h"

#include <basekit/wallclock.h>

#include <support/logcapture.h>
#include <support/webserver.h>

#include <QNetworkReply>
#include <QSignalSpy>

using namespace velmo;
using namespace velmo::test;
using testing::ElementsAre;
using Monitor = NetworkMonitor;

namespace {

constexpr char timePath[] = "/api/gettz";
constexpr qint64 newYear2040 = 2208988800;

/// The application's monitor, with its first ping on the way, among ten ping servers and a time server.
class NetworkMonitorTest : public testing::Test {
protected:
    NetworkMonitorTest()
    {
        timeServer.answer(timePath, {200, R"({"gmt": "Sun, 01 Jan 2040 00:00:00 GMT"})"});
        WallClock::replace(QDateTime::currentDateTime());
        QObject::connect(WallClock::instance(), &WallClock::jumped, &monitor,
                         [this] { clockSettings << WallClock::secsSinceEpoch(); });
    }

    Monitor &startAmongOpenServers()
    {
        for (int i = 0; i < 10; ++i)
            open(i);
        return *client().networkMonitor();
    }
    void open(int endpoint)
    {
        servers[endpoint] = std::make_unique<WebServer>(pingUrls[endpoint]);
        servers[endpoint]->answer("/", {});
    }
    void closeAll() { servers = {}; }
    bool reaches(Monitor::MonitorStates state)
    {
        return waitUntil([&] { return monitor.state() == state; });
    }
    bool logs(const QString &text, int times = 1)
    {
        return waitUntil([&] { return log.count(text) >= times; });
    }
    /// The endpoints that were tried so far, in order.
    QString pinged() const
    {
        QString endpoints;
        for (const QString &line : log.lines().filter("Creating request")) {
            for (int i = 0; i < pingUrls.size(); ++i)
                endpoints += line.contains(pingUrls[i]) ? QString::number(i) : "";
        }
        return endpoints;
    }
    int timeRequests() const { return log.lines().filter("Creating request").filter(timePath).size(); }
    QList<int> reports() const
    {
        QList<int> states;
        for (const QVariantList &arguments : changes)
            states << arguments[0].toInt();
        return states;
    }

    LogCapture log;
    const QStringList pingUrls = Deployment::current().pingUrls;
    std::array<std::unique_ptr<WebServer>, 10> servers;
    WebServer timeServer{Deployment::current().serverUrl("/")};
    Monitor &monitor = startAmongOpenServers();
    NetworkManager &interface = *client().networkManager();
    QSignalSpy changes{&monitor, &Monitor::networkStateChanged};
    QList<qint64> clockSettings;
};

TEST_F(NetworkMonitorTest, EveryEventInEveryState)
{
    struct Change {
        Monitor::MonitorStates next;
        int pings = 0;
        int timeRequests = 0;
    };
    // What is not named here changes nothing and sends nothing.
    const std::map<std::pair<int, int>, Change> changes{
        {{Monitor::Initial, Monitor::InterfaceReady}, {Monitor::InitialPing, 1}},
        {{Monitor::InitialPing, Monitor::InterfaceNotReady}, {Monitor::Initial}},
        {{Monitor::InitialPing, Monitor::SuccessfulPing}, {Monitor::SettingDate, 0, 1}},
        {{Monitor::SettingDate, Monitor::InterfaceNotReady}, {Monitor::Initial}},
        {{Monitor::SettingDate, Monitor::UnsuccessfulPing}, {Monitor::InitialPing}},
        {{Monitor::SettingDate, Monitor::SuccessfulSetdate}, {Monitor::Ready}},
        {{Monitor::Ready, Monitor::InterfaceReady}, {Monitor::Ready, 1}},
        {{Monitor::Ready, Monitor::InterfaceNotReady}, {Monitor::Initial}},
        {{Monitor::Ready, Monitor::UnsuccessfulPing}, {Monitor::InitialPing}},
    };
    const Monitor::MonitorEvents wayTo[] = {Monitor::InterfaceNotReady, Monitor::InterfaceReady,
                                            Monitor::SuccessfulPing, Monitor::SuccessfulSetdate};

    for (int state = 0; state < Monitor::LastState; ++state) {
        for (int event = 0; event < Monitor::LastEvent; ++event) {
            SCOPED_TRACE(testing::Message() << "state " << state << ", event " << event);
            for (int step = 0; step <= state; ++step)
                emit monitor.createMonitorEvent(wayTo[step]);
            ASSERT_EQ(monitor.state(), state);
            const int pingsBefore = pinged().size(), timeRequestsBefore = timeRequests();

            emit monitor.createMonitorEvent(Monitor::MonitorEvents(event));

            const auto found = changes.find({state, event});
            const Change expected =
                found != changes.end() ? found->second : Change{Monitor::MonitorStates(state)};
            EXPECT_EQ(monitor.state(), expected.next);
            EXPECT_EQ(monitor.networkState() == Monitor::NetworkUp, expected.next == Monitor::Ready);
            EXPECT_EQ(pinged().size() - pingsBefore, expected.pings);
            EXPECT_EQ(timeRequests() - timeRequestsBefore, expected.timeRequests);
        }
    }
}

TEST_F(NetworkMonitorTest, SetsTheClockOnceBeforeItReportsTheNetworkUp)
{
    servers[0]->answer("/", {404});
    EXPECT_EQ(monitor.state(), Monitor::InitialPing);
    QObject::connect(&monitor, &Monitor::networkStateChanged, &interface,
                     [this] { EXPECT_FALSE(clockSettings.isEmpty()); });

    ASSERT_TRUE(reaches(Monitor::Ready));
    monitor.handlePingTimer();
    runFor(2200ms);

    EXPECT_THAT(clockSettings, ElementsAre(newYear2040));
    EXPECT_THAT(reports(), ElementsAre(Monitor::NetworkUp));
    EXPECT_EQ(pinged(), "01");
}

TEST_F(NetworkMonitorTest, NeverSetsTheClockFromRubbish)
{
    qputenv("TZ", "Asia/Tokyo");
    tzset();
    const struct {
        const char *answer;
        QList<qint64> settings;
    } cases[] = {
        {R"({"gmt": "Sun, 01 Jan 2040 00:00:00"})", {newYear2040}},
        {R"({"gmt": "Wed, 29 Feb 2040 23:59:59 +0900", "error": null})", {2214172799}},
        {"<html>Log in to this hotel's network</html>", {}},
        {R"({"gmt": "Sun, 01 Jan 2040 00:00:00", "error": {"code": 5, "message": "no"}})", {}},
        {R"({"gmt": "Sun, 01 Jan 2040 00:00:00)", {}},
        {R"({"gmt": "Sun, 01 Jan 2040 00:00"})", {}},
        {R"({"gmt": "Sun, 01 Jan 40 00:00:00"})", {}},
        {R"({"gmt": "Tue, 31 Feb 2040 00:00:00"})", {}},
        {R"({"gmt": "Sun, 01 Jan 2040 25:00:00"})", {}},
        {R"({"gmt": "dim., 01 janv. 2040 00:00:00"})", {}},
        {R"({"gmt": 2208988800})", {}},
        {R"({"gmt": "Wed, 01 Jan 2020 00:00:00"})", {}},
        {R"({"time_zone": "UTC"})", {}},
        {"[]", {}},
    };
    for (const auto &[answer, settings] : cases) {
        SCOPED_TRACE(answer);
        timeServer.answer(timePath, {200, answer});
        clockSettings.clear();
        emit interface.networkDown();
        emit interface.networkUp();
        ASSERT_TRUE(reaches(Monitor::Ready));
        EXPECT_EQ(clockSettings, settings);
    }
}

TEST_F(NetworkMonitorTest, AsksForTheTimeAgainAfterAnEmptyAnswerAndAfterNone)
{
    timeServer.answer(timePath, {});
    ASSERT_TRUE(logs("failed to get Date header"));
    timeServer.hang(timePath);
    ASSERT_TRUE(waitUntil([&] { return timeServer.count(timePath) >= 2; }));
    EXPECT_EQ(monitor.state(), Monitor::SettingDate);

    timeServer.redirect(timePath, "/time");
    timeServer.answer("/time", {200, R"({"gmt": "Sun, 01 Jan 2040 00:00:00"})"});
    ASSERT_TRUE(reaches(Monitor::Ready));
    EXPECT_TRUE(log.contains("delete previous set date"));
    EXPECT_THAT(clockSettings, ElementsAre(newYear2040));
}

TEST_F(NetworkMonitorTest, OneEndpointOfTenIsEnough)
{
    ASSERT_TRUE(reaches(Monitor::Ready));
    closeAll();
    open(0);

    // Twice nine failures: the success between them starts the count anew.
    for (int round = 1; round <= 2; ++round) {
        emit interface.networkUp();
        ASSERT_TRUE(waitUntil([&] { return servers[0]->count("/") == round; }));
        ASSERT_TRUE(waitUntil([&] { return monitor.findChildren<QNetworkReply *>().isEmpty(); }));
    }
    EXPECT_EQ(pinged(), "012345678901234567890");
    EXPECT_THAT(reports(), ElementsAre(Monitor::NetworkUp));
}

TEST_F(NetworkMonitorTest, TenFailuresInARowTakeTheNetworkDownUntilAPingSucceeds)
{
    ASSERT_TRUE(reaches(Monitor::Ready));
    closeAll();

    monitor.handlePingTimer();
    ASSERT_TRUE(reaches(Monitor::InitialPing));
    EXPECT_EQ(pinged(), "01234567890");

    monitor.handlePingTimer();
    ASSERT_TRUE(logs("pings already failed", 20));
    EXPECT_EQ(pinged(), "012345678901234567890");

    open(3);
    monitor.handlePingTimer();
    ASSERT_TRUE(reaches(Monitor::Ready));
    EXPECT_THAT(reports(), ElementsAre(Monitor::NetworkUp, Monitor::NetworkDown, Monitor::NetworkUp));
}

TEST_F(NetworkMonitorTest, AHangingPingIsGivenUpAtTheFirstTickAfterThreeSeconds)
{
    servers[0]->hang("/");
    runFor(3100ms);
    EXPECT_EQ(pinged(), "0");

    monitor.handlePingTimer();
    EXPECT_EQ(log.count("pings already failed"), 1);
    EXPECT_TRUE(reaches(Monitor::Ready));
    EXPECT_EQ(pinged(), "01");
}

TEST_F(NetworkMonitorTest, AnAbandonedPingCountsForNothing)
{
    ASSERT_TRUE(reaches(Monitor::Ready));
    monitor.handlePingTimer();
    monitor.handlePingTimer();
    EXPECT_EQ(pinged(), "01");

    emit interface.networkUp();
    emit interface.networkDown();
    ASSERT_TRUE(waitUntil([&] {
        monitor.handlePingTimer();
        return log.contains("no network, not pinging");
    }));
    EXPECT_EQ(pinged(), "012");
    EXPECT_FALSE(log.contains("pings already failed"));
    EXPECT_THAT(reports(), ElementsAre(Monitor::NetworkUp, Monitor::NetworkDown));
}

TEST_F(NetworkMonitorTest, ARedirectedPingIsDecidedByItsTarget)
{
    servers[0]->redirect("/", "http://127.0.0.1:9/refuses");
    servers[1]->redirect("/", "/");
    ASSERT_TRUE(reaches(Monitor::Ready));
    EXPECT_EQ(log.count("pings already failed"), 1);
    EXPECT_EQ(servers[1]->count("/"), 11);
}

TEST_F(NetworkMonitorTest, ARedirectedPingWhileReadyHasTheClockSetAgain)
{
    ASSERT_TRUE(reaches(Monitor::Ready));
    servers[1]->redirect("/", pingUrls[2]);
    monitor.handlePingTimer();
    EXPECT_TRUE(waitUntil([&] { return clockSettings.size() >= 2; }));
    EXPECT_THAT(reports(), ElementsAre(Monitor::NetworkUp));
}

} // namespace
