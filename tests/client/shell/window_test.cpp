// The display, the main window and the view.

#include "display/nexusserver.h"
#include "fakedisplayserver.h"
#include "mainwindow.h"
#include "scene.h"
#include "video/mediaplayermanager.h"
#include "view/declarativeview.h"

#include <support/logcapture.h>
#include <support/webserver.h>

#include <QBuffer>
#include <QImageWriter>
#include <QKeyEvent>
#include <QSignalSpy>

#include <csignal>
#include <future>

namespace velmo::test {
namespace {

const QString videoWindow = "set_video_window_position_and_size";

/// Runs the event loop, for the fake server's sake, until another thread has done the work.
template <typename Work>
auto elsewhere(Work work)
{
    // The work runs on a thread of its own while waitUntil keeps this thread's events going. If
    // the wait runs out, the test is marked as failed, but get() still blocks until the work
    // returns, so the thread never outlives the variables it refers to.
    auto result = std::async(std::launch::async, work);
    EXPECT_TRUE(waitUntil([&] { return result.wait_for(0s) == std::future_status::ready; }));
    return result.get();
}

// Blocks until an answer comes or the request gives up, and runs no event loop meanwhile. Where
// the fake server is to answer, this must be called on another thread. The action "test" is the
// key under which the tests set server.answers.
bool askServer()
{
    json::Value request;
    json::Value reply;
    request.set("action", "test");
    return NexusServer::requestFromServer(request, reply);
}

// Polls with a wait of 0 ms instead of blocking, because the fake server needs this thread's event
// loop to answer. The processEvents at the end delivers what the finished requests may have queued
// for this thread. A timeout leaves only this function; the calling test goes on.
void settle(DisplayControl &display)
{
    ASSERT_TRUE(waitUntil([&] { return display.waitUntilIdle(0ms); }));
    QCoreApplication::processEvents();
}

// sendEvent delivers at once, so the key has been handled when this returns and the next line of a
// test can look at the outcome.
void press(int key)
{
    QKeyEvent event(QEvent::KeyPress, key, Qt::NoModifier);
    QCoreApplication::sendEvent(client().declarativeView(), &event);
}

TEST(NexusServer, SucceedsOnlyOnABooleanTrue)
{
    // The object has 16 bytes, and rightJustified puts the blanks in front: 8175 of them make
    // 8191. The closing brace is thus the last byte, and an answer that loses its end no longer
    // parses. 8191 bytes have to get through whole, 8192 do not. What follows a NUL is ignored.
    const QByteArray yes = R"({"success":true})";
    const struct {
        QByteArray answer;
        bool result;
        // Tells an answer that is logged as unreadable from one that merely says no. "[true]" is
        // valid JSON but not an object, and counts as unreadable.
        bool unparsable;
    } cases[] = {
        {yes, true, false},
        {R"({"success":"false"})", false, false},
        {R"({"success":1})", false, false},
        {"[true]", false, true},
        {"fine", false, true},
        {yes + '\0' + "rubbish", true, false},
        {yes.rightJustified(8191), true, false},
        {yes.rightJustified(8192), false, true},
    };
    FakeDisplayServer server;
    for (const auto &c : cases) {
        // A fresh capture for each case, or the error of an earlier answer would be found again.
        const LogCapture log;
        server.answers["test"] = c.answer;
        EXPECT_EQ(elsewhere(askServer), c.result) << c.answer.trimmed().data();
        EXPECT_EQ(log.contains("error parsing response of server"), c.unparsable)
            << c.answer.trimmed().data();
    }
}

TEST(NexusServer, GivesUpOnAServerThatIsMissingOrSilent)
{
    const LogCapture log;
    // No server exists yet, so the request is refused.
    EXPECT_FALSE(askServer());
    EXPECT_TRUE(log.contains("recvfrom no data received Connection refused"));

    // This server exists, but askServer blocks the very thread whose event loop would serve it.
    // The request lies unread until the wait for an answer runs out.
    const FakeDisplayServer neverServed;
    EXPECT_FALSE(askServer());
    EXPECT_TRUE(log.contains("recvfrom no data received Connection timed out"));
}

TEST(NexusServer, WaitsOnThroughASignal)
{
    // Without a handler SIGHUP would end the process. An empty one merely interrupts the call in
    // which the asker waits.
    std::signal(SIGHUP, [](int) {});
    FakeDisplayServer server;
    server.hangs = true;
    bool result = false;
    std::thread asker([&] { result = askServer(); });
    // Once the request has arrived, the asker is past sending it, and the signals meet it on its
    // way to the answer.
    EXPECT_TRUE(waitUntil([&] { return !server.requests("test").isEmpty(); }));
    for (int i = 0; i < 5; ++i) {
        pthread_kill(asker.native_handle(), SIGHUP);
        // Pending signals of one number merge into one, so each gets time to be handled before the
        // next.
        runFor(10ms);
    }
    // Has to come before join, which runs no event loop. After join, the plain bool can be read
    // here without a lock.
    server.resume();
    asker.join();
    EXPECT_TRUE(result);
}

TEST(Display, TurnsAnswersIntoNumbers)
{
    FakeDisplayServer server;
    DisplayControl display;
    server.showMode(2, "ou");
    // "4k" is an unknown name and 7 is not a string, so both are dropped. "1080p" becomes 1 and
    // "720p" becomes 0, in the server's order: {1, 0}.
    server.answers["get_resolutions"] = R"({"success": true, "resolutions": ["1080p", "4k", 7, "720p"]})";
    server.answers["get_3d_modes"] = R"({"success": true, "modes": ["full", "2d", "lr"]})";
    display.readState();
    settle(display);
    EXPECT_EQ(display.state(), (DisplayState{2, 2, {1, 0}, {3, 1, 0}}));

    // A number given as text, a refusal that still carries a mode, a string in place of a list and
    // a refusal without a list: the whole state must fall back to its defaults and keep nothing of
    // the first reading.
    server.answers["get_current_resolution"] = R"({"success": true, "resolution": "1"})";
    server.answers["get_current_3d_mode"] = R"({"success": false, "mode": "lr"})";
    server.answers["get_resolutions"] = R"({"success": true, "resolutions": "720p"})";
    server.answers["get_3d_modes"] = R"({"success": false})";
    display.readState();
    settle(display);
    EXPECT_EQ(display.state(), DisplayState());
}

TEST(Display, SendsValidRequestsAndTellsOfRefusals)
{
    FakeDisplayServer server;
    MainWindow &window = *client().mainWindow();
    settle(window.display());
    server.answers["set_3d"] = R"({"success": false})";
    const QSignalSpy failed(&window, &MainWindow::displayRequestFailed);

    EXPECT_FALSE(window.setResolution(3));
    EXPECT_FALSE(window.set3dMode(-1));
    EXPECT_FALSE(window.set3dMode(3));
    EXPECT_TRUE(window.setResolution(1));
    // QRect counts its bottom right corner as inside, so these corners give a width of 739 - 100 +
    // 1 = 640 and a height of 409 - 50 + 1 = 360.
    EXPECT_TRUE(window.setVideoWindowPositionAndSize(true, {QPoint(100, 50), QPoint(739, 409)}));
    // Without this pause the request to hide could take the place of the one to show, as a newer
    // window replaces one that still waits.
    settle(window.display());
    EXPECT_TRUE(window.setVideoWindowPositionAndSize(false, {1, 2, 3, 4}));
    settle(window.display());

    // The clip rectangle has to equal the video rectangle, both measured in a frame of 1920x1080.
    const auto shown = [](int x, int y, int width, int height) {
        return QVariantMap{{"visible", true}, {"fb_width", 1920},    {"fb_height", 1080},     {"rect_x", x},
                           {"rect_y", y},     {"rect_width", width}, {"rect_height", height}, {"clip_x", x},
                           {"clip_y", y},     {"clip_width", width}, {"clip_height", height}};
    };
    using Requests = QList<QVariantMap>;
    EXPECT_EQ(server.requests("set_resolution"), (Requests{{{"resolution", "1080p"}}}));
    EXPECT_EQ(server.requests("set_3d"), (Requests{{{"mode", "full"}}}));
    // The full-screen entry comes without a call for it in this test. Hiding sends no rectangle,
    // so the {1, 2, 3, 4} from above appears nowhere.
    EXPECT_EQ(server.requests(videoWindow),
              (Requests{shown(0, 0, 1920, 1080), shown(100, 50, 640, 360), {{"visible", false}}}));
    ASSERT_EQ(failed.size(), 1);
    EXPECT_EQ(failed[0][0], "set_3d");
}

TEST(Display, NobodyWaitsForAServerThatHangsAndOnlyTheLastWindowReachesIt)
{
    FakeDisplayServer server;
    MainWindow &window = *showScene().mainWindow();
    settle(window.display());
    const LogCapture log;

    server.hangs = true;
    window.startScreenSaver();
    // The second of these requests is the screen saver's. It has arrived but gets no answer, so
    // whatever is asked of the display from here on has to wait behind it.
    ASSERT_TRUE(waitUntil([&] { return server.requests("set_powersave").size() == 2; }));
    for (int x = 1; x <= 100; ++x)
        window.setVideoWindowPositionAndSize(true, {x, 0, 640, 360});
    // The first key ends the screen saver and goes no further; the second reaches the scene, which
    // therefore counts 1.
    press(Qt::Key_Up);
    press(Qt::Key_Up);
    // Answered from the state that was read before the server hung, so it must not block.
    EXPECT_EQ(window.getSupportedResolutions(), (QVariantList{1, 0, 2}));
    EXPECT_EQ(evaluate("keys"), 1);

    server.resume();
    settle(window.display());
    // A request that had timed out would have logged this word.
    EXPECT_FALSE(log.contains("recvfrom"));
    // Two requests in all, however many rectangles were set: those in between are dropped, and the
    // last to arrive is the newest, with x = 100.
    ASSERT_EQ(server.requests(videoWindow).size(), 2);
    EXPECT_EQ(server.requests(videoWindow).last()["rect_x"], 100);
    EXPECT_EQ(server.requests("set_powersave").last()["enabled"], false);
}

TEST(Display, GivesALateServerWhatItHasMissed)
{
    DisplayControl display;
    display.setVideoWindow(true, {10, 20, 30, 40});
    display.setVideoWindowSettings(true, false);
    display.setPowersave(true);
    display.setResolution(1);
    settle(display);
    // The first attempt has failed by now for want of a server, and the display says so at once to
    // the next caller.
    EXPECT_FALSE(display.setResolution(2));
    settle(display);

    FakeDisplayServer server;
    // Sends the window, its settings and the power saving again. The resolution is left out: a
    // change that was reported as failed must not happen later by surprise.
    display.restore();
    settle(display);
    // value(0) gives an empty map if no request came, so the comparison fails where an index would
    // crash.
    EXPECT_EQ(server.requests(videoWindow).value(0)["rect_y"], 20);
    EXPECT_EQ(server.requests("set_video_window_settings").value(0),
              (QVariantMap{{"stretch", true}, {"deinterlace", false}}));
    EXPECT_EQ(server.requests("set_powersave").value(0)["enabled"], true);
    EXPECT_TRUE(server.requests("set_resolution").isEmpty());
    EXPECT_TRUE(display.setResolution(0));
    settle(display);
}

TEST(View, FollowsTheDisplayAndLeavesEmptyPlacesClear)
{
    // The order matters. "lr" halves the width, 1280 to 640, and "ou" halves the height, 480 to
    // 240. The unknown resolution 7 leaves the size as the case before it made it, 720x240.
    const struct {
        int resolution;
        const char *mode3d;
        QSize size;
    } cases[] = {
        {1, "2d", {1920, 1080}}, {0, "2d", {1280, 720}}, {0, "lr", {640, 720}},
        {2, "ou", {720, 240}},   {7, "2d", {720, 240}},
    };
    FakeDisplayServer server;
    DisplayControl &display = showScene().mainWindow()->display();
    DeclarativeView *view = client().declarativeView();
    for (const auto &c : cases) {
        SCOPED_TRACE(testing::Message() << c.resolution << c.mode3d);
        server.showMode(c.resolution, c.mode3d);
        display.restore();
        settle(display);

        const QImage picture = view->grabFramebuffer();
        ASSERT_EQ(picture.size(), c.size);
        const QPoint middle(c.size.width() / 2, c.size.height() / 2);
        // The scene paints just the quarter to the right of and below the middle. Two points of
        // distance keep the samples off the edge, where scaling may blend colours; left and above
        // must stay transparent.
        EXPECT_EQ(picture.pixel(middle + QPoint(2, 2)), qRgb(255, 0, 0));
        EXPECT_EQ(picture.pixel(picture.rect().bottomRight()), qRgb(255, 0, 0));
        EXPECT_EQ(qAlpha(picture.pixel(middle + QPoint(-2, 2))), 0);
        EXPECT_EQ(qAlpha(picture.pixel(middle + QPoint(2, -2))), 0);
        // The scene keeps its own coordinates, whatever the size of the frame buffer.
        EXPECT_EQ(evaluate("width + 'x' + height"), "1920x1080");
    }
}

TEST(View, NamesTheScopeThatHoldsTheFocus)
{
    // The item that takes the focus lies two levels below the scope and has no name, so the answer
    // "scope" can come only from the enclosing FocusScope.
    showScene(R"(FocusScope { objectName: "scope"; Item { Item { id: inner } } }
                 function enter() { inner.forceActiveFocus() })");
    EXPECT_EQ(client().declarativeView()->focusItem(), nullptr);
    EXPECT_EQ(evaluate("enter(), VelmoRuntime.View.focusItem().objectName"), "scope");
}

TEST(View, ShowsTheLargestPhotosAndRefusesWhatWouldFillTheMemory)
{
    // Encodes a white picture in memory. Grey takes one byte per point, which keeps even
    // 12000x12000 at 144 million bytes here.
    const auto drawn = [](int width, int height, const char *format, bool progressive = false) {
        QImage image(width, height, QImage::Format_Grayscale8);
        image.fill(Qt::white);
        QBuffer buffer;
        QImageWriter writer(&buffer, format);
        writer.setProgressiveScanWrite(progressive);
        writer.write(image);
        return buffer.data();
    };
    /// Says that it has 20,000 x 20,000 points.
    QByteArray boast = drawn(64, 48, "jpeg");
    // In a JPEG frame header the marker FF C0 is followed by two bytes of length and one of
    // precision, so height and width begin at offset 5, two bytes each. 0x4E20 is 20,000.
    boast.replace(boast.indexOf("\xFF\xC0") + 5, 4, "\x4E\x20\x4E\x20");
    // 36 million points are fewer than the 108 million of phone.jpg, which is shown, but at 8
    // bytes each they take 288 million bytes.
    QImage deep(6000, 6000, QImage::Format_RGBA64);
    deep.fill(Qt::white);
    QBuffer deepPng;
    deep.save(&deepPng, "png");
    const auto drawing = [](const QByteArray &content) {
        return "<svg xmlns='http://www.w3.org/2000/svg' xmlns:xlink='http://www.w3.org/1999/xlink' "
               "width='9' height='9'>" +
               content + "</svg>";
    };
    // Pictures are scaled to the smallest size that covers 640x360 in their own proportions. The
    // panorama is 12 to 1, so its height becomes 360 and its width 4320; small.png is enlarged in
    // the same way. The content decides about a refusal, not the ending of the name.
    const struct {
        const char *name;
        QByteArray bytes;
        QString outcome;
    } cases[] = {
        {"camera #1 100%20.jpg", drawn(7728, 5368, "jpeg"), "shown 640x445"},
        {"phone.jpg", drawn(12000, 9000, "jpeg"), "shown 640x480"},
        {"panorama.jpg", drawn(30000, 2500, "jpeg"), "shown 4320x360"},
        {"in several passes.jpg", drawn(8192, 6144, "jpeg", true), "refused"},
        {"bomb.jpg", boast, "refused"},
        {"small.png", drawn(64, 48, "png"), "shown 640x480"},
        {"bomb.png", drawn(12000, 12000, "png"), "refused"},
        {"deep bomb.png", deepPng.data(), "refused"},
        {"bomb in disguise.jpg", drawn(12000, 12000, "png"), "refused"},
        {"drawing.svg", drawing("<style>path { fill: red }</style>"), "shown 640x640"},
        {"bomb in a drawing.svg",
         drawing("<image xlink:href='data:image/png;base64," + drawn(12000, 12000, "png").toBase64() + "'/>"),
         "refused"},
        {"endless drawing.svg", drawing("<path d='M0 0h9e9' stroke='red' stroke-dasharray='1'/>"), "refused"},
        {"endless style.svg", drawing("<style>path { stroke-dasharray: 1 }</style>"), "refused"},
        {"empty.jpg", "", "refused"},
    };
    // outcome() stays empty while the picture loads, and the loop below waits for that to change.
    // The address is encoded once more because it becomes part of another one.
    showScene(R"(
        Image { id: photo; sourceSize: Qt.size(640, 360); fillMode: Image.PreserveAspectFit }
        function show(address) { photo.source = "image://picture/" + encodeURIComponent(address) }
        function outcome() {
            return photo.status === Image.Error ? "refused"
                : photo.status === Image.Ready ? "shown " + photo.implicitWidth + "x" + photo.implicitHeight : ""
        })");
    WebServer web;
    for (const auto &[name, bytes, outcome] : cases) {
        SCOPED_TRACE(name);
        const QUrl file = QUrl::fromLocalFile(QString("/tmp/") + name);
        writeFile(file.toLocalFile(), bytes);
        web.answer(file.path(), {200, bytes});
        // Each picture is tried as a local file and over HTTP. Full encoding keeps the # and % of
        // the first name inside the path.
        for (const QUrl &address : {file, QUrl(web.url(file.path(QUrl::FullyEncoded)))}) {
            evaluate("show('" + address.toEncoded() + "')");
            EXPECT_TRUE(waitUntil([] { return !evaluate("outcome()").toString().isEmpty(); }));
            EXPECT_EQ(evaluate("outcome()"), outcome);
        }
    }
}

TEST(MainWindow, KnowsTheHiddenSequence)
{
    const QMap<QChar, int> keys{{'U', Qt::Key_Up},        {'D', Qt::Key_Down},  {'L', Qt::Key_Left},
                                {'R', Qt::Key_Right},     {'P', Qt::Key_Play},  {'p', Qt::Key_Pause},
                                {'M', Qt::Key_MediaPlay}, {'.', Qt::Key_Return}};
    // Play, Pause and MediaPlay are interchangeable, and Return does not disturb the sequence. Ten
    // keys complete it and the count starts afresh, so fifteen give one signal and not two. A
    // doubled R at the start spoils the attempt.
    const std::pair<QString, int> cases[] = {
        {"RDLUPRDLUp", 1}, {"RD.LUM.RDLUP", 1}, {"RDLUPRDLUPRDLUP", 1}, {"RRDLUPRDLUP", 0}, {"RDULPRDLUP", 0},
    };
    const MainWindow *window = showScene().mainWindow();
    for (const auto &[letters, signalCount] : cases) {
        const QSignalSpy entered(window, &MainWindow::hiddenSequenceEntered);
        // The two extra keys break off a sequence left half entered, such as the last RDLUP of the
        // third case, before the next case begins.
        for (const QChar letter : letters + "UU")
            press(keys[letter]);
        EXPECT_EQ(entered.size(), signalCount) << qPrintable(letters);
    }
}

TEST(MainWindow, RunsTheScreenSaverWhileNobodyWatches)
{
    FakeDisplayServer server;
    MainWindow *window = showScene().mainWindow();
    MediaPlayerManager *player = client().mediaPlayerManager();
    auto *saverTimer = window->findChild<QTimer *>("screenSaver");
    QSignalSpy started(window, &MainWindow::screenSaverStart);
    const QSignalSpy stopped(window, &MainWindow::screenSaverStop);
    const QSignalSpy toForeground(window, &MainWindow::videoToForeground);
    // Power saving switched on means that the picture is off. The request travels in the
    // background, so it has to settle before the last one is read.
    const auto pictureOff = [&] {
        settle(window->display());
        return server.requests("set_powersave").last()["enabled"].toBool();
    };

    press(Qt::Key_Up);
    EXPECT_FALSE(saverTimer->isActive());
    window->setIdleTime(5);
    EXPECT_EQ(saverTimer->interval(), 300000);

    // The key that wakes the box does nothing else.
    saverTimer->start(1);
    ASSERT_TRUE(started.wait(patience.count()));
    EXPECT_TRUE(pictureOff());
    // start(1) has also changed the timer's interval to 1 ms. This restores the five minutes, or
    // the screen saver would be back at once after the key.
    window->setIdleTime(5);
    press(Qt::Key_Up);
    EXPECT_EQ(stopped.size(), 1);
    EXPECT_FALSE(pictureOff());
    EXPECT_EQ(evaluate("keys"), 1);

    // A video holds the screen saver off and comes to the front, unless it is paused.
    for (const auto state : {MediaState::StoppedState, MediaState::PausedState, MediaState::PlayingState}) {
        player->setExternalPlayerState(state);
        // A coarse timer may be off by five percent, 15 seconds in 300, which would drown the 300
        // ms measured here.
        saverTimer->setTimerType(Qt::PreciseTimer);
        saverTimer->start();
        runFor(300ms);
        const int before = saverTimer->remainingTime();
        // Restarts the timer if a video plays: about 299,700 ms are left before, and 300,000
        // after. Otherwise the remaining time can only shrink.
        window->mediaMonitor();
        EXPECT_EQ(saverTimer->remainingTime() > before, state == MediaState::PlayingState);
        window->inputIdleAndMediaActiveTimeout();
        // The spy counts over all rounds, so the playing state has to come last: 0, 0, 1.
        EXPECT_EQ(toForeground.size(), state == MediaState::PlayingState);
    }

    window->startScreenSaver();
    // Opening a medium ends the screen saver just as a key does.
    emit player->openedChanged(true);
    EXPECT_EQ(stopped.size(), 2);
    EXPECT_FALSE(pictureOff());

    // Zero turns the screen saver off, and a key must not start its timer again.
    window->setIdleTime(0);
    press(Qt::Key_Up);
    EXPECT_FALSE(saverTimer->isActive());
}

TEST(Navigation, RequestsFromOtherThreadsArriveOnTheGuiThread)
{
    MainWindow *window = client().mainWindow();
    QStringList events;
    // The lambdas are connected without a context object, so they run on whichever thread emits. A
    // signal from the wrong thread shows up as "foreign".
    const auto note = [&](const QString &event) { events << (client().isGuiThread() ? event : "foreign"); };
    QObject::connect(window, &MainWindow::goHome, [&] { note("home"); });
    QObject::connect(window, &MainWindow::screenSaverStop, [&] { note("awake"); });
    QObject::connect(&client(), &Application::launchBrowserRequest, note);
    QObject::connect(&client(), &Application::closeBrowserRequest, [&] { note("close"); });

    client().goHome(true);
    // goHome returns to a foreign thread only after the GUI thread has handled it, so two events
    // are there by then: the "home" from the line above and its own. This thread must keep its
    // event loop running meanwhile, or both would wait forever.
    EXPECT_EQ(elsewhere([&] {
                  Application::instance()->goHome(true);
                  const int handled = events.size();
                  Application::instance()->launchBrowser("http://tv.example/");
                  Application::instance()->closeBrowser();
                  return handled;
              }),
              2);
    // The browser requests do not wait to be handled, so their events may still be on the way.
    EXPECT_TRUE(waitUntil([&] { return events.size() == 5; }));
    EXPECT_EQ(events, (QStringList{"home", "home", "awake", "http://tv.example/", "close"}));
}

} // namespace
} // namespace velmo::test
