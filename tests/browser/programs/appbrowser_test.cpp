// velmo-browser, with the test in the place of `client`.

#include "browsertest.h"

#include <datagramsocket.h>

#include <csignal>

namespace velmo::test {
namespace {

// Commands go as JSON datagrams to the browser's socket and reports come back on the client's;
// what the page has done is read from the colour of the screen.
class AppBrowser : public BrowserTest {
protected:
    void start(const QString &url)
    {
        // Emplacing ends a browser that an earlier call has started.
        browser.emplace(QStringList{"./velmo-browser", "-u", url, "-p", "/tmp/browser.sock", "-c",
                                    "/tmp/client.sock", "-s", ",Suffix/1"});
    }

    // The arguments come without their braces, which are added here; with none, args is an empty
    // object.
    void send(const QByteArray &cmd, const QByteArray &args = {})
    {
        EXPECT_TRUE(client.send("/tmp/browser.sock", R"({"cmd":")" + cmd + R"(","args":{)" + args + "}}"));
    }

    QString report() { return client.receive(); }

    // Bound when the fixture is made, before a test starts the browser, so that the first report
    // finds its receiver.
    const DatagramSocket client{"/tmp/client.sock"};
};

TEST_F(AppBrowser, ReportsItsFirstLoadOnlyAndTakesKeysAddressesAndQuit)
{
    web.answer("/", {200,
                     "<body bgcolor=red onkeyup=\"if (event.key == 'A') document.bgColor = 'lime'\">",
                     {"Content-Type: text/html"}});
    start(web.url());
    EXPECT_EQ(report(), R"({"LoadComplete":true})");
    EXPECT_TRUE(web.requests().first().headers["user-agent"].endsWith(",Suffix/1"));
    EXPECT_TRUE(turns(Qt::red));

    // The page listens for the release, and it gets a capital A only if the modifier arrives with
    // the key.
    for (const char *cmd : {"KeyPressed", "KeyReleased"})
        send(cmd, R"("key":30,"modifier":2)");
    // Qt::green is full green, which CSS calls lime.
    EXPECT_TRUE(turns(Qt::green));

    send("SetUrl", R"("url":")" + page("<body bgcolor=blue>").toUtf8() + '"');
    EXPECT_TRUE(turns(Qt::blue));
    // The answer is the next report after the second page has loaded, so that load was not
    // reported.
    send("VideoStatus");
    EXPECT_EQ(report(), R"({"VideoIsPlaying":false})");

    send("quit");
    EXPECT_EQ(browser->waitForExit(), 0);
    EXPECT_FALSE(QFile::exists("/tmp/browser.sock"));
}

TEST_F(AppBrowser, APageForALargerScreenFillsThisOne)
{
    // The square covers the last 20 pixels each way of a page of 1920 by 1080.
    const QByteArray corner =
        "<body bgcolor=red style='margin: 0'><div style='position: absolute; left: 1900px; "
        "top: 1060px; width: 20px; height: 20px; background: lime'></div>";
    // At two thirds of its size the square starts at about 1267, 707 and reaches the last pixel of
    // a screen of 1280 by 720. Unscaled, it would lie outside.
    const auto fillsTheScreen = [] { return tv::waitForPixel(1279, 719, Qt::green); };
    start(page("<meta name=viewport content='width=1920'>" + corner));
    EXPECT_TRUE(fillsTheScreen());
    browser.reset();

    // The environment is handed over when a process starts, so this must come before start. The
    // page now asks for the device's width, and the variable makes that 1920.
    qputenv("OPERA_PAGE_WIDTH", "1920");
    start(page("<meta name=viewport content='width=device-width'>" + corner));
    EXPECT_TRUE(fillsTheScreen());
}

TEST_F(AppBrowser, ReportsAPageThatDoesNotLoad)
{
    // Nothing is expected to listen on this port, so the connection fails at once.
    start("http://127.0.0.1:4/");
    EXPECT_EQ(report(), R"({"LoadComplete":false})");
    // The browser has outlived the failed load and ends in good order on the signal.
    browser->signal(SIGINT);
    EXPECT_EQ(browser->waitForExit(), 0);
}

TEST_F(AppBrowser, APageGetsNoDialogsAndNoControlButMayLeave)
{
    // On loading, the page tries three ways to end the browser. It turns lime only if it lives
    // through them and both dialogs are answered as cancelled, without waiting for anyone. The one
    // message that may end the browser is kept for a key.
    start(page(R"(<object id=controller type="application/opera-controller"></object><script>
        onload = () => {
            opera.postPlatformMessage("exit")
            controller.exit()
            document.body.append(Object.assign(document.createElement("iframe"), {src: "operacontrol://exit"}))
            document.bgColor = !confirm("?") && prompt("?") === null ? "lime" : "red"
        }
        onkeydown = () => opera.postPlatformMessage("exit_to_application_menu")
        </script>)"));
    EXPECT_TRUE(turns(Qt::green));
    EXPECT_TRUE(browser->waitForOutput("No control pipe"));
    // Leaving for the menu is granted to the page, and the browser ends with status 0.
    send("KeyPressed", R"("key":1,"modifier":0)");
    EXPECT_EQ(browser->waitForExit(), 0);
    EXPECT_TRUE(browser->output().contains("exiting on site request"));
}

TEST_F(AppBrowser, BackLeadsOutOfWhatThePageDoesNotCloseItself)
{
    // Both halves of a press are sent, as some of the pages act on the key going down and one on
    // its release.
    const auto press = [&](const QByteArray &key) {
        for (const char *cmd : {"KeyPressed", "KeyReleased"})
            send(cmd, R"("modifier":0,"key":)" + key);
    };
    // The link has the focus from the start, so that key 28 follows it.
    web.answer("/", {200, "<body bgcolor=red><a href=/film autofocus>Film</a>", {"Content-Type: text/html"}});
    // Each page is green only some time after the key, when it is still there.
    for (const char *ownMenu : {
             "onkeydown = () => { setTimeout(() => { document.body.textContent = 'Closed' }, 20);"
             "  setTimeout(() => { document.bgColor = 'lime' }, 300) }",
             "onkeyup = event => { if (event.key === 'Escape') { document.body.textContent = 'Closed';"
             "  setTimeout(() => { document.bgColor = 'lime' }, 300) } }",
             "const canvas = document.querySelector('canvas'); canvas.width = innerWidth; canvas.height = "
             "innerHeight;"
             "const pen = canvas.getContext('2d'); pen.fillStyle = 'lime';"
             "onkeydown = () => { pen.fillRect(0, 0, 9, 9);"
             "  setTimeout(() => pen.fillRect(0, 0, innerWidth, innerHeight), 300) }",
             "const root = document.body.attachShadow({mode: 'open'});"
             "const menu = root.appendChild(document.createElement('p')); menu.append('Menu');"
             "onkeydown = () => { menu.hidden = true; setTimeout(() => { document.bgColor = 'lime' }, 300) }",
         }) {
        SCOPED_TRACE(ownMenu);
        // The same address gets another page in each round. The canvas is there for the one that
        // draws its menu; the others leave it alone.
        web.answer("/film",
                   {200,
                    QByteArray("<body style='margin: 0' bgcolor=blue><canvas width=1></canvas><script>") +
                        ownMenu + "</script>",
                    {"Content-Type: text/html"}});
        start(web.url());
        ASSERT_TRUE(turns(Qt::red));
        press("28");
        ASSERT_TRUE(turns(Qt::blue));
        // The page answers this key itself, and green comes 300 ms later. Had the browser gone
        // back as well, the page would be gone before that.
        press("1");
        EXPECT_TRUE(turns(Qt::green));
        // The menu is closed now and the page shows nothing new, so the same key leads back to the
        // red page.
        press("1");
        EXPECT_TRUE(turns(Qt::red));
        press("1");
        // Reports of loading may come first and are passed over. There is no page left to go back
        // to, so the browser announces that the next press leaves and goes on running until then.
        EXPECT_TRUE(waitUntil([&] { return report() == R"({"BackLeaves":true})"; }));
        runFor(400ms);
        press("1");
        EXPECT_EQ(browser->waitForExit(), 0);
    }
}

TEST_F(BrowserTest, AFailedStartSaysWhyInItsStatus)
{
    // Both programs must give the same status and complaint for each row. Asking for help counts
    // as a failed start too, with status 1.
    const struct {
        QStringList options;
        QStringList environment;
        int status;
        QString complaint;
    } cases[] = {
        {{"--help"}, {}, 1, "Force size on Opera."},
        {{"-p", "/nowhere/control"}, {}, 1, "Error initializing IPC; aborting."},
        {{}, {"OPERA_GOGI_FORMAT=RGB24"}, 1, "Could not find any gogi format named 'RGB24'"},
        {{}, {"OPERA_FONTS=/nowhere"}, 255, "Could not open the font directory"},
        {{"--dfb:pixelformat=RGB24"}, {"OPERA_FB_FORMAT=other"}, 255, "Error, got RGB24 from DirectFB"},
    };
    for (const QString program : {"./velmo-browser", "./browser-standalone"}) {
        for (const auto &[options, environment, status, complaint] : cases) {
            const Outcome outcome = run(QStringList{program} + options, environment);
            EXPECT_EQ(outcome.status, status) << qPrintable(program + ": " + complaint);
            EXPECT_TRUE(outcome.output.contains(complaint)) << qPrintable(outcome.output);
        }
    }
}

TEST_F(BrowserTest, ATakenScreenIsAFailureAndNoCrash)
{
    browser.emplace(QStringList{"./browser-standalone", "-u", page("<body bgcolor=red>")});
    // The first browser must really hold the screen before the others try, and red proves it.
    ASSERT_TRUE(turns(Qt::red));
    for (const QString program : {"./velmo-browser", "./browser-standalone"}) {
        const Outcome outcome = run({program});
        // An ordinary exit status is wanted here, with the reason in the output.
        EXPECT_EQ(outcome.status, 255) << qPrintable(program);
        EXPECT_TRUE(outcome.output.contains("The screen is taken")) << qPrintable(outcome.output);
    }
}

TEST_F(BrowserTest, ThePagesMessagesAreInTheLogWhole)
{
    qputenv("OPERA_HOME", "/tmp/home");
    // An object without a prototype has no toString, so it can't be turned into text in the usual
    // way and appears as "object". The undefined function then throws an error that nobody
    // catches, which must reach the log too.
    browser.emplace(
        QStringList{"./browser-standalone", "-u",
                    page("<script>console.log('a', 1, null, Object.create(null)); oops()</script>")});
    EXPECT_TRUE(browser->waitForOutput("console: a 1 null object"));
    EXPECT_TRUE(browser->waitForOutput("Can't find variable: oops"));
}

} // namespace
} // namespace velmo::test
