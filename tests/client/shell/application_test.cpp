// What the Application offers to QML and to the maker's server.

#include "apps/appmanager.h"
#include "device/deployment.h"
#include "maker/serverws.h"
#include "network/networkmanager.h"
#include "network/networkmonitor.h"
#include "scene.h"
#include "settings/devicesettings.h"
#include "settings/localsettings.h"
#include "stagedloader.h"
#include "system/directories.h"
#include "system/sessionmanager.h"
#include "system/watchdog.h"

#include <basekit/logger.h>
#include <support/logcapture.h>
#include <support/webserver.h>

#include <QDir>
#include <QQmlComponent>
#include <QRegularExpression>
#include <QSignalSpy>

namespace velmo::test {
namespace {

const QString catalogue = "/api/hx7100apps";

// Runs the Application against two local web servers at the deployment's own addresses. The spy is
// in place before a test body starts, so reports from the first request on are caught.
class StagedLoading : public testing::Test {
protected:
    void bringNetworkUp()
    {
        // The answers are set before the signal, so that requests it leads to find them.
        m_pingHost.answer("/", {});
        m_maker.answer("/api/gettz", {200, R"({"gmt": "Sat, 26 Dec 2026 10:00:00 GMT"})"});
        // Raised by hand in place of a real connection. The wait makes sure that the monitor has
        // taken note before a test asks for a stage.
        emit client().networkManager()->networkUp();
        ASSERT_TRUE(
            waitUntil([] { return client().networkMonitor()->networkState() == NetworkMonitor::NetworkUp; }));
    }

    /// Asks for the stage, and answers all that is reported.
    QVariantList load(Application::NetworkResourcesStage stage)
    {
        client().loadNetworkResources(stage);
        return outcomes();
    }

    // Also usable without load(), for work that goes on by itself. It waits for the first report,
    // then a little longer to catch surplus ones, and returns their arguments as one flat list.
    QVariantList outcomes()
    {
        EXPECT_TRUE(waitUntil([this] { return !m_complete.isEmpty(); }));
        runFor(200ms);
        QVariantList reported;
        while (!m_complete.isEmpty())
            reported << m_complete.takeFirst();
        // The property has to agree with the last report. value() gives an invalid QVariant for
        // index -1, so an empty list fails the check instead of crashing.
        EXPECT_EQ(client().property("networkResourcesState"), reported.value(reported.size() - 1));
        return reported;
    }

    // The timer that starts another try, reached through the object tree because the tests need to
    // see and hasten it.
    static QTimer *timer() { return client().findChild<StagedLoader *>()->findChild<QTimer *>(); }

    WebServer m_maker{Deployment::current().serverUrl("/")};
    WebServer m_pingHost{QUrl(Deployment::current().pingUrls.first())};
    QSignalSpy m_complete{&client(), &Application::loadNetworkResourcesComplete};
};

TEST_F(StagedLoading, WaitsForTheNetworkAndGoesOnWhenItComes)
{
    EXPECT_EQ(load(Application::StageThree), QVariantList{false});
    // Without a network there is no point in trying on a timer; the network's return sets the work
    // going again, with no new request from the test.
    EXPECT_FALSE(timer()->isActive());

    m_maker.redirect(catalogue, "/moved");
    m_maker.answer("/moved", {200, "[]"});
    bringNetworkUp();
    EXPECT_EQ(outcomes(), QVariantList{true});
    // The count at the new address shows that the redirect was followed.
    EXPECT_EQ(m_maker.count("/moved"), 1);
    EXPECT_THAT(m_maker.requests(), testing::Contains(testing::Field(
                                        &HttpRequest::url, QUrl(catalogue + "?client_id=02005E100001"))));
}

TEST_F(StagedLoading, EachStageLoadsNoMoreThanItsOwn)
{
    bringNetworkUp();
    client().loadNetworkResources(Application::StageThree);
    // Comes straight after the request for stage three and takes its place: the catalogue is still
    // unasked for after stage two.
    EXPECT_EQ(load(Application::StageZero), QVariantList{true});
    EXPECT_EQ(load(Application::StageOne), (QVariantList{true, true}));
    // The device settings belong to stage two, so stage one must leave them unloaded.
    EXPECT_FALSE(client().deviceSettings()->loaded());

    EXPECT_EQ(load(Application::StageTwo), QVariantList{true});
    EXPECT_TRUE(client().deviceSettings()->loaded());
    EXPECT_EQ(m_maker.count(catalogue), 0);

    // The server knows no catalogue, which counts as an answer.
    EXPECT_EQ(load(Application::NetworkResourcesStage(9)), QVariantList{true});
    EXPECT_EQ(m_maker.count(catalogue), 1);
}

TEST_F(StagedLoading, TriesAgainAfterABrokenConnection)
{
    // Dropping the socket gives no HTTP answer at all. That counts as a failure and starts the
    // timer, unlike an error answer from the server.
    m_maker.handle(catalogue, [](const HttpRequest &, QTcpSocket *socket) { socket->abort(); });
    bringNetworkUp();
    EXPECT_EQ(load(Application::StageThree), QVariantList{false});
    ASSERT_TRUE(timer()->isActive());
    EXPECT_EQ(timer()->interval(), 30000);

    m_maker.answer(catalogue, {200, "[]"});
    // Fires at the next turn of the event loop instead of after 30 seconds. The new answer has to
    // be in place by then.
    timer()->start(0);
    EXPECT_EQ(outcomes(), QVariantList{true});
    EXPECT_FALSE(timer()->isActive());
}

TEST_F(StagedLoading, WaitsForALoadUnderWayInsteadOfStartingItTwice)
{
    QTcpSocket *waiting = nullptr;
    // Keeps the socket without answering, which holds the request open for as long as the test
    // needs.
    m_maker.handle(catalogue, [&](const HttpRequest &, QTcpSocket *socket) { waiting = socket; });
    bringNetworkUp();
    client().loadNetworkResources(Application::StageThree);
    ASSERT_TRUE(waitUntil([&] { return waiting; }));

    // Created after the first pass has reached the catalogue, so the line about the device
    // settings can come from the second pass alone.
    const LogCapture log;
    emit client().networkMonitor()->networkStateChanged(NetworkMonitor::NetworkUp);
    ASSERT_TRUE(waitUntil([&] { return log.contains("device settings loaded: true"); }));
    // The second pass has got past the device settings, yet nothing may be reported while the
    // first catalogue request is open.
    EXPECT_TRUE(m_complete.isEmpty());

    // One answer ends the wait, and the count shows that the second pass sent no request of its
    // own.
    HttpResponse{200, "[]"}.send(waiting);
    EXPECT_EQ(outcomes(), QVariantList{true});
    EXPECT_EQ(m_maker.count(catalogue), 1);
}

TEST_F(StagedLoading, FindsThePushChannelAndReportsTheLastRebootOnce)
{
    const LogCapture log;
    writeFile("/.velmo/last_reboot", "7\n");
    const QString endpoint = "/api/v2/device/current/ws";
    auto *connector = client().findChild<PushConnector *>();
    QSignalSpy unconnected(connector, &PushConnector::unconnected);
    QSignalSpy connected(connector, &PushConnector::connected);

    // An array holds no address, so the attempt ends as unconnected and leaves the connector free
    // for another.
    m_maker.answer(endpoint, {200, "[]"});
    connector->connectToServersAddress();
    ASSERT_TRUE(unconnected.wait(patience.count()));
    EXPECT_FALSE(connector->isConnecting());

    m_maker.answer(endpoint, {200, R"({"ws_url": "ws://push.example/?token=secret"})"});
    connector->connectToServersAddress();
    ASSERT_TRUE(connected.wait(patience.count()));
    // The cause 7 from the file is reported as RmaButton, and the file is removed so that a later
    // start doesn't report it again.
    EXPECT_TRUE(log.contains("RmaButton"));
    EXPECT_FALSE(QFile::exists("/.velmo/last_reboot"));

    // A file that appears after the report stays untouched, because a run reports once.
    writeFile("/.velmo/last_reboot", "3");
    connector->connectToServersAddress();
    ASSERT_TRUE(connected.wait(patience.count()));
    // Three calls but two requests: the second call found the address, and the third uses it
    // again.
    EXPECT_EQ(m_maker.count(endpoint), 2);
    EXPECT_TRUE(QFile::exists("/.velmo/last_reboot"));
    // The address is sensitive because of its token, so it must not be logged in full.
    EXPECT_FALSE(log.contains("secret"));
}

TEST(Timezone, TakesTheServersZoneAndKeepsItOverRubbish)
{
    WebServer maker(Deployment::current().serverUrl("/"));
    DeviceSettings *settings = client().deviceSettings();
    // Settings that have not been loaded refuse values, so the zone could not be stored without
    // this.
    settings->loadFromLocalFile();
    // Reads where the system's link points, which shows the effect outside the Application.
    const auto systemZone = [] { return QFile::symLinkTarget("/data/etc/localtime"); };

    maker.redirect("/api/gettz", "/zone");
    maker.answer("/zone", {200, R"({"time_zone": "Europe/Berlin"})"});
    const QSignalSpy changed(&client(), &Application::timezoneChanged);
    client().getTimezone();
    ASSERT_TRUE(waitUntil([&] { return systemZone().endsWith("Europe/Berlin"); }));
    EXPECT_FALSE(changed.isEmpty());
    settings->waitForSave();
    EXPECT_TRUE(readFile("/.velmo/devicesettings.json").contains("Berlin"));

    // Each kind of bad answer has its own message, which also tells the test when that answer has
    // been dealt with.
    const std::pair<QByteArray, QString> rubbish[] = {
        {"", "failed to get Date header"},
        {"<html>", "Error parsing Json RPC request"},
        {R"({"error": {"code": 5, "message": "x"}})", "Server error: 5 - \"x\""},
    };
    for (const auto &entry : rubbish) {
        // A fresh capture for each round keeps an earlier message from ending the wait.
        const LogCapture log;
        maker.answer("/zone", {200, entry.first});
        client().getTimezone();
        ASSERT_TRUE(waitUntil([&] { return log.contains(entry.second); }));
        // Leaves time for a late change of the zone to show up before the check.
        runFor(150ms);
        EXPECT_EQ(settings->get("time.timezone"), "Europe/Berlin");
    }
}

// The calls go through QML, as the skin makes them. Each has to leave its cause for the next start
// and run its commands in the given order.
TEST(SystemActions, RebootsLeaveTheirCauseAndTheSavedSettings)
{
    const struct {
        const char *call;
        QByteArray cause;
        QByteArray commands;
    } cases[] = {
        {"rebootHost(Application.RemoteRequest)", "5", "reboot -f\n"},
        {"bootToRecovery()", "4", "bootmode -u 2\nreboot -f\n"},
        {"initiateUpgrade()", "3", "bootmode -u 2\nreboot -f\n"},
    };
    LocalSettings *settings = showScene().localSettings();
    for (const auto &c : cases) {
        // The file collects commands, so it has to start empty for each case.
        QFile::remove("/tmp/calls");
        const QByteArray host = "host" + c.cause;
        settings->setServerHost(host);
        // Deliberately not waited for. The reboot itself has to let the save finish, and a host
        // that differs in each case proves that this very save arrived.
        settings->save();
        evaluate(QString("VelmoRuntime.Application.") + c.call);
        EXPECT_EQ(readFile("/.velmo/last_reboot"), c.cause);
        // The sync calls are taken out, so their number and place are left open.
        EXPECT_EQ(readFile("/tmp/calls").replace("sync\n", ""), c.commands);
        EXPECT_TRUE(readFile("/.velmo/settings2.json").contains(host));
    }
    EXPECT_TRUE(QFile::exists("/data/.upgrade"));
}

TEST(SystemActions, NoUpgradeRebootWithoutItsMarker)
{
    // A folder in the marker's place keeps the file from being created. The boot mode has been set
    // by then, but the reboot must not follow.
    QDir().mkpath("/data/.upgrade");
    EXPECT_FALSE(client().initiateUpgrade());
    EXPECT_EQ(readFile("/tmp/calls"), "bootmode -u 2\n");
}

TEST(SystemActions, PushedMessagesAreCarriedOut)
{
    const LogCapture log;
    const auto push = [](const QString &action, const QString &parameters = "{}") {
        emit client().serverWebSocket()->systemMessage("system:" + action, parameters);
    };

    const QSignalSpy asked(&client(), &Application::rebootRequest);
    // A restart message just asks, through a signal. Broken parameters still lead to the question,
    // with an empty text.
    push("restart", R"({"message": "Please"})");
    push("restart", "no JSON");
    EXPECT_EQ(QList<QVariantList>(asked), (QList<QVariantList>{{"Please"}, {""}}));

    // The names are matched by case: "DEBUG" gives 2 as the unknown "none" does, while "debug"
    // gives 4.
    const std::pair<QString, int> levels[] = {{"none", 2}, {"DEBUG", 2}, {"info", 3}, {"debug", 4}};
    for (const auto &[name, level] : levels) {
        push("set_log_level", R"({"log_level": ")" + name + "\"}");
        EXPECT_EQ(Logger::instance()->loggingLevel(), level) << qPrintable(name);
    }

    push("hard_restart");
    EXPECT_EQ(readFile("/.velmo/last_reboot"), "5");
    push("factory_reset");
    EXPECT_TRUE(QFile::exists("/tmp/.factoryrestore"));
    // exec() returns when something asks for the end, so this would hang if the reset didn't quit
    // the Application.
    EXPECT_EQ(Application::exec(), 0);
}

TEST(Application, GoesOnAfterAnException)
{
    const LogCapture log;
    struct Thrower : QObject {
        bool event(QEvent *) override { throw std::runtime_error("out of luck"); }
    } thrower;
    // A posted event is delivered by the event loop, so the exception passes through the
    // Application's own event handling, which has to catch it there. Qt deletes the event.
    QCoreApplication::postEvent(&thrower, new QEvent(QEvent::User));
    EXPECT_TRUE(waitUntil([&] { return log.contains("Exception thrown: out of luck"); }));
}

TEST(Directories, ALinkIsNoTemporaryFolder)
{
    // Puts a link to another folder where the temporary folder belongs. prepare() has to replace
    // the link instead of accepting it as an existing folder.
    ASSERT_TRUE(QDir("/tmp/velmo").removeRecursively() && QDir().mkdir("/tmp/trap"));
    QFile::link("/tmp/trap", "/tmp/velmo");
    ASSERT_TRUE(Directories::prepare("/opt/velmo"));
    EXPECT_FALSE(QFileInfo("/tmp/velmo").isSymLink());
    EXPECT_TRUE(QFileInfo("/tmp/velmo").isDir());
}

TEST(QmlRuntime, OffersEveryManagerAndOnlyTheCreatableTypes)
{
    showScene();
    // Counts the keys that have a value, so a manager that is null lowers the number and a new one
    // raises it.
    EXPECT_EQ(evaluate("VelmoRuntime.keys().filter(key => VelmoRuntime[key]).length"), 29);
    // Compared as one text: an unknown enum value would leave a gap between the commas, and an
    // unknown type is a script error, which evaluate() reports.
    EXPECT_EQ(evaluate("[Application.SelectKey, DialogStatus.Closed, TVTunerModulation.ModulationVSB, "
                       "RecordingsModel.RecordingsModelRecent, VelmoRuntime.Application.upTime].join()"),
              "16777220,3,3,10,00:00");

    // A component for an unknown or uncreatable type does not become ready, which gives false
    // here. A created object is deleted again at once.
    const auto creatable = [](const QByteArray &type) {
        QQmlComponent component(client().declarativeEngine());
        component.setData("import VelmoRuntime 1.0\n" + type + " {}", {});
        return std::unique_ptr<QObject>(component.isReady() ? component.create() : nullptr) != nullptr;
    };
    for (const char *type : {"ProgramsModel", "AppsModel", "EPGProgramsModel", "EPGChannelsModel",
                             "EPGProgramItem", "EPGChannelItem", "EditChannelsModel", "RecordingItem",
                             "RecordingsShowsModel", "RecordingsFilteredModel", "RecordingsLiveTvModel",
                             "RecordingsShowSeasonModel", "OperaWebView", "MediaItem", "VideoPlayer"})
        EXPECT_TRUE(creatable(type)) << type;
    for (const char *type : {"Playlist", "LocalSettings", "RecordingsModel"})
        EXPECT_FALSE(creatable(type)) << type;
}

TEST(QmlRuntime, TexturesComeAtTheirOwnSizeOnAnyThread)
{
    showScene(R"(property Image small: Image { source: "image://texture/red.png"; asynchronous: true
                                               cache: false; sourceSize.width: 64 }
                 property Image missing: Image { source: "image://texture/RED.png" })");
    // The asynchronous image needs a wait, whereas the other one is settled when the scene is
    // shown. The height stays 540 despite the requested width of 64, and the failing name differs
    // from the good one by case alone.
    EXPECT_TRUE(waitUntil([] { return evaluate("small.status === Image.Ready").toBool(); }));
    EXPECT_EQ(evaluate("small.implicitHeight"), 540);
    EXPECT_EQ(evaluate("missing.status === Image.Error"), true);
}

TEST(Translation, TheRunningSceneFollowsTheLanguage)
{
    // A translation file with the one message "Home", which reads "Inicio".
    writeFile(
        "/tmp/home/skin/velmo/translations/lang.es_us.qm",
        QByteArray::fromHex("3cb86418caef9c95cd211cbf60a1bddd 42 00000008 0004f635 00000000"
                            "69 0000001b 03 0000000c 0049006e006900630069006f 06 00000004 486f6d65 01"));
    LocalSettings *settings = showScene(R"(property string title: qsTr("Home"))").localSettings();
    const LogCapture log;
    // The order matters, as each step starts from the last one's translation: German keeps the
    // Spanish text, English returns to the source text, and French leaves that in place with an
    // error in the log.
    const std::pair<QLocale::Language, QString> steps[] = {{QLocale::Spanish, "Inicio"},
                                                           {QLocale::German, "Inicio"},
                                                           {QLocale::English, "Home"},
                                                           {QLocale::French, "Home"}};
    for (const auto &[language, title] : steps) {
        ASSERT_TRUE(settings->setProperty("language", int(language)));
        // Read without a wait, so the binding has to be updated before the setter returns.
        EXPECT_EQ(evaluate("title"), title) << language;
    }
    EXPECT_TRUE(log.contains("Error loading French translation."));
}

TEST(SessionManager, ClearsTheDataOfOutsideServices)
{
    for (const QString app : {"netflix", "opera", "vudu"})
        writeFile("/.persistent/apps/" + app + "/deep/data", "x");
    SessionManager *session = client().sessionManager();
    session->clearNetflixData();
    session->clearOperaData();
    session->clearVuduData();
    // The pattern leaves out the entries for the folder itself and its parent. Two services lose
    // their whole folder, whereas vudu keeps its own with a file named deactivate in it.
    EXPECT_EQ(QDir("/.persistent/apps").entryList({"[a-z]*"}), QStringList{"vudu"});
    EXPECT_TRUE(QFile::exists("/.persistent/apps/vudu/deactivate"));
    EXPECT_THAT(session->netflixEsn().toStdString(), testing::MatchesRegex("[-A-Z0-9]+"));
}

TEST(AppManager, SaysWhetherThereIsRoom)
{
    std::vector<bool> answers;
    // One size that fits and one of 2 to the power of 60 bytes, about a billion gigabytes, that
    // can't. The answers may come later but have to keep the order of the questions.
    for (const qint64 bytes : {1000LL, 1LL << 60})
        client().appManager()->freeRequiredSize(bytes, [&](bool hasRoom) { answers.push_back(hasRoom); });
    EXPECT_TRUE(waitUntil([&] { return answers.size() == 2; }));
    EXPECT_THAT(answers, testing::ElementsAre(true, false));
}

TEST(WatchDog, LogsTheMemoryAndEndsWithItsOwner)
{
    const LogCapture log;
    const WatchDog watchDog;
    watchDog.printInfo();
    // The pattern demands a free amount that doesn't start with 0, so a value that could not be
    // read fails the test. Exactly one such line may appear.
    EXPECT_EQ(
        log.lines().filter(QRegularExpression(R"(System free: [1-9]\d*kB \([\d.]+%\) cached \d+kB)")).size(),
        1);
}

} // namespace
} // namespace velmo::test
