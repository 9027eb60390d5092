// Web apps on the running television, from the apps page to the way back home.

#include "viewer.h"

#include <media.h>
#include <phone/phone.h>
#include <support/webserver.h>
#include <testapps.h>

#include <csignal>

namespace velmo::test {
namespace {

const QString browserPage = "OperaBrowserPage";
const QString appsPage = "apps/AppsPage";
const QString home = "home/HomePage";
const QColor accent("#7CD0FF");

// The viewer is created by each test, once its app is packed and the setup skipped. It is declared
// last and so goes first, while the web server and the maker still run.
class WebApps : public testing::Test {
protected:
    void SetUp() override
    {
        Viewer::skipSetup();
        ASSERT_TRUE(maker.waitForOutput("ready"));
    }

    /// The app "site" shows what the web server answers at that moment.
    void serve(const QByteArray &html) { web.answer("/", {200, html, {"Content-Type: text/html"}}); }

    // The package holds nothing but the server's address. A later serve() therefore changes what
    // the app shows without packing it again.
    void startSite(const QByteArray &html)
    {
        serve(html);
        packApp("site", "1.0", {{"main.url", web.url().toUtf8()}});
        viewer.emplace(QStringList{"app://site"});
        ASSERT_TRUE(viewer->sees(browserPage));
    }

    // Starts from Home, so it works from any page that Home can leave.
    testing::AssertionResult opens(const QString &app)
    {
        return viewer->walks(
            {{"Home", home}, {"[Apps] Select", appsPage}, {"[" + app + "] Select", browserPage}});
    }

    static testing::AssertionResult turns(const QColor &colour) { return tv::waitForPixel(640, 360, colour); }
    // Gives 0 when no browser runs, since pidof then prints nothing. Two process numbers would
    // give 0 as well, because the text is not a single number.
    static int browser() { return run({"pidof", "velmo-browser"}).output.toInt(); }

    // Waits for the browser and its engine's processes to end. The condition keeps the latest list
    // in `left`, so a failure names those that stayed.
    static testing::AssertionResult nothingOfTheBrowserIsLeft()
    {
        QString left;
        if (waitUntil([&] { return (left = run({"pgrep", "-l", "velmo-br|WPE"}).output).isEmpty(); }))
            return testing::AssertionSuccess();
        return testing::AssertionFailure() << qPrintable(left);
    }

    Program maker{{"maker"}};
    WebServer web;
    std::optional<Viewer> viewer;
};

TEST_F(WebApps, TheSampleShowsItsPicturesPlaysItsFilmAndLeaves)
{
    viewer.emplace(QStringList{"app://faraway"});
    ASSERT_TRUE(tv::waitForPixel(200, 143, accent));
    ASSERT_TRUE(viewer->walks({{"Back", home}}));
    // The app was started by its address the first time. Now it is opened by its tile, and the
    // same picture must come again.
    ASSERT_TRUE(opens("Faraway"));
    ASSERT_TRUE(tv::waitForPixel(200, 143, accent));

    tv::press("Down Right Right Select");
    EXPECT_TRUE(tv::waitForPixel(1270, 715, QColor("#93422E")));

    // The film begins at night, under the same dark hills that end it; the poster has others.
    tv::press("Back Back Up PlayPause");
    EXPECT_TRUE(tv::waitForPixel(800, 524, QColor("#1F1E4A"), 8));
    EXPECT_TRUE(waitUntil([] { return !media::listen().isSilent(); }));
    EXPECT_EQ(tv::pixel(430, 524), QColor("#0E1320"));

    ASSERT_TRUE(viewer->walks({{"Home", home}}));
    EXPECT_TRUE(nothingOfTheBrowserIsLeft());
    // Tone 0 means silence: the film's sound must end with the browser.
    EXPECT_TRUE(media::waitForTone(0));
    EXPECT_TRUE(tv::waitForState("window.position.2", 1280));
    EXPECT_TRUE(tv::waitForState("window.visible", true));
}

TEST_F(WebApps, EachKeepsItsOwnLogInUntilItIsRemoved)
{
    // The page is red on its first visit and lime once it finds the user it stored, so the colour
    // tells whether the log-in was kept.
    const auto pack = [](const QString &id, const QString &version) {
        packApp(id, version,
                {{"main.url", "file:///.velmo/apps/" + id.toUtf8() + "/index.html"},
                 {"index.html", "<body><script>document.bgColor = localStorage.user ? 'lime' : 'red';"
                                "localStorage.user = 'me'</script>"}});
    };
    pack("one", "1.0");
    pack("two", "1.0");
    // "two" is red although "one" has stored a user by then, so they share nothing. The second
    // start of "one" must be green.
    const std::pair<QString, QColor> starts[] = {{"one", Qt::red}, {"two", Qt::red}, {"one", Qt::green}};
    for (const auto &[id, colour] : starts) {
        viewer.reset();
        viewer.emplace(QStringList{"app://" + id});
        ASSERT_TRUE(viewer->sees(browserPage));
        ASSERT_TRUE(turns(colour));
        ASSERT_TRUE(viewer->walks({{"Home", home}}));
        ASSERT_TRUE(nothingOfTheBrowserIsLeft());
        // Packing 1.1 after the first round makes the last start of "one" an upgrade, which must
        // keep its storage.
        pack("one", "1.1");
    }

    ASSERT_TRUE(viewer->walks({{"[Apps] Select", appsPage},
                               {"[one] Info", "apps/AppDetailsPage"},
                               {"[Remove] Select", "Dialog"},
                               {"[Remove] Select", appsPage}}));
    // Only the storage of the removed app goes, and that of "two" stays.
    EXPECT_TRUE(waitUntil([] { return namesIn("/.velmo/apps_data") == "two"; }));
}

TEST_F(WebApps, TheStoragePageClearsWhatWebsitesHaveStored)
{
    writeFile("/data/.persistent/apps/opera/cookies.sqlite", QByteArray(100'000, 'x'));
    viewer.emplace();
    ASSERT_TRUE(viewer->walks({{"Home", home},
                               {"[Apps] Select", appsPage},
                               {"[Storage] Select", "apps/StoragePage"},
                               {"[Web data] Select", "Dialog"},
                               {"[Clear] Select", "apps/StoragePage"}}));
    // The whole folder must be empty, not just rid of the one file written above.
    EXPECT_TRUE(waitUntil([] { return namesIn("/data/.persistent/apps").isEmpty(); }));
}

TEST_F(WebApps, AKilledBrowserTakesItsEngineAlongAndCanBeOpenedAgain)
{
    // A key makes the page send a request and then loop for ever. The request tells the test that
    // the key has arrived.
    startSite("<body bgcolor=red onkeydown='fetch(\"/stuck\"); for (;;);'>");
    ASSERT_TRUE(turns(Qt::red));
    tv::press("Select");
    ASSERT_TRUE(waitUntil([&] { return web.count("/stuck") > 0; }));

    // The check must come before the kill: with process number 0, kill() would strike the test's
    // own process group.
    ASSERT_GT(browser(), 0);
    ::kill(browser(), SIGKILL);
    ASSERT_TRUE(viewer->sees("Dialog"));
    // The engine is still caught in the page's loop here, so it cannot be left to end by its own
    // good will.
    EXPECT_TRUE(nothingOfTheBrowserIsLeft());

    serve("<body bgcolor=lime>");
    ASSERT_TRUE(opens("site"));
    ASSERT_TRUE(turns(Qt::green));

    // The browser is open when the client restarts. The page must be back afterwards with one
    // browser, not a second beside the first.
    viewer->restartClient();
    ASSERT_TRUE(viewer->sees(browserPage));
    ASSERT_TRUE(turns(Qt::green));
    EXPECT_EQ(run({"pgrep", "-c", "velmo-browser"}).output.toInt(), 1);
}

TEST_F(WebApps, TheInterfaceGoesOnWhileABrowserWontQuit)
{
    startSite("<body bgcolor=red>");
    ASSERT_TRUE(turns(Qt::red));
    // The number is kept to recognise this very process later. Once stopped, it cannot act on any
    // request to quit.
    const int frozen = browser();
    ASSERT_GT(frozen, 0);
    ::kill(frozen, SIGSTOP);

    ASSERT_TRUE(viewer->walks({{"Home", home}, {"[Settings] Select", "settings/SettingsPage"}}));
    // The frozen browser is still there, so the settings page was reached without waiting for its
    // end.
    EXPECT_EQ(browser(), frozen);

    serve("<body bgcolor=lime>");
    ASSERT_TRUE(opens("site"));
    // Green can only come from a new browser, since the frozen one still has the red page.
    EXPECT_TRUE(turns(Qt::green));
}

TEST_F(WebApps, HomeLeadsHomeWhateverAPageDoes)
{
    startSite("");
    for (const QByteArray harm :
         {"for (;;);", "for (;;) alert('Stay!')", "(function f() { try { f() } finally { f() } })()",
          "document.body.textContent = 'word '.repeat(2e7)"}) {
        SCOPED_TRACE(harm.data());
        // The server never forgets a request, so each round waits for one more than there were
        // before. An unanswered path like this one gets a 404 but is counted all the same.
        const int before = web.count("/harm");
        serve("<body><script>onbeforeunload = () => 'Stay!'; fetch('/harm'); " + harm + "</script>");
        ASSERT_TRUE(opens("site"));
        ASSERT_TRUE(waitUntil([&] { return web.count("/harm") > before; }));
        // Browsers heed onbeforeunload only after the user has touched the page, so Down and
        // Select come before Home.
        ASSERT_TRUE(viewer->walks({{"Down Select Home", home}}));
        EXPECT_TRUE(nothingOfTheBrowserIsLeft());
    }
}

TEST_F(WebApps, BackLeavesAPageOnceItHasSaidSo)
{
    startSite("<body bgcolor=red>");
    ASSERT_TRUE(turns(Qt::red));
    tv::press("Back");
    // The first Back must not leave the page but only bring up this strip. The second one, pressed
    // after a pause, leaves.
    EXPECT_TRUE(tv::waitForPixel(640, 52, QColor("#171D30")));
    runFor(400ms);
    EXPECT_TRUE(viewer->walks({{"Back", home}}));
    EXPECT_TRUE(nothingOfTheBrowserIsLeft());
}

TEST_F(WebApps, AHeldBackEndsAnAppThatKeepsTheKey)
{
    startSite("");
    // The first page asks a question and keeps the key if the answer is no; the second never
    // finishes with the key.
    for (const QByteArray answer : {"confirm('Leave?') || event.preventDefault()", "for (;;);"}) {
        SCOPED_TRACE(answer.data());
        serve("<body bgcolor=red onkeydown=\"" + answer + "\">");
        ASSERT_TRUE(opens("site"));
        ASSERT_TRUE(turns(Qt::red));
        ASSERT_EQ(run({"tvctl", "hold", "Back", "3000"}).status, 0);
        // The app was opened from the apps page, so that is where the held key must lead.
        EXPECT_TRUE(viewer->sees(appsPage));
        EXPECT_TRUE(nothingOfTheBrowserIsLeft());
    }
}

TEST_F(WebApps, AWaitCanBeLeftAndAFailureIsTold)
{
    startSite("");
    // The request is taken but never answered, so the browser's page stands there waiting and Back
    // has to end it.
    web.hang("/");
    ASSERT_TRUE(opens("site"));
    ASSERT_TRUE(viewer->walks({{"Back", appsPage}}));
    EXPECT_TRUE(nothingOfTheBrowserIsLeft());

    web.redirect("/", "http://127.0.0.1:4/");
    // The app's tile still has the focus, so one Select starts it again. The redirect now leads to
    // a refused connection, which a dialog must report.
    ASSERT_TRUE(viewer->walks({{"Select", "Dialog"}, {"Select", appsPage}}));
    EXPECT_TRUE(nothingOfTheBrowserIsLeft());
}

TEST_F(WebApps, ARequestOpensAPageWhoseAddressCanBeAskedForAndAnotherClosesIt)
{
    // The server goes by the path alone, so the address with "?code=1" that the app asks for gets
    // this page too.
    serve("<body bgcolor=red>");
    // It closes the browser once that shows its address, and turns green when none is left.
    packApp("asker", "1.0",
            {{"main.qml", R"(import QtQuick 2.15
        Rectangle {
            id: app
            readonly property string address: ")" +
                              web.url("/?code=1").toUtf8() + R"("
            function shown(item = app) {
                const velmo = Array.from(item.resources).find(object => object.objectName === "velmo")
                return velmo ? velmo.runningBrowserUrl() : shown(item.parent)
            }
            Keys.onReturnPressed: { VelmoRuntime.Application.launchBrowser(address); watch.start() }
            color: "blue"
            Timer {
                id: watch
                onTriggered: {
                    if (app.shown() === app.address)
                        VelmoRuntime.Application.closeBrowser()
                    else if (app.shown() === "")
                        app.color = "lime"
                    start()
                }
            }
        })"}});
    viewer.emplace(QStringList{"app://asker"});
    // The app stays blue until the key. Its timer then compares the browser's address at each
    // tick, closes the browser once it matches, and turns the app lime when the address is empty.
    ASSERT_TRUE(turns(Qt::blue));
    tv::press("Select");
    EXPECT_TRUE(turns(Qt::green));
    EXPECT_TRUE(viewer->client().output().contains("launch opera"));
    EXPECT_TRUE(viewer->client().output().contains("close browser"));
    EXPECT_TRUE(nothingOfTheBrowserIsLeft());
}

TEST_F(WebApps, PlayPauseIsThePagesUnlessThereIsMusic)
{
    startSite(
        "<body bgcolor=red onkeydown=\"if (event.key === 'MediaPlayPause') document.bgColor = 'lime'\">");
    ASSERT_TRUE(turns(Qt::red));
    // Without music the key goes to the page, which turns itself lime.
    tv::press("PlayPause");
    EXPECT_TRUE(turns(Qt::green));

    const QString song = media::make({"/tmp/long.mp3", "300", "none", "1"});
    Phone().call("playFile", "[\"" + song + "\"]");
    ASSERT_TRUE(media::waitForTone(media::firstTrackTone));
    ASSERT_TRUE(opens("site"));
    ASSERT_TRUE(turns(Qt::red));
    // The first press must silence the song and the second bring it back, both while the page is
    // open.
    for (int tone : {0, media::firstTrackTone}) {
        tv::press("PlayPause");
        EXPECT_TRUE(media::waitForTone(tone));
    }
    // The page would have turned lime had it received either press, so red shows that the music
    // took both.
    EXPECT_EQ(tv::pixel(640, 360), QColor(Qt::red));
}

TEST_F(WebApps, AFilmFromAPhoneEndsTheBrowser)
{
    startSite("<body bgcolor=red>");
    ASSERT_TRUE(turns(Qt::red));
    // Unlike the song in the test before, a film needs the screen, so the browser must go without
    // any key being pressed.
    Phone().call("playFile", "[\"" + media::path("h264-aac.mp4") + "\"]");
    EXPECT_TRUE(media::waitForTime(0, 11999));
    EXPECT_TRUE(nothingOfTheBrowserIsLeft());
}

} // namespace
} // namespace velmo::test
