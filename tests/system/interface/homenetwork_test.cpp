// The running television among servers, controllers and DIAL clients.

#include "viewer.h"

#include <media.h>
#include <streamserver.h>
#include <upnp.h>

#include <QBuffer>

#include <csignal>

namespace velmo::test {
namespace {

const QString home = "home/HomePage";
const QString mediaPage = "media/MediaPage";
const QString playerPage = "player/PlayerPage";
const QString picturePage = "media/PicturePage";

// JPEG is lossy, so the colour on the screen may differ a little from the one filled in here. The
// buffer needs no opening beforehand: QImage::save opens a closed device for writing.
QByteArray photo(const QColor &colour)
{
    QImage image(1280, 720, QImage::Format_RGB32);
    image.fill(colour);
    QBuffer buffer;
    image.save(&buffer, "JPEG");
    return buffer.data();
}

// The viewer starts when a test asks for it and not with the fixture, so that files, servers and
// environment variables can be in place first. Tests of the set-up construct it themselves, since
// switchOn() skips the set-up and waits for the home screen.
class HomeNetwork : public testing::Test {
protected:
    // Has to return void, because a failing ASSERT_TRUE returns from the function without a value.
    void switchOn()
    {
        Viewer::skipSetup();
        viewer.emplace();
        ASSERT_TRUE(viewer->sees(home));
    }

    // Address and start are two separate actions, sent in this order, and both have to be answered
    // without an error text. What becomes of the playback isn't checked here; callers watch the
    // transport state, the picture or the sound.
    static void send(const QString &url, const QString &metadata = {})
    {
        EXPECT_EQ(control("SetAVTransportURI", {{"CurrentURI", url}, {"CurrentURIMetaData", metadata}}), "");
        EXPECT_EQ(control("Play"), "");
    }

    // Empty until a test fills it. As a member of the fixture it outlives the servers, which are
    // locals of the test bodies.
    std::optional<Viewer> viewer;
};

TEST_F(HomeNetwork, AServersFilmSongAndPhotoPlayUntilItDies)
{
    // Space, number sign, percent sign and emoji all have a meaning or an encoding of their own in
    // addresses, and must come through the server to the player intact.
    writeFile("/tmp/served/a #1 100% 🎬.mp4", readFile(media::path("h264-aac.mp4")));
    writeFile("/tmp/served/Grüße.mp3", readFile(media::path("song.mp3")));
    writeFile("/tmp/served/photo.jpg", photo(Qt::red));
    writeFile("/tmp/served/z/photo.jpg", photo(Qt::blue));
    for (const char *file : {"1.flac", "2.flac"}) // Both are called "Grüße" by their tags.
        writeFile(QString("/tmp/served/twins/") + file, readFile(media::path("song.flac")));
    writeFile("/tmp/served/twins/last.jpg", photo(Qt::blue));
    MiniDlna server("/tmp/served");
    switchOn();
    // Pressing keys any earlier could find a media page that doesn't list the server yet.
    ASSERT_TRUE(viewer->client().waitForOutput("Added server"));
    ASSERT_TRUE(viewer->walks({{"[Media] Select", mediaPage}, {"[Attic] Select", mediaPage}}));

    ASSERT_TRUE(viewer->walks({{"[a #1 100% 🎬] Select", playerPage}}));
    // The film lasts 12 seconds, so this accepts each position before its end.
    EXPECT_TRUE(media::waitForTime(0, 11999));
    ASSERT_TRUE(
        viewer->walks({{"Home", home}, {"[Media] Select", mediaPage}, {"[Attic] Select", mediaPage}}));
    ASSERT_TRUE(viewer->walks({{"[photo] Select", picturePage}}));
    EXPECT_TRUE(tv::waitForPixel(640, 200, Qt::red, 8));
    ASSERT_TRUE(viewer->walks({{"Back", mediaPage}, {"[Grüße] Select", playerPage}}));
    EXPECT_TRUE(media::waitForTone(media::firstTrackTone));

    // Two songs share one title, so the focus can't be restored by title. Up from "last" reaches
    // the second song; after Back, Down must reach the photo. Had the focus returned to the first
    // song, Down Select would open the player again instead of the picture page.
    ASSERT_TRUE(viewer->walks({{"Back", mediaPage},
                               {"[twins] Select [last] Up Select", playerPage},
                               {"Back", mediaPage},
                               {"Down Select", picturePage},
                               {"Back Back", mediaPage}}));
    // The focus rests on an unopened folder when the server is killed. SIGKILL leaves it no time
    // to take its leave, so the client has to notice the loss by itself when Select asks for the
    // folder's contents.
    ASSERT_TRUE(viewer->reaches("z"));
    server.signal(SIGKILL);
    tv::press("Select");
    EXPECT_TRUE(viewer->client().waitForOutput("Removed server"));
    EXPECT_TRUE(viewer->walks({{"Home", home}}));
}

TEST_F(HomeNetwork, AControllerOfAnotherMakePlaysPausesSeeksAndStops)
{
    switchOn();
    StreamServer web;
    web.serve("/film.mp4", readFile(media::path("h264-aac.mp4")));
    // Runs a list of actions, one to a line, through a separate control point, and returns what it
    // printed.
    const auto says = [](const QByteArray &commands) {
        writeFile("/tmp/commands", commands);
        return run({"perl", "/opt/velmo/tests/control-point", "/tmp/commands"}).output;
    };

    // Pause comes before Seek so that the position holds still: the 8 seconds asked for are then
    // found between 7900 and 8100 ms. The output is compared as a whole, so an extra device or a
    // refused action fails too.
    EXPECT_EQ(says("SetAVTransportURI CurrentURI=" + web.url("/film.mp4").toUtf8() +
                   "\nPlay Speed=1\nPause\nSeek Unit=REL_TIME Target=0:00:08\n"),
              "found Velmo TV [0001]\nSetAVTransportURI 200\nPlay 200\nPause 200\nSeek 200\n");
    ASSERT_TRUE(viewer->sees(playerPage));
    EXPECT_TRUE(media::waitForTime(7900, 8100));
    EXPECT_TRUE(waitForTransportState("PAUSED_PLAYBACK"));
    EXPECT_EQ(control("GetPositionInfo", {}, "TrackDuration"), "0:00:12");

    control("Seek", {{"Unit", "REL_TIME"}, {"Target", "0:00:00"}});
    tv::press("PlayPause");
    EXPECT_TRUE(waitForTransportState("PLAYING"));
    EXPECT_TRUE(media::waitForTone(media::firstTrackTone));
    EXPECT_THAT(says("Stop\nGetTransportInfo\n").toStdString(),
                testing::HasSubstr("CurrentTransportState=STOPPED"));
    EXPECT_TRUE(viewer->sees(home));
}

TEST_F(HomeNetwork, TheLastOfTwoControllersWinsAndLearnsTheOutcome)
{
    switchOn();
    StreamServer web;
    web.serve("/short.mp3", readFile(media::path("short.mp3")));
    web.serve("/film.mp4", readFile(media::path("h264-aac.mp4")));
    web.serve("/song.mp3", readFile(media::path("song.mp3")));
    web.hang("/never.mp4");

    send(web.url("/never.mp4"));
    // Once the request has arrived, the film is known to be loading, and position and state are
    // asked for in just that phase.
    ASSERT_TRUE(waitUntil([&] { return web.count("/never.mp4") > 0; }));
    EXPECT_EQ(control("GetPositionInfo", {}, "RelTime"), "0:00:00");
    EXPECT_TRUE(waitForTransportState("TRANSITIONING"));

    QByteArray commands;
    // Six actions in 20 rounds make 120 for each controller. Both run at once and their order is
    // left to chance, so no single answer is checked, just that both programs end well.
    for (int round = 0; round < 20; ++round)
        commands += "SetAVTransportURI CurrentURI=" + web.url("/film.mp4").toUtf8() +
                    "\nPlay\nGetPositionInfo\nSeek Unit=REL_TIME Target=0:00:03\nPause\nStop\n";
    writeFile("/tmp/commands", commands);
    Program one({"perl", "/opt/velmo/tests/control-point", "/tmp/commands"});
    Program other({"perl", "/opt/velmo/tests/control-point", "/tmp/commands"});
    EXPECT_EQ(one.waitForExit(), 0);
    EXPECT_EQ(other.waitForExit(), 0);

    // The metadata is malformed on purpose, with a bare ampersand and unclosed elements. The film
    // has to play regardless.
    send(web.url("/film.mp4"), "<DIDL-Lite><item><dc:title>Tom & Jerry</item>");
    EXPECT_TRUE(waitForTransportState("PLAYING"));
    EXPECT_TRUE(media::waitForTime(0, 11999));

    send(web.url("/song.mp3"));
    EXPECT_TRUE(waitForTransportState("PLAYING"));
    EXPECT_TRUE(media::waitForTone(media::firstTrackTone));

    for (const QString &url : {web.url("/short.mp3"), "file://" + media::path("h264-aac.mp4")}) {
        send(url);
        EXPECT_TRUE(waitForTransportState("STOPPED"));
        EXPECT_TRUE(viewer->sees(home));
    }
    // Both actions succeed even for a missing film. The controller learns of the failure
    // afterwards, from the state and the transport status.
    send(web.url("/missing.mp4"));
    EXPECT_TRUE(viewer->sees("PlaybackError"));
    EXPECT_TRUE(waitForTransportState("STOPPED"));
    EXPECT_TRUE(waitUntil(
        [&] { return control("GetTransportInfo", {}, "CurrentTransportStatus") == "ERROR_OCCURRED"; }));
}

TEST_F(HomeNetwork, APhonesPhotoReplacesTheLast)
{
    switchOn();
    WebServer web;
    web.answer("/red.jpg", {200, photo(Qt::red)});
    // The address has no file extension, so the metadata sent with it below has to tell that it is
    // a photo.
    web.answer("/blue", {200, photo(Qt::blue)});
    ASSERT_TRUE(viewer->walks({{"[Settings] Select", "settings/SettingsPage"}}));

    send(web.url("/red.jpg"));
    EXPECT_TRUE(tv::waitForPixel(640, 200, Qt::red, 8));
    EXPECT_TRUE(waitForTransportState("PLAYING"));
    // No Play follows: while one photo is showing, a new address alone replaces it.
    control("SetAVTransportURI",
            {{"CurrentURI", web.url("/blue")},
             {"CurrentURIMetaData",
              didl(R"(<item id="1"><res protocolInfo="http-get:*:image/jpeg:*"/></item>)")}});
    EXPECT_TRUE(tv::waitForPixel(640, 200, Qt::blue, 8));

    ASSERT_TRUE(viewer->walks({{"Right Select Back", home}}));
    EXPECT_TRUE(waitForTransportState("STOPPED"));
}

TEST_F(HomeNetwork, PhotosDontPileUpOverTheSetUp)
{
    const QString setup = "setup/SetupPage";
    viewer.emplace();
    ASSERT_TRUE(viewer->sees(setup));
    WebServer web;
    for (const auto &[path, colour] : {std::pair("/red.jpg", Qt::red), std::pair("/blue.jpg", Qt::blue)}) {
        web.answer(path, {200, photo(colour)});
        send(web.url(path));
        EXPECT_TRUE(tv::waitForPixel(640, 200, colour, 8));
    }
    // A single Back must suffice after two photos. Were they stacked, the red one would appear
    // instead.
    ASSERT_TRUE(viewer->walks({{"Back", setup}}));
}

TEST_F(HomeNetwork, FailuresDontPileUpThereEither)
{
    // Set before the viewer starts, since a process gets its environment at its start. Pages can't
    // be loaded through this proxy.
    qputenv("https_proxy", "http://127.0.0.1:4");
    viewer.emplace();
    ASSERT_TRUE(viewer->sees("setup/SetupPage"));
    for (int attempts = 1; attempts <= 2; ++attempts) {
        // DIAL answers 201 when an application is started and 200 when it was running already. A
        // second 201 thus shows that the failed first attempt left nothing running.
        EXPECT_EQ(askBox(12789, "POST /apps/YouTube", "pairingCode=1234").status, 201);
        // The output accumulates, so the count has to be 1 after the first attempt and 2 after the
        // second.
        ASSERT_TRUE(waitUntil([&] { return viewer->client().output().count("showing Dialog") == attempts; }));
    }
    ASSERT_TRUE(viewer->walks({{"Select", "setup/SetupPage"}}));
}

TEST_F(HomeNetwork, DialFollowsTheBrowser)
{
    // The page never loads, and never fails.
    QTcpServer proxy;
    // The system chooses a free port, which is therefore read back below. It also completes
    // connections to a listening socket, though nobody here answers them.
    ASSERT_TRUE(proxy.listen(QHostAddress::LocalHost));
    qputenv("https_proxy", "http://127.0.0.1:" + QByteArray::number(proxy.serverPort()));
    switchOn();
    const auto isRunning = [] { return askBox(12789, "GET /apps/YouTube").body.contains("<state>running<"); };

    // The first round is ended by the phone, the second by the viewer. The check at the top of the
    // second also shows that the first left nothing running.
    for (const bool byViewer : {false, true}) {
        EXPECT_FALSE(isRunning());
        EXPECT_EQ(askBox(12789, "POST /apps/YouTube", "pairingCode=1234").status, 201);
        ASSERT_TRUE(viewer->sees("OperaBrowserPage"));
        EXPECT_TRUE(isRunning());
        EXPECT_EQ(askBox(12789, "POST /apps/YouTube", "pairingCode=5678").status, 200);
        if (byViewer)
            tv::press("Home");
        else
            EXPECT_EQ(askBox(12789, "DELETE /apps/YouTube/run").status, 200);
        ASSERT_TRUE(waitUntil([&] { return !isRunning(); }));
        ASSERT_TRUE(viewer->sees(home));
    }
    // The code that pairs a phone must not turn up in the client's output.
    EXPECT_FALSE(viewer->client().output().contains("pairingCode=1234"));
}

} // namespace
} // namespace velmo::test
