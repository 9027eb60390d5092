// How `client` starts, ends and gets through bad times.

#include <smallskin/smallskin.h>
#include <support/program.h>
#include <support/webserver.h>
#include <television/television.h>

#include <QDir>
#include <QFile>

#include <csignal>

namespace velmo::test {
namespace {

// Starts the client over and over, mostly with a tiny skin whose QML each test writes beforehand,
// and watches its output, its exit status and the files it leaves. With the offscreen platform it
// needs no server; tests that press keys on the remote control or look at pixels start a server
// first, and one uses an X desktop instead. The skin must be written before the client starts.
// Scripts in the skin call the client's own interface, and key presses show whether it still
// responds.
const QString smallHome = QString("RIZ2_HOME=") + smallskin::home;
const QString offscreen = "QT_QPA_PLATFORM=offscreen";
const QStringList clientCommand{"client", "--standalone"};

QByteArray atStart(const QByteArray &script)
{
    return "Component.onCompleted: { " + script + " }";
}

QString keyLine(Qt::Key key)
{
    // The key appears as Qt's decimal number: Qt::Key_Up is 0x01000013, so its line is "key
    // 16777235".
    return QString("key %1").arg(key);
}

/// Once the client listens to the remote control.
void press(const QString &keys)
{
    // A failed ASSERT leaves only this helper, not the test that called it. Without the wait a tap
    // could come before anybody takes it.
    ASSERT_TRUE(tv::waitForState("input.clients.0.held", true));
    tv::press(keys);
}

TEST(Start, EndsWithOneAndAClearLineWithoutItsFiles)
{
    const auto expectFailure = [](const QString &line, const QStringList &environment = {}) {
        const Outcome outcome = run(clientCommand, QStringList{smallHome, offscreen} + environment);
        EXPECT_EQ(outcome.status, 1) << qPrintable(line);
        EXPECT_THAT(outcome.output.toStdString(), testing::HasSubstr(line.toStdString()));
    };
    // From here each step starts from the files the one before has left, so the order counts: the
    // pack has to be cut short while it still exists, and only then removed.
    smallskin::writeDeployment();
    expectFailure(R"(Skin "velmo" does not exist (searched for "/tmp/home/skin/velmo" ))");

    smallskin::write();
    expectFailure(R"(Could not create data dir, aborting: "/no/home/.velmo")",
                  {"USER=guest", "HOME=/no/home"});
    writeFile(smallskin::texturePack, readFile(smallskin::texturePack).left(300));
    expectFailure("Cannot open texture file");
    QFile::remove(smallskin::texturePack);
    expectFailure(R"(Could not load qml file: "main.qml")");
}

TEST(Start, RunsOnWithABrokenOrMissingScene)
{
    for (const bool missing : {false, true}) {
        smallskin::write("Nonsense {}");
        if (missing)
            QFile::remove(smallskin::mainQml);
        Program client(clientCommand, {smallHome, offscreen});
        ASSERT_TRUE(client.waitForOutput(missing ? "No such file" : "Nonsense is not a type"));
        // -1 means that it was still running after half a second; only then is it asked to end.
        EXPECT_EQ(client.waitForExit(500ms), -1);
        client.signal(SIGINT);
        EXPECT_EQ(client.waitForExit(), 0);
    }
}

TEST(Start, AStoredUserNameLeadsToAFactoryReset)
{
    smallskin::write();
    writeFile("/.velmo/settings2.json", R"({"userName": "ann"})");
    const Outcome outcome = run(clientCommand, {smallHome, offscreen});
    EXPECT_EQ(outcome.status, 0);
    // The stored name has to be noticed before the skin is loaded, so the client ends in good
    // order without showing anything.
    EXPECT_FALSE(outcome.output.contains("Loading skin"));
    EXPECT_TRUE(QFile::exists("/tmp/.factoryrestore"));
}

TEST(Start, OutlivesHangUpsThatComeBeforeTheView)
{
    smallskin::write();
    Program client(clientCommand, {smallHome, offscreen});
    // By default SIGHUP ends a process, so the first one may only be sent once the client has
    // spoken. After that each poll sends another, which spreads them over the whole start.
    ASSERT_TRUE(client.waitForOutput("Starting"));
    EXPECT_TRUE(waitUntil([&] {
        client.signal(SIGHUP);
        return client.output().contains("scene up");
    }));
    client.signal(SIGINT);
    EXPECT_EQ(client.waitForExit(), 0);
}

TEST(Start, LeavesAClientThatRunsAloneAndTidiesUpAfterOneThatWasKilled)
{
    smallskin::write();
    const QString download = "/tmp/velmo/game-1.0.zip";
    std::optional<Program> client(std::in_place, clientCommand, QStringList{smallHome, offscreen});
    ASSERT_TRUE(client->waitForOutput("scene up"));
    // Written only now, because a starting client clears away such leftovers, as the last check
    // shows. The second client must give up before it gets that far, or it would delete a download
    // that the first still needs.
    writeFile(download, "half");
    const Outcome second = run(clientCommand, {smallHome, offscreen});
    EXPECT_EQ(second.status, 1);
    EXPECT_TRUE(second.output.contains("has one already"));
    EXPECT_TRUE(QFile::exists(download));

    client->signal(SIGKILL);
    // The killed client must be gone before the next one starts, or that one could find it still
    // running and give up.
    client->waitForExit();
    client.emplace(clientCommand, QStringList{smallHome, offscreen});
    ASSERT_TRUE(client->waitForOutput("scene up"));
    EXPECT_FALSE(QFile::exists(download));
}

TEST(Start, RunsOrPlaysWhatTheCommandLineNames)
{
    smallskin::write(atStart("console.info('app: ' + VelmoRuntime.Application.autoPlayFromCommandLine())"));
    // The quote after Weather proves that "?zip=10001" was cut off the id. An option such as
    // --windowed must not be taken for something to play.
    const std::pair<QString, QStringList> cases[] = {
        {"app://Weather?zip=10001", {"app: true", "App id not found on server: Weather\""}},
        {"/media/usb/movie.mp4", {"app: false", "failed on \"/media/usb/movie.mp4"}},
        {"--windowed", {"app: false"}},
    };
    for (const auto &[argument, lines] : cases) {
        Program client(clientCommand + QStringList{argument}, {smallHome, offscreen});
        for (const QString &line : lines)
            EXPECT_TRUE(client.waitForOutput(line)) << qPrintable(line);
    }
}

TEST(End, TheInterfaceCanEndItAndWhatItSavedIsKept)
{
    // Each call is also the text saved last, so finding it in the file shows that the second save,
    // not just the 'a' of the first, outlived the end. Nothing in the loop removes the marker, so
    // the case that leaves one comes last.
    const struct {
        QByteArray call;
        bool settingsKept;
        bool markerLeft;
    } cases[] = {
        {"restart()", true, false},
        {"clearSettingsAndRestart()", false, false},
        {"factoryReset()", true, true},
    };
    for (const auto &c : cases) {
        SCOPED_TRACE(c.call.data());
        smallskin::write(atStart("const settings = VelmoRuntime.LocalSettings; settings.serverHost = 'a'; "
                                 "settings.save(); settings.serverHost = '" +
                                 c.call +
                                 "'; settings.save(); "
                                 "VelmoRuntime.Application." +
                                 c.call));
        EXPECT_EQ(run(clientCommand, {smallHome, offscreen}).status, 0);
        EXPECT_EQ(readFile("/.velmo/settings2.json").contains(c.call), c.settingsKept);
        EXPECT_EQ(QFile::exists("/tmp/.factoryrestore"), c.markerLeft);
    }
}

TEST(End, AnInterruptTakesTheRealInterfaceDownCleanly)
{
    const Server server;
    const Program maker({"maker"});
    writeFile("/.velmo/settings2.json", R"({"ftuInitialState": 5})");
    Program client(clientCommand);
    ASSERT_TRUE(client.waitForOutput("all resources loaded and connected"));
    press("Right Select");
    // Sent right behind the keys, so the interrupt can arrive while the interface is still acting
    // on them.
    client.signal(SIGINT);
    EXPECT_EQ(client.waitForExit(), 0);
}

TEST(End, TheSceneCanQuit)
{
    smallskin::write(atStart("Qt.quit()"));
    EXPECT_EQ(run(clientCommand, {smallHome, offscreen}).status, 0);
}

TEST(BadTimes, KeysWorkWhileTheNetworkHangs)
{
    const Server server;
    WebServer maker(QUrl("http://127.0.0.1:8780"));
    WebServer pingHost(QUrl("http://127.0.8.10:8780"));
    pingHost.answer("/", {});
    maker.answer("/api/gettz", {200, "{}"});
    maker.hang("/api/hx7100apps");
    maker.hang("/api/hx7100upgrade");
    maker.hang("/picture");
    writeFile("/.velmo/settings2.json", R"({"ftuInitialState": 5})");
    smallskin::write("Image { source: 'http://127.0.0.1:8780/picture' }\n" +
                     atStart("VelmoRuntime.Application.loadNetworkResources(Application.StageThree)"));

    Program client(clientCommand, {smallHome});
    // Both requests must have arrived and be left without an answer before the key is pressed;
    // otherwise the test would not show that a hanging network leaves the keys alone. The
    // interrupt, too, comes while they hang.
    ASSERT_TRUE(waitUntil([&] { return maker.count("/api/hx7100apps") && maker.count("/picture"); }));
    press("Up");
    EXPECT_TRUE(client.waitForOutput(keyLine(Qt::Key_Up)));
    client.signal(SIGINT);
    EXPECT_EQ(client.waitForExit(), 0);
}

TEST(BadTimes, KeysWorkOnAFullDiskAndTheOldSettingsStay)
{
    const Server server;
    const QByteArray oldSettings = R"({"serverHost": "old.example"})";
    // Must come before the disks are filled, since afterwards there is no room for it.
    writeFile("/.velmo/settings2.json", oldSettings);
    const std::shared_ptr<void> full[] = {fillDisk("/.velmo"), fillDisk("/root")};
    smallskin::write(R"(onKeysChanged: {
        VelmoRuntime.LocalSettings.serverHost = "host" + keys
        VelmoRuntime.LocalSettings.save()
        VelmoRuntime.DeviceSettings.loadFromLocalFile()
        VelmoRuntime.DeviceSettings.save()
    })");

    Program client(clientCommand, {smallHome});
    ASSERT_TRUE(tv::waitForPixel(1000, 600, Qt::red));
    press("Up");
    EXPECT_TRUE(client.waitForOutput("No space left"));
    // The first key made a save fail; this one shows that the client still takes keys after that.
    // At the end the old file must be unchanged to the byte, so a failed save may not cut it
    // short.
    press("Down");
    EXPECT_TRUE(client.waitForOutput(keyLine(Qt::Key_Down)));
    client.signal(SIGINT);
    EXPECT_EQ(client.waitForExit(), 0);
    EXPECT_EQ(readFile("/.velmo/settings2.json"), oldSettings);
}

TEST(BadTimes, ANewServerGetsThePictureTheKeysAndTheVideoWindowBack)
{
    auto server = std::make_unique<Server>();
    smallskin::write(
        atStart("VelmoRuntime.Window.setVideoWindowPositionAndSize(true, Qt.rect(300, 150, 600, 300))"));
    Program client(clientCommand, {smallHome});
    ASSERT_TRUE(tv::waitForPixel(650, 370, Qt::red));
    // The window is given in 1920x1080 units: 300 becomes 300 * 1280 / 1920 = 200 at 720p, and
    // stays 300 on the 1080p server below.
    ASSERT_TRUE(tv::waitForState("window.position.0", 200));

    server->signal(SIGKILL);
    // The assignment below builds the new server before it drops the old one, so the old process
    // has to be gone by now. The settings are written in between for the new one to read at its
    // start.
    server->waitForExit();
    writeFile("/.velmo/settings2.json", R"({"resolution": 1})");
    server = std::make_unique<Server>();

    EXPECT_TRUE(tv::waitForPixel(1900, 1070, Qt::red));
    // Red begins at the middle of the picture: x 650 lies right of 640 at 720p, but left of 960 at
    // 1080p.
    EXPECT_TRUE(tv::waitForPixel(650, 370, Qt::black));
    EXPECT_TRUE(tv::waitForState("window.position.0", 300));
    press("Up");
    EXPECT_TRUE(client.waitForOutput(keyLine(Qt::Key_Up)));
}

TEST(Modes, ThePictureFollowsWhatTheInterfaceAsksFor)
{
    const Server server;
    // `keys` counts the presses, so the first asks for 480p and the next for 1080p. The pixels
    // checked lie just on either side of the middle, 360 and then 960.
    smallskin::write("onKeysChanged: keys === 1 ? VelmoRuntime.Window.setResolution(2) : "
                     "VelmoRuntime.Window.setResolution(1)");
    Program client(clientCommand, {smallHome});
    ASSERT_TRUE(tv::waitForPixel(1279, 719, Qt::red));
    press("Up");
    EXPECT_TRUE(tv::waitForPixel(365, 245, Qt::red));
    EXPECT_TRUE(tv::waitForPixel(355, 245, Qt::black));
    press("Down");
    EXPECT_TRUE(tv::waitForPixel(1919, 1079, Qt::red));
    EXPECT_TRUE(tv::waitForPixel(955, 545, Qt::black));
}

TEST(Window, WorksOnADesktopWithoutAServer)
{
    Program desktop({"Xvfb", ":7", "-screen", "0", "1400x900x24", "-fbdir", "/tmp", "-displayfd", "1",
                     "-extension", "GLX"});
    // Xvfb prints its display number once it accepts connections.
    ASSERT_TRUE(desktop.waitForOutput("7\n"));
    smallskin::write();
    Program client(clientCommand + QStringList{"--window"}, {smallHome, "DISPLAY=:7"});

    // The screen's pixels lie at the end of this file.
    const auto isRed = [](int x, int y) {
        const QByteArray screen = readFile("/tmp/Xvfb_screen0").right(1400 * 900 * 4);
        // A pixel is four bytes, blue first, so red reads 00 00 ff. Pixel (642, 362) begins at
        // (362 * 1400 + 642) * 4 = 2029768.
        return screen.mid((y * 1400 + x) * 4, 3) == QByteArray::fromHex("0000ff");
    };
    EXPECT_TRUE(waitUntil([&] { return isRed(642, 362) && isRed(1278, 718); }));
    // 638 is left of the window's middle at 640, and 1282 is beyond its width of 1280.
    EXPECT_FALSE(isRed(638, 362) || isRed(1282, 718));
    EXPECT_EQ(run({"xdotool", "key", "Up"}, {"DISPLAY=:7"}).status, 0);
    EXPECT_TRUE(client.waitForOutput(keyLine(Qt::Key_Up)));
}

} // namespace
} // namespace velmo::test
