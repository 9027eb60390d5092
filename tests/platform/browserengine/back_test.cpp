// Where the remote's Back leads, by the table in docs/apps.md; its films are in the tests of the elements.

#include <support/program.h>
#include <support/webserver.h>
#include <webhost/webhost.h>

#include <csignal>

#include "screen/motion.h"

using namespace velmo;
using namespace velmo::test;

namespace {

using web::Motion, web::Rect;

TEST(Back, APictureThatMovesByItselfIsToldFromOneThatAnswers)
{
    constexpr Rect corner = {1000, 600, 100, 100}, middle = {100, 100, 300, 200}, screen = {0, 0, 1280, 720};
    const struct Change {
        std::vector<Rect> areas;
        int pixels;
    } nothing = {{}, 0}, logo = {{corner}, 10000}, menu = {{middle}, 60000}, both = {{corner, middle}, 70000},
      snow = {{screen}, 10000}, film = {{screen}, 900000};
    const struct {
        const char *what;
        /// For six seconds, then for two, and after the key.
        Change longAgo, lately, after;
        Motion::Answer answer;
    } cases[] = {
        {"Only the logo turns", logo, logo, logo, Motion::Nothing},
        {"A menu closes beside it", logo, logo, both, Motion::New},
        {"Snow falls everywhere", snow, snow, snow, Motion::Restless},
        {"A menu closes before it", snow, snow, menu, Motion::New},
        {"A menu may hide in what moves more", film, film, menu, Motion::Restless},
        {"It has come to rest", film, nothing, menu, Motion::New},
        {"Nothing has moved", nothing, nothing, menu, Motion::New},
        {"Nothing moves", nothing, nothing, nothing, Motion::Nothing},
    };
    for (const auto &[what, longAgo, lately, after, answer] : cases) {
        Motion motion;
        int64_t time = 0;
        const auto see = [&](const Change &change, int64_t later) {
            motion.see(change.areas, change.pixels, time += later);
        };
        for (int picture = 0; picture < 80; ++picture)
            see(picture < 60 ? longAgo : lately, 100000);
        // What another key opens doesn't move by itself.
        motion.keyDown(false, {}, time);
        see(menu, 100000);
        motion.keyDown(true, {}, time += 100000);
        see(after, 50000);
        EXPECT_EQ(motion.answer({}, time), answer) << what;
        EXPECT_EQ(motion.answer(screen, time), answer == Motion::Nothing ? Motion::Nothing : Motion::OverFilm)
            << what;
        motion.keyDown(true, screen, time += 100000);
        EXPECT_EQ(motion.answer({}, time += 50000), Motion::New) << "The film has closed";
    }
}

TEST(Back, LeadsOnWhereThePageHasNoAnswer)
{
    const struct {
        const char *what, *page;
        /// For one press after the other.
        std::vector<bool> leads;
        /// Until it is known what moves.
        std::chrono::seconds wait = 0s;
    } cases[] = {
        {"The page prevents the key",
         "<script>onkeydown = event => event.preventDefault()</script>",
         {false, false, false}},
        {"It goes to another address",
         "<script>onkeydown = () => { location.hash += 1 }</script>",
         {false, false, false}},
        {"Something new shows",
         "<p>Menu<p>List<script>onkeydown = () => "
         "document.querySelector('p:last-of-type')?.remove()</script>",
         {false, false, true}},
        {"A clock goes on",
         "<p id=clock style='width: 200px'><p id=menu>Menu<script>"
         "setInterval(() => { clock.textContent = Date.now() }, 50); onkeydown = () => "
         "menu.remove()</script>",
         {false, true},
         6s},
        {"A scroll bar fades",
         "<p id=bar style='width: 8px; height: 500px; background: red'>"
         "<script>onkeydown = () => bar.remove()</script>",
         {true}},
        {"Nothing", "<p>Text", {true}},
    };
    WebHost host;
    for (const auto &[what, page, leads, wait] : cases) {
        host.show(page);
        runFor(wait);
        for (bool expected : leads)
            EXPECT_EQ(host.backLeadsOn(), expected) << what;
    }
}

TEST(Back, LeadsOutOfAPageThatNeverRests)
{
    WebHost host;
    host.show("<body style='margin: 0'><canvas width=1280 height=720></canvas><script>"
              "const pen = document.querySelector('canvas').getContext('2d'); let turn = 0;"
              "(function draw() { pen.fillStyle = ++turn % 2 ? 'red' : 'blue'; pen.fillRect(0, 0, 1280, 720);"
              "  requestAnimationFrame(draw) })()</script>");
    EXPECT_FALSE(host.backLeadsOn());
    // Also for an impatient viewer, who presses it again and again.
    EXPECT_TRUE(waitUntil([&] { return host.backLeadsOn(); }));
}

TEST(Back, PressedTwiceAtOnceClosesTwoMenus)
{
    WebHost host;
    for (const auto pause : {40ms, 70ms, 90ms, 110ms}) {
        host.show("<p>Film<p>Menu<p>List<script>"
                  "onkeydown = () => document.querySelector('p + p:last-of-type')?.remove()</script>");
        host.press(GOGI_KEY_ESCAPE);
        runFor(pause);
        EXPECT_EQ(host.count(GOGI_EVENT_BACK), 0);
        EXPECT_FALSE(host.backLeadsOn()) << pause.count();
        EXPECT_TRUE(host.backLeadsOn());
    }
}

TEST(Back, WaitsForWhatComesLate)
{
    WebServer site;
    site.handle("/list", [](const HttpRequest &, QTcpSocket *socket) {
        const HttpResponse list = {200, "", {"Access-Control-Allow-Origin: *"}};
        QTimer::singleShot(300ms, socket, [=] { list.send(socket); });
    });
    WebHost host;
    for (const QString &answer : {"fetch('" + site.url("/list") + "').then(() => menu.remove())",
                                  QString("menu.style = 'opacity: 0; transition: opacity .2s .3s'")}) {
        host.show("<p id=menu>Menu<script>onkeydown = () => { onkeydown = null; " + answer.toUtf8() +
                  " }</script>");
        host.press(GOGI_KEY_ESCAPE);
        runFor(100ms);
        host.press(GOGI_KEY_ESCAPE); // Nothing has shown yet.
        EXPECT_TRUE(host.waitFor("!window.menu || getComputedStyle(menu).opacity === '0'"));
        EXPECT_EQ(host.count(GOGI_EVENT_BACK), 0) << qPrintable(answer);
    }
}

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
    host.press(GOGI_KEY_ESCAPE);
    EXPECT_TRUE(host.waitForPixel(640, 360, 0xff00ff00));
    runFor(200ms);
    EXPECT_EQ(host.count(GOGI_EVENT_BACK), 0);
    host.press(GOGI_KEY_ESCAPE);
    host.take(GOGI_EVENT_BACK);
}

TEST(Back, OnlyANewAddressCountsWhileTheNextPageLoads)
{
    WebServer site;
    site.hang("/next");
    WebHost host;
    host.show("<p id=count>0<script>onkeydown = () => { ++count.textContent }</script>");
    EXPECT_FALSE(host.backLeadsOn());
    host.evaluate("void setTimeout(() => { location = '" + site.url("/next") + "' })");
    host.take(GOGI_EVENT_LOADING_STARTED);
    host.press(GOGI_KEY_ESCAPE);
    EXPECT_TRUE(host.take(GOGI_EVENT_BACK).kind);
}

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
    EXPECT_FALSE(host.backLeadsOn());
    EXPECT_FALSE(host.backLeadsOn());
    EXPECT_EQ(host.evaluate("location.hash"), "");
    EXPECT_TRUE(host.backLeadsOn());
    EXPECT_NE(op_prev_page(host.window), GOGI_OK);
}

TEST(Back, PassesOverAPageThatHasStoppedWorking)
{
    WebServer site;
    for (const char *path : {"/one", "/two"})
        site.answer(path, {200, "<p>Text", {"Content-Type: text/html"}});
    WebHost host;
    host.open(site.url("/one"));
    host.open(site.url("/two"));
    kill(run({"pidof", "WPEWebProcess"}).output.toInt(), SIGKILL);
    ASSERT_EQ(host.take(GOGI_EVENT_LOADING_FINISHED).data.loadStatus, GOGI_LOAD_FAILED);
    EXPECT_TRUE(host.backLeadsOn());
    ASSERT_EQ(op_prev_page(host.window), GOGI_OK);
    host.take(GOGI_EVENT_LOADING_FINISHED);
    EXPECT_EQ(host.evaluate("location.pathname"), "/one");
}

} // namespace
