// Where the remote's Back leads, by the table in docs/apps.md; its films are in the tests of the elements.

#include <support/program.h>
#include <support/webserver.h>
#include <webhost/webhost.h>

#include <QElapsedTimer>

#include <csignal>

#include "screen/motion.h"

using namespace velmo;
using namespace velmo::test;

namespace {

using web::Motion, web::Rect;

constexpr auto stays = GOGI_BACK_STAYS, returns = GOGI_BACK_RETURNS, warns = GOGI_BACK_WARNS,
               leaves = GOGI_BACK_LEAVES;

// Feeds Motion three seconds of invented pictures, a key that opens a menu, then the key in
// question and one last picture. No page takes part: time is a number counted up by hand in
// microseconds, so twenty pictures 100000 apart make two seconds.
TEST(Back, APictureThatMovesByItselfIsToldFromOneThatAnswers)
{
    // Corner and middle don't overlap, so their pixels add up: the menu is 300 × 200 = 60000, with
    // the clock's 500 it makes 60500, and with the snow's 12000 it makes 72000.
    constexpr Rect corner = {1000, 600, 100, 100}, middle = {100, 100, 300, 200}, screen = {0, 0, 1280, 720};
    const struct Change {
        std::vector<Rect> areas;
        int pixels;
    } nothing = {{}, 0}, clock = {{corner}, 500}, menu = {{middle}, 60000},
      menuAndClock = {{corner, middle}, 60500}, snow = {{screen}, 12000}, menuAndSnow = {{screen}, 72000},
      game = {{screen}, 900000};
    // What follows the key is weighed against what went on before it. After a steady 12000 pixels,
    // 72000 is New, but a menu's 60000 would be lost in a game's 900000, so that stays Unclear.
    // Once the game has rested for a second, the menu counts as New again.
    const struct {
        const char *what;
        /// For two seconds, then for one, and after the key.
        Change before, lately, after;
        Motion::Answer answer;
    } cases[] = {
        {"Only a clock goes on", clock, clock, clock, Motion::Nothing},
        {"A menu closes beside it", clock, clock, menuAndClock, Motion::New},
        {"Snow falls everywhere", snow, snow, snow, Motion::Unclear},
        {"A menu closes before it", snow, snow, menuAndSnow, Motion::New},
        {"A menu may hide in what moves more", game, game, game, Motion::Unclear},
        {"It has come to rest", game, nothing, menu, Motion::New},
        {"Nothing has moved", nothing, nothing, menu, Motion::New},
        {"Nothing moves", nothing, nothing, nothing, Motion::Nothing},
    };
    for (const auto &[what, before, lately, after, answer] : cases) {
        int64_t time = 0;
        Motion motion(time);
        const auto see = [&](const Change &change, int64_t later) {
            motion.see(change.areas, change.pixels, time += later);
        };
        for (int picture = 0; picture < 30; ++picture)
            see(picture < 20 ? before : lately, 100000);
        // What another key opens doesn't move by itself.
        motion.keyDown(false, time);
        // If this menu were taken for part of the steady motion, the same menu after the next key
        // would no longer look new.
        see(menu, 100000);
        motion.keyDown(true, time += 100000);
        see(after, 50000);
        EXPECT_EQ(motion.answer({}), answer) << what;
        // Asked about a rectangle over the whole screen, the answer New has to weaken to Unclear,
        // while the other two stay as they are.
        EXPECT_EQ(motion.answer(screen), answer == Motion::New ? Motion::Unclear : answer) << what;
    }
}

// Presses Back repeatedly on one page and compares the run of answers. In the row with the
// paragraphs, two presses remove List and then Menu and give stays, the third finds nothing to
// remove and warns, and the fourth leaves. All rows share one host, so none may leave events
// behind for the next.
TEST(Back, LeadsOnWhereThePageHasNoAnswer)
{
    const struct {
        const char *what, *page;
        /// For one press after the other.
        std::vector<GOGI_Back> leads;
        /// Until it is known what moves.
        std::chrono::seconds wait = 0s;
    } cases[] = {
        {"It loads again", "<script>onkeydown = () => location.reload()</script>", {stays}},
        {"Something new shows",
         "<style>p { background: red }</style><p>Menu<p>List<script>onkeydown = () => "
         "document.querySelector('p:last-of-type')?.remove()</script>",
         {stays, stays, warns, leaves}},
        {"A clock goes on",
         "<p id=clock><p id=menu style='background: red'>Menu<script>"
         "setInterval(() => { clock.textContent = Date.now() }, 50); onkeydown = () => "
         "menu.remove()</script>",
         {stays, warns, leaves},
         3s},
        {"A scroll bar fades",
         "<p id=bar style='width: 8px; height: 500px; background: red'>"
         "<script>onkeydown = () => bar.remove()</script>",
         {warns, leaves}},
        {"The page prevents the key",
         "<script>onkeydown = event => event.preventDefault()</script>",
         {warns, leaves}},
        {"Nothing", "<p>Text", {warns, leaves}},
        {"It goes to another address",
         "<script>onkeydown = () => { location.hash += 1 }</script>",
         {stays, stays, stays}},
        {"The page hangs", "<script>onkeydown = () => { for (;;); }</script>", {warns, leaves}},
    };
    WebHost host;
    for (const auto &[what, page, leads, wait] : cases) {
        host.show(page);
        runFor(wait);
        for (GOGI_Back expected : leads)
            EXPECT_EQ(host.back(), expected) << what;
        // Or its end would pass for the next page's.
        if (host.count(GOGI_EVENT_LOADING_STARTED) > 0)
            host.take(GOGI_EVENT_LOADING_FINISHED);
    }
}

// The first round goes back from Film to List. In the second the page prevents the key, so its
// press warns and the one after the loop leaves, although List is still in the history.
TEST(Back, ReturnsToThePageBeforeUnlessThePageKeepsTheKey)
{
    WebHost host;
    host.show("<p>List");
    for (const auto &[page, leads] :
         {std::pair{"<p>Film", returns},
          {"<script>onkeydown = event => event.preventDefault()</script>", warns}}) {
        writeFile("/tmp/app/film.html", page);
        host.open("/tmp/app/film.html");
        EXPECT_EQ(host.back(), leads) << page;
    }
    EXPECT_EQ(host.back(), leaves);
}

// The canvas changes colour over the full 1280 × 720 with every frame, so no effect of the key
// could stand out. Repeated presses must still arrive at leaves.
TEST(Back, LeadsOutOfAPageThatNeverRests)
{
    WebHost host;
    host.show("<body style='margin: 0'><canvas width=1280 height=720></canvas><script>"
              "const pen = document.querySelector('canvas').getContext('2d'); let turn = 0;"
              "(function draw() { pen.fillStyle = ++turn % 2 ? 'red' : 'blue'; pen.fillRect(0, 0, 1280, 720);"
              "  requestAnimationFrame(draw) })()</script>");
    // Also for an impatient viewer, who presses it again and again.
    EXPECT_TRUE(waitUntil([&] { return host.back() == leaves; }));
}

// A warning is void once Back comes too early, another key is pressed or the page's address
// changes. The host learns of it by a Back event with stays, and the test needs a fresh warning
// before each next attempt.
TEST(Back, OnlyAWarningThatHasBeenReadLetsTheNextOneLeave)
{
    WebHost host;
    host.show("<p>Text");
    ASSERT_EQ(host.back(), warns);
    host.press(GOGI_KEY_ESCAPE);
    EXPECT_EQ(host.take(GOGI_EVENT_BACK).data.back, stays) << "That was too early, and the warning has gone";
    ASSERT_EQ(host.back(), warns);
    host.press(GOGI_KEY_DOWN);
    EXPECT_EQ(host.take(GOGI_EVENT_BACK).data.back, stays);
    ASSERT_EQ(host.back(), warns);
    host.evaluate("location.hash = 'menu'");
    EXPECT_EQ(host.take(GOGI_EVENT_BACK).data.back, stays) << "The answer has come late";
}

// Both presses must reach the page, however close they are. The selector picks the last paragraph
// that follows another, so List goes first, then Menu, and Film remains as the one counted.
TEST(Back, PressedTwiceAtOnceClosesTwoMenus)
{
    WebHost host;
    for (const auto pause : {40ms, 70ms, 90ms, 110ms}) {
        host.show("<p>Film<p>Menu<p>List<script>"
                  "onkeydown = () => document.querySelector('p + p:last-of-type')?.remove()</script>");
        host.press(GOGI_KEY_ESCAPE);
        runFor(pause);
        host.press(GOGI_KEY_ESCAPE);
        EXPECT_TRUE(host.waitFor("document.querySelectorAll('p').length === 1")) << pause.count();
        for (const WebHost::Event &event : host.events)
            EXPECT_NE(event.data.back, leaves);
    }
}

// The request to /list gets no answer, so something might still come of the key. The warning has
// to be held back for at least a second.
TEST(Back, GivesAPageThatWaitsForItsServerASecond)
{
    WebServer site;
    site.hang("/list");
    WebHost host;
    host.show("<script>onkeydown = () => fetch('" + site.url("/list").toUtf8() + "')</script>");
    QElapsedTimer time;
    time.start();
    EXPECT_EQ(host.back(), warns);
    EXPECT_GE(time.elapsed(), 1000);
}

// Presses that keep coming must not put the warning off. With up to fourteen of them half a second
// apart, it has about seven seconds to come.
TEST(Back, AnImpatientViewerWaitsNoLonger)
{
    WebServer site;
    site.hang("/list");
    WebHost host;
    for (const QByteArray &answer :
         {"fetch('" + site.url("/list").toUtf8() + "')", QByteArray("{ for (;;); }")}) {
        host.show("<script>onkeydown = () => " + answer + "</script>");
        // A warning kept from the page before would end the loop below without a single press.
        host.events.clear();
        const auto isWarned = [&] {
            return std::any_of(host.events.begin(), host.events.end(),
                               [](const WebHost::Event &event) { return event.data.back == warns; });
        };
        for (int press = 0; press < 14 && !isWarned(); ++press) {
            host.press(GOGI_KEY_ESCAPE);
            runFor(500ms);
        }
        EXPECT_TRUE(isWarned()) << answer.constData();
    }
}

// The picture doesn't arrive, so the load can't be waited for, and the blue pixel at the screen's
// centre shows that the page is there. The first press turns it lime; the second sets lime again,
// which changes nothing, and therefore warns.
TEST(Back, ClosesAMenuWhileThePageLoads)
{
    WebServer site;
    site.hang("/picture");
    site.answer("/",
                {200,
                 "<body bgcolor=blue><img src=/picture><script>onkeydown = () => { document.bgColor = 'lime' "
                 "}</script>",
                 {"Content-Type: text/html"}});
    WebHost host;
    op_open_url(host.window, qUtf8Printable(site.url()));
    ASSERT_TRUE(host.waitForPixel(640, 360, 0xff0000ff));
    runFor(3s); // Until it is known what moves.
    EXPECT_EQ(host.back(), stays);
    EXPECT_EQ(host.back(), warns);
}

TEST(Back, ReturnsWhileTheNextPageLoads)
{
    WebServer site;
    site.hang("/next");
    site.answer("/film", {200, "<body bgcolor=red>", {"Content-Type: text/html"}});
    WebHost host;
    host.show("<p>List");
    host.open(site.url("/film"));
    ASSERT_TRUE(host.waitForPixel(640, 360, 0xffff0000));
    host.events.clear();
    // The timer lets evaluate() return before the page sets out for /next, which then hangs.
    host.evaluate("void setTimeout(() => { location = '/next' })");
    host.take(GOGI_EVENT_LOADING_STARTED);
    host.press(GOGI_KEY_ESCAPE);
    EXPECT_EQ(host.take(GOGI_EVENT_BACK).data.back, returns);
}

// Enter leads from # to #list and #film, and another key leads one place back by setting a new
// address. After two such steps the history holds five entries, with #list just before the current
// one. Going there would start the circle again, so the third press must warn.
TEST(Back, NeverLeadsRoundInCircles)
{
    WebHost host;
    // It answers Back with new addresses instead of the way back.
    host.show("<p id=place><script>"
              "const places = ['#', '#list', '#film'];"
              "onhashchange = () => { place.textContent = location.hash };"
              "onkeydown = ({ key }) => {"
              "  const next = places[places.indexOf(location.hash || '#') + (key === 'Enter' ? 1 : -1)];"
              "  if (next) location.hash = next }</script>");
    for (const char *place : {"#list", "#film"}) {
        host.press(GOGI_KEY_ENTER);
        ASSERT_TRUE(host.waitFor(QString("location.hash === '%1'").arg(place)));
    }
    EXPECT_EQ(host.back(), stays);
    EXPECT_EQ(host.back(), stays);
    EXPECT_EQ(host.evaluate("location.hash"), "");
    EXPECT_EQ(host.back(), warns);
}

// The page answers the first Back itself by clearing the address. For the second its handler is
// gone, so the host goes back. An older #film entry still lies behind that, but Back has left it
// before, and the last press warns instead of showing it again.
TEST(Back, PassesOverAPageThatItHasLeftAlsoAfterAnotherVisit)
{
    WebHost host;
    host.show("<script>onkeydown = ({ key }) => { location.hash = key === 'Enter' ? 'film' : '' }</script>");
    for (GOGI_Back leads : {stays, returns}) {
        host.press(GOGI_KEY_ENTER);
        ASSERT_TRUE(host.waitFor("location.hash"));
        if (leads == returns)
            host.evaluate("onkeydown = null");
        EXPECT_EQ(host.back(), leads);
    }
    ASSERT_TRUE(host.waitFor("!location.hash"));
    EXPECT_EQ(host.back(), warns);
}

// Back must lead from the page whose process was killed to /one, and that load has to finish
// before its path can be asked for.
TEST(Back, PassesOverAPageThatHasStoppedWorking)
{
    WebServer site;
    for (const char *path : {"/one", "/two"})
        site.answer(path, {200, "<p>Text", {"Content-Type: text/html"}});
    WebHost host;
    host.open(site.url("/one"));
    host.open(site.url("/two"));
    // The output is read as one number, so exactly one web process may be running here.
    kill(run({"pidof", "WPEWebProcess"}).output.toInt(), SIGKILL);
    ASSERT_EQ(host.take(GOGI_EVENT_LOADING_FINISHED).data.loadStatus, GOGI_LOAD_FAILED);
    EXPECT_EQ(host.back(), returns);
    host.take(GOGI_EVENT_LOADING_FINISHED);
    EXPECT_EQ(host.evaluate("location.pathname"), "/one");
}

} // namespace
