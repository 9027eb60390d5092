// browser-standalone with its own pages, worked with the remote control.

#include "browsertest.h"

#include <host/controlrecord.h>

namespace velmo::test {
namespace {

// showsFocusIn compares pixels with this colour exactly, so blended edges do not count.
const QColor accent("#7CD0FF");
const QColor sheet("#171D30");

class Standalone : public BrowserTest {
protected:
    void start(const QString &url, const QString &program = "./browser-standalone")
    {
        browser.emplace(QStringList{program, "-t", "-p", "/tmp/control", "-u", url});
    }

    static bool showsFocusIn(const QRect &area)
    {
        // Counts exact matches and polls until there are more than 20. RGB32 gives every pixel
        // full alpha, as accent.rgb() has, and its rows have no padding, so the part can be read
        // as one run of width times height pixels.
        return waitUntil([&] {
            const QImage part = tv::screenshot().copy(area).convertToFormat(QImage::Format_RGB32);
            const auto *pixels = reinterpret_cast<const QRgb *>(part.constBits());
            return std::count(pixels, pixels + part.width() * part.height(), accent.rgb()) > 20;
        });
    }

    // Searches columns 312 to 711 over the full height. The point that turns() looks at, x = 1000,
    // lies outside this strip.
    static bool showsDialog() { return showsFocusIn({312, 0, 400, 720}); }

    // Sends one whole record, whose URL is cut to fit and still terminated. Opening a pipe for
    // writing waits until somebody reads it, and the data is flushed at the latest when the QFile
    // closes on return.
    static void control(int opcode, const QString &url = {})
    {
        browser::ControlRecord record{opcode};
        qstrncpy(record.url, url.toUtf8(), sizeof record.url);
        QFile fifo("/tmp/control");
        ASSERT_TRUE(fifo.open(QIODevice::WriteOnly));
        fifo.write(reinterpret_cast<const char *>(&record), sizeof record);
    }
};

// Each key runs the next step 100 ms later, outside the key handler, and a wrong answer turns the
// page black. The prompt's default holds characters that mean something in markup or URLs; it must
// come back unchanged but for the typed q.
TEST_F(Standalone, AScriptsQuestionsAreAnsweredWithTheRemote)
{
    start(page(R"(<body bgcolor=red><script>
        const steps = [
            () => prompt("<b>Name?", "a&b,c:%") === "a&b,c:%q" && "lime",
            () => !confirm("Sure?") && "blue",
            () => confirm("Sure?") && "yellow",
        ]
        onkeydown = () => setTimeout(() => document.bgColor = steps.shift()() || "black", 100)
        </script>)"));
    ASSERT_TRUE(turns(Qt::red));

    const std::pair<QString, QColor> answers[] = {
        {"Select Select Down Down Down Down Select", Qt::green}, {"Back", Qt::blue}, {"Select", Qt::yellow}};
    for (const auto &[keys, colour] : answers) {
        tv::press("Up");
        ASSERT_TRUE(showsDialog());
        tv::press(keys);
        ASSERT_TRUE(turns(colour));
        // This point lies inside the strip that showsDialog() searches.
        ASSERT_TRUE(tv::waitForPixel(500, 10, colour));
    }
}

TEST_F(Standalone, ALogInReachesTheServerAndNoLog)
{
    web.handle("/", [](const HttpRequest &request, QTcpSocket *socket) {
        // Until the name q and the password qqqq arrive, the server repeats its challenge.
        if (request.headers["authorization"] == "Basic " + QByteArray("q:qqqq").toBase64())
            HttpResponse{200, "<body bgcolor=lime>", {"Content-Type: text/html"}}.send(socket);
        else
            HttpResponse{401, "", {"WWW-Authenticate: Basic realm=\"Cellar\""}}.send(socket);
    });
    start(web.url());
    ASSERT_TRUE(showsDialog());
    // As in the prompt above, the first Select opens a field and each further one types a q: two
    // give the name, five give the four letters of the password.
    tv::press("Select Select Up Up Select Select Select Select Select Down Down Down Down Select");
    EXPECT_TRUE(turns(Qt::green));
    EXPECT_FALSE(browser->output().contains("qqqq"));
}

TEST_F(Standalone, TheFifoLeadsAwayFromAPageThatAsksForEver)
{
    start(page("<script>onload = () => { for (;;) alert('Stay!') }</script>"));
    ASSERT_TRUE(showsDialog());
    control(9);
    control(browser::ControlRecord::OpenUrl,
            page("<body bgcolor=blue onkeydown=\"document.bgColor='lime'\">", "next"));
    ASSERT_TRUE(tv::waitForPixel(500, 10, Qt::blue));
    // The page turns lime only if the key reaches it, so no dialog may still hold the keys.
    tv::press("Select");
    EXPECT_TRUE(turns(Qt::green));
    EXPECT_TRUE(browser->waitForOutput("URL loaded in"));

    control(browser::ControlRecord::Exit);
    EXPECT_EQ(browser->waitForExit(), 0);
    EXPECT_FALSE(QFile::exists("/tmp/control"));
}

TEST_F(Standalone, OnlyLocalPagesReachTheControllerAndTheHostsProtocols)
{
    // The check before controller.exit() keeps a missing method from ending the script early. Blue
    // shows that it ran to its end, and lime that the browser still answers afterwards.
    const QByteArray attack =
        R"(<body bgcolor=red><object id=controller type="application/opera-controller"></object>
        <script>onload = () => {
            if (controller.exit) controller.exit()
            document.body.append(Object.assign(document.createElement("iframe"), {src: "operacontrol://exit"}))
            location.href = "operacontrol://exit"
            document.bgColor = "blue"
        }
        onkeydown = () => document.bgColor = "lime"</script>)";
    web.answer("/", {200, attack, {"Content-Type: text/html"}});
    start(web.url());
    ASSERT_TRUE(turns(Qt::blue));
    tv::press("Select");
    EXPECT_TRUE(turns(Qt::green));

    // The same address from a local page does end the browser, so the refusal above depends on
    // where the page comes from.
    control(browser::ControlRecord::OpenUrl,
            page("<script>onload = () => location = 'operacontrol://exit'</script>"));
    EXPECT_EQ(browser->waitForExit(), 0);
}

TEST_F(Standalone, BackLeavesAPageOnceItHasSaidSo)
{
    start(page("<body bgcolor=red>"));
    ASSERT_TRUE(turns(Qt::red));
    tv::press("Back");
    EXPECT_TRUE(browser->waitForOutput("Press Back again to leave"));
    runFor(400ms);
    tv::press("Back");
    EXPECT_EQ(browser->waitForExit(), 0);
}

TEST_F(Standalone, TheStatusShowsWhileAPageLoadsAndTheBarLeadsBack)
{
    QTcpSocket *waiting = nullptr;
    // Keeping the socket without answering holds the page in its loading state for as long as the
    // test needs.
    web.handle("/", [&](const HttpRequest &, QTcpSocket *socket) { waiting = socket; });
    start(page("<body bgcolor=blue><a id=a href=" + web.url().toUtf8() + ">on</a><script>a.focus()</script>"),
          "./browser-furnished");
    ASSERT_TRUE(browser->waitForOutput("URL loaded in"));
    ASSERT_TRUE(tv::waitForPixel(640, 342, Qt::blue));

    tv::press("Select");
    EXPECT_TRUE(tv::waitForPixel(640, 342, sheet));
    ASSERT_TRUE(waitUntil([&] { return waiting; }));
    HttpResponse{200, "<body bgcolor=lime>", {"Content-Type: text/html"}}.send(waiting);
    ASSERT_TRUE(tv::waitForPixel(640, 342, Qt::green));

    tv::press("Up");
    ASSERT_TRUE(showsFocusIn({0, 0, 50, 34}));
    tv::press("Select");
    EXPECT_TRUE(turns(Qt::blue));

    tv::command("ir 0x800f040c");
    EXPECT_EQ(browser->waitForExit(), 0);
}

} // namespace
} // namespace velmo::test
