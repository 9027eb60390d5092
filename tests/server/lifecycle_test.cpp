#include "servertest.h"

#include <QDir>
#include <QUdpSocket>

#include <sys/socket.h>
#include <sys/un.h>

#include <csignal>

namespace velmo::test {
namespace {

const QString HintFile = "/.velmo/watchdog_hint";

const QStringList ShutdownLines = {"NOTICE: Velmo Server received exit signal.",
                                   "Server going down",
                                   "pthread_join for frontend thread",
                                   "pthread_join for vinker thread",
                                   "close c/s comm sock",
                                   "Platform_StopServer()",
                                   "InputRouter_DestroyClient(irClient[0]",
                                   "InputRouter_DestroyClient(irClient[1]",
                                   "InputRouter_Destroy(router",
                                   "IrInput_Close(",
                                   "DestroyClient(g_blitClient[0]",
                                   "DestroyClient(g_blitClient[1]",
                                   "SurfaceCompositor_Destroy(",
                                   "DestroyMutex(",
                                   "DestroyEvent(irEventHandle",
                                   "DestroyEvent(g_InactiveEvent",
                                   "DestroyEvent(g_ExitMainLoopEvent",
                                   "DestroyEvent(g_HdmiGraceEvent",
                                   "VideoWindow_Close(",
                                   "StopCallbacks(",
                                   "Display_Close(",
                                   "stop watchdog",
                                   "Platform_Uninit()",
                                   "INFO: Velmo Server stopped."};

TEST(Start, HelpTouchesNothing)
{
    const Outcome outcome = run({"server", "-unknown", "-h", "-res", "7"});
    EXPECT_EQ(outcome.status, 0);
    EXPECT_TRUE(outcome.output.startsWith("usage: server [--help|-h] ...\noptions:\n"));
    EXPECT_EQ(outcome.output.count('\n'), 10);
    EXPECT_FALSE(QFile::exists(HintFile));
}

TEST(Start, TheCommandLineWinsOverTheSettingsFile)
{
    const QByteArray stored = R"({"resolution":1,"hardwareWatchdogEnabled":false})";
    const struct {
        QByteArray settings;
        QStringList options;
        /// Mode, 3D, watchdog.
        QString state;
        QString logged;
    } cases[] = {
        {stored, {}, "1080p 2d false", "Watchdog disabled."},
        {stored, {"-res", "2", "-3d", "1", "-slow"}, "480p ou false", "Frontend init in main thread"},
        {stored, {"-res", "7", "-3d", "0", "-res"}, "1080p lr false", "Invalid resolution specified."},
        {R"({"hardwareWatchdogEnabled":true})", {"-now", "-nofe"}, "720p 2d false", "Frontends disabled"},
        {R"({"resolution":"1080p"})", {"-slow", "-nofe"}, "720p 2d true", "Frontend 1 NOT found..."},
        {R"({"resolution":5})", {}, "720p 2d true", "Illegal resolution value: 5"},
        {R"({"resolution":1)", {"-3d", "2"}, "720p 2d true", "Invalid 3D mode specified."},
    };
    for (const auto &each : cases) {
        SCOPED_TRACE(each.logged.toStdString());
        writeFile("/.velmo/settings2.json", each.settings);
        Server server(each.options);
        EXPECT_EQ(board("mode") + ' ' + board("3d") + ' ' + board("watchdog.running"), each.state);
        EXPECT_EQ(QFile::exists(HintFile), each.state.endsWith("true"));
        EXPECT_TRUE(server.output().contains(each.logged));
        server.signal(SIGINT);
        EXPECT_EQ(server.waitForExit(), 0);
    }
}

TEST(Start, TheLauncherReturnsWhenTheServerIsReadyAndASecondOneFails)
{
    const Outcome first = run({"server", "-res", "1"});
    EXPECT_EQ(first.status, 0);
    EXPECT_EQ(first.output, "");
    EXPECT_EQ(board("planes.0.position"), "[0,0,1920,1080]");

    const Outcome second = run({"server"});
    EXPECT_EQ(second.status, 1);
    EXPECT_TRUE(second.output.contains("ended before it was ready"));
    EXPECT_EQ(run({"server", "-nod"}).status, 1);
    EXPECT_EQ(askServer("get_current_resolution"), R"({"success":true,"resolution":1})");
    EXPECT_TRUE(QFile::exists(HintFile));
}

TEST(Start, NeedsNoTelevision)
{
    const Server server({"-res", "1"}, {"BOARD_SETUP=hdmi off"});
    tv::command("hdmi on");
    EXPECT_EQ(board("mode") + ' ' + board("picture"), "1080p true");
}

TEST(Start, FailsWhenThePortIsTaken)
{
    QUdpSocket squatter;
    ASSERT_TRUE(squatter.bind(QHostAddress::LocalHost, 15900, QUdpSocket::DontShareAddress));
    const Outcome outcome = run({"server", "-nod"});
    EXPECT_EQ(outcome.status, 1);
    EXPECT_TRUE(outcome.output.contains("ERR: Cannot bind socket: Address already in use"));
}

TEST(Start, ALogDaemonThatDoesNotReadHoldsNothingUp)
{
    const int daemon = socket(AF_UNIX, SOCK_DGRAM, 0);
    const sockaddr_un address{AF_UNIX, "/dev/log"};
    ASSERT_EQ(bind(daemon, reinterpret_cast<const sockaddr *>(&address), sizeof address), 0);

    const Server server;
    EXPECT_EQ(askServer("get_current_resolution"), R"({"success":true,"resolution":0})");

    char line[200];
    const std::string first(line, std::max<ssize_t>(0, recv(daemon, line, sizeof line, MSG_DONTWAIT)));
    EXPECT_THAT(first, testing::MatchesRegex("<30>[A-Z][a-z]{2} [ 0-9]{2} [0-9:]{8} velmo-server.[0-9]+.: "
                                             "Unable to open settings file, using defaults."));
}

TEST(Watchdog, IsRearmedWhileNothingHappens)
{
    const Server server;
    EXPECT_EQ(board("watchdog.timeout"), "10");
    const int starts = board("watchdog.starts").toInt();
    EXPECT_TRUE(waitUntil([&] { return board("watchdog.starts").toInt() >= starts + 3; }));
}

TEST(Shutdown, IsOrderlyEvenDuringAHotplug)
{
    Server server;
    tv::command("hdmi modes 480p");
    ASSERT_TRUE(server.waitForOutput("Setting 480p resolution"));
    server.signal(SIGTERM);
    EXPECT_EQ(server.waitForExit(), 0);
    EXPECT_TRUE(printedInOrder(server, ShutdownLines));
    EXPECT_TRUE(
        printedInOrder(server, {"Setting 480p", "Set resolution complete.", "Platform_StopServer()"}));
    EXPECT_FALSE(QFile::exists(HintFile));
}

TEST(Shutdown, IsOrderlyAfterAFaultInTheLedThread)
{
    Server server;
    const QDir threads(QString("/proc/%1/task").arg(server.pid()));
    int vinker = 0;
    for (const QString &id : threads.entryList(QDir::Dirs | QDir::NoDotAndDotDot)) {
        if (readFile(threads.filePath(id + "/comm")) == "vinker\n")
            vinker = id.toInt();
    }
    ASSERT_EQ(tgkill(server.pid(), vinker, SIGSEGV), 0);

    EXPECT_EQ(server.waitForExit(), 0);
    EXPECT_TRUE(printedInOrder(server, QStringList{"Segmentation fault!!!"} + ShutdownLines));
    EXPECT_TRUE(readFile(QString("/tmp/server_bt.%1").arg(vinker)).contains("BKNI_WaitForEvent"));
}

} // namespace
} // namespace velmo::test
