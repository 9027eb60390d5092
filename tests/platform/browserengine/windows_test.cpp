/*
 * Drives a whole browser through its op_ and gogi_ calls and judges it from outside, by the pixels
 * it shows, the script values its pages give back and the events it reports. A test builds a
 * WebHost, brings in markup with show or a URL with open, then sends keys, pointer events or
 * window calls. Since pages answer in their own time, a step's result is usually waited for before
 * a later step relies on it. Files and OPERA_HOME are prepared before the host is built. Pages
 * that need headers or history come from a local WebServer.
 */
#include <support/webserver.h>
#include <webhost/webhost.h>

#include <QDeadlineTimer>

using namespace velmo;
using namespace velmo::test;

namespace {

// Item b lies right of a, and c lies below b. The focused one turns blue, so a pixel inside an
// item tells whether it has the highlight: (150, 150) is in a, (550, 150) in b and (550, 450) in
// c.
constexpr char menu[] = R"(<body style="margin: 0">
    <style>a { position: absolute; width: 200px; height: 100px } a:focus { background: #00f }</style>
    <a id=a href=#a style="left: 100px; top: 100px"></a><a id=b href=#b style="left: 500px; top: 100px"></a>
    <a id=c href=#c style="left: 500px; top: 400px"></a>)";

TEST(Windows, APageIsOnTheScreenWhenItsLoadingIsReported)
{
    WebHost host;
    QRgb atFinish = 0;
    // The pixel has to be read inside the handler: read after show returns, it could come from a
    // picture drawn later than the event.
    host.handler = [&](const WebHost::Event &event) {
        if (event.kind == GOGI_EVENT_LOADING_FINISHED)
            atFinish = host.picture().pixel(1270, 710);
        return GOGI_OK;
    };
    const QDeadlineTimer longestWait(2s);
    EXPECT_EQ(host.show("<body style='background: #123456'>"), GOGI_LOAD_DONE);
    // The colour must be there at the event unless the load took two seconds or more, when a
    // missing picture is accepted.
    EXPECT_TRUE(atFinish == 0xff123456 || longestWait.hasExpired()) << atFinish;
    EXPECT_EQ(host.count(GOGI_EVENT_LOADING_STARTED), 1);
    // Markup given to show gets this address, which is why a page can name files in /tmp/app by
    // relative links.
    EXPECT_EQ(host.take(GOGI_EVENT_URL_CHANGED).text, "file:///tmp/app/index.html");
}

TEST(Windows, AreStackedBlendedMovedHiddenAndClosed)
{
    WebHost host;
    host.show("<body style='background: #f00'>");
    GOGI_OperaWindow *top = nullptr;
    int data = 0;
    ASSERT_EQ(op_create_window(host.opera, &top, &data, host.screen), GOGI_OK);
    GOGI_Rect rect = {100, 100, 200, 50};
    op_set_window_rect(top, &rect);
    op_set_window_transparent(top, 1);
    host.open("data:text/html,<body style='background: rgba(0, 0, 255, 0.5)'>", top);
    // The window covers x 100 to 299 and y 100 to 149, so (299, 149) is its last pixel and (300,
    // 149) the first outside it. Half-opaque blue has alpha 0x80, which leaves 0x7f of the red
    // below.
    EXPECT_TRUE(host.waitForPixel(299, 149, 0xff7f0080));
    EXPECT_TRUE(host.waitForPixel(300, 149, 0xffff0000));
    EXPECT_EQ(host.evaluate("[innerWidth, innerHeight]", top), "200,50");

    op_raise_window(host.window);
    EXPECT_TRUE(host.waitForPixel(299, 149, 0xffff0000));
    op_hide_window(host.window);
    // With the red window hidden nothing lies below the blue one, so its own alpha stays in the
    // picture. The colour is premultiplied: 0xff blue at alpha 0x80 becomes 0x80.
    EXPECT_TRUE(host.waitForPixel(299, 149, 0x80000080));
    EXPECT_TRUE(host.waitForPixel(300, 149, 0));
    rect.x = 600;
    op_set_window_rect(top, &rect);
    EXPECT_TRUE(host.waitForPixel(600, 100, 0x80000080));
    EXPECT_TRUE(host.waitForPixel(299, 149, 0));

    void *kept = nullptr;
    op_get_window_data(top, &kept);
    EXPECT_EQ(kept, &data);
    op_close_window(host.opera, top);
    EXPECT_TRUE(host.waitForPixel(600, 100, 0));
    // The pointer is still held here after its window was closed, and calls that get it must
    // report an error.
    EXPECT_NE(op_get_window_data(top, &kept), GOGI_OK);
    EXPECT_NE(op_open_url(top, "opera:blank"), GOGI_OK);
}

TEST(Input, KeysReachThePageWithTheirUsualNames)
{
    // The expected text is the array [key, code, keyCode, shiftKey] joined by commas, so the entry
    // for the space bar begins with the space itself.
    const struct {
        int key, modifiers;
        const char *seen;
    } cases[] = {
        {GOGI_KEY_LEFT, 0, "ArrowLeft,ArrowLeft,37,false"},
        {GOGI_KEY_ENTER, 0, "Enter,Enter,13,false"},
        {GOGI_KEY_ESCAPE, 0, "Escape,Escape,27,false"},
        {GOGI_KEY_BACKSPACE, 0, "Backspace,Backspace,8,false"},
        {GOGI_KEY_SPACE, 0, " ,Space,32,false"},
        {GOGI_KEY_PLAY_PAUSE, 0, "MediaPlayPause,MediaPlayPause,179,false"},
        {GOGI_KEY_WEBOS_BACK, 0, "GoBack,F21,461,false"},
        {GOGI_KEY_TIZEN_BACK, 0, "XF86Back,F22,10009,false"},
        {'7', 0, "7,Digit7,55,false"},
        {'A', GOGI_MODIFIER_SHIFT, "A,KeyA,65,true"},
    };
    WebHost host;
    host.show(
        "<script>seen = []; onkeydown = e => { seen.push([e.key, e.code, e.keyCode, e.shiftKey]) }</script>");
    for (const auto &[key, modifiers, seen] : cases) {
        host.press(key, modifiers);
        // The pop below empties the list again, so a non-zero length here belongs to the key just
        // pressed.
        ASSERT_TRUE(host.waitFor("seen.length"));
        EXPECT_EQ(host.evaluate("seen.pop()"), seen);
    }
}

TEST(Input, NoPageTakesTheBoxForATouchScreen)
{
    // A matching rule would turn the text red. The second rule hides the same question in a nested
    // block, in capitals and without a space. The rules are later put inside a single-quoted
    // script string, so they must hold no single quote or line break.
    constexpr char rules[] =
        "@media (pointer: coarse) { p { color: red } }"
        "@supports (color: red) { @media screen and (ANY-POINTER:coarse) { p { color: red } } }";
    writeFile("/tmp/app/linked.css", rules);
    writeFile("/tmp/app/imported.css", rules);
    WebHost host;
    // One page brings the rules in by a linked sheet, an import, an inline style and a media
    // attribute. Black text means that none of them matched.
    host.show(QByteArray("<link rel=stylesheet href=linked.css><style>@import 'imported.css';") + rules +
              "</style><link rel=stylesheet media='(pointer: coarse)' href='data:text/css,p { color: red }'>"
              "<p id=text>Text");
    EXPECT_TRUE(host.waitFor("getComputedStyle(text).color === 'rgb(0, 0, 0)'"));
    // Styles of the document don't select elements inside a shadow tree, so the tree gets its own
    // copy of the rules, added after loading.
    host.evaluate("document.body.attachShadow({ mode: 'open' }).innerHTML = '<style>" + QString(rules) +
                  "</style><p>Text'");
    EXPECT_TRUE(host.waitFor(
        "getComputedStyle(document.body.shadowRoot.querySelector('p')).color === 'rgb(0, 0, 0)'"));
    // The width query is the counter-check: it must still be true, or a matchMedia that refuses
    // everything would pass.
    EXPECT_EQ(
        host.evaluate("['ontouchstart' in window, 'ontouchend' in document.documentElement,"
                      " matchMedia('(pointer: coarse)').matches, matchMedia('(any-pointer:coarse)').matches,"
                      " matchMedia('(min-width: 9px)').matches]"),
        "false,false,false,false,true");
}

TEST(Input, EnterChoosesInAForm)
{
    WebHost host;
    // The items own, late and last change themselves on keydown, after a timer and on keyup. Enter
    // must not toggle them a second time, which would undo the choice. The item round keeps its
    // keydown from bubbling and must be chosen all the same. A submitted form would replace the
    // page and lose the changes list.
    host.show(
        "<form action=sent><input id=box type=checkbox><input id=own type=checkbox>"
        "<input id=late type=checkbox onkeydown='setTimeout(() => late.click())'>"
        "<input id=last type=checkbox onkeyup='last.click()'>"
        "<input id=round type=radio onkeydown='event.stopPropagation()'>"
        "<select id=list><option>One<option disabled>Two<option>Three</select><button>Send</button></form>"
        "<script>changes = []; onchange = e => { changes.push(e.target.id) };"
        "own.onkeydown = () => { own.checked = !own.checked }</script>");
    // The order counts: the second box entry undoes the first, and the list goes from One past the
    // disabled Two to Three, then round to One.
    const std::pair<const char *, const char *> cases[] = {
        {"box", "box.checked"},
        {"box", "!box.checked"},
        {"own", "own.checked"},
        {"late", "late.checked"},
        {"last", "last.checked"},
        {"round", "round.checked"},
        {"list", "list.value === 'Three'"},
        {"list", "list.value === 'One'"},
    };
    for (const auto &[item, expected] : cases) {
        host.evaluate(QString(item) + ".focus()");
        host.press(GOGI_KEY_ENTER);
        EXPECT_TRUE(host.waitFor(expected)) << item;
    }
    // The item own is missing because setting checked from script fires no change event. A double
    // toggle of late or last would show here as a repeated name.
    EXPECT_EQ(host.evaluate("changes"), "box,box,late,last,round,list,list");
}

TEST(Input, ThePointerClicksTypesAndScrolls)
{
    WebHost host;
    const GOGI_Rect rect = {200, 100, 600, 400};
    op_set_window_rect(host.window, &rect);
    host.show("<body style='margin: 0; height: 5000px'><input id=field style='width: 100px; height: 50px'>");
    // Pointer positions are those of the screen. Less the window's corner at (200, 100), this is
    // (50, 20) in the page, inside the field of 100 by 50.
    gogi_mouse_evt(GOGI_MOUSE_MOVE, 250, 120, GOGI_BUTTON_NONE, 0, 0, host.screen);
    gogi_mouse_evt(GOGI_MOUSE_PRESS, 250, 120, GOGI_BUTTON_LEFT, 1, 0, host.screen);
    gogi_mouse_evt(GOGI_MOUSE_RELEASE, 250, 120, GOGI_BUTTON_LEFT, 1, 0, host.screen);
    ASSERT_TRUE(host.waitFor("document.activeElement === field"));
    // Characters are sent as their Unicode numbers, here ñ and €, while the keypad's minus has a
    // key code of its own and must still type a character.
    for (int key : {int('n'), 0xF1, int(GOGI_KEY_SUBTRACT), 0x20AC})
        host.press(key);
    EXPECT_TRUE(host.waitFor("field.value === 'nñ-€'"));
    ASSERT_TRUE(host.waitForPixel(500, 300, 0xffffffff)); // What has not been drawn can't be scrolled.
    gogi_wheel_evt(GOGI_MOUSE_WHEEL, 500, 300, +1, 0, host.screen);
    EXPECT_TRUE(host.waitFor("scrollY > 0"));
}

TEST(Highlight, FollowsTheArrowsAndLeavesAtTheEdge)
{
    WebHost host;
    op_set_sn_leave_listener(host.window);
    host.show(menu);
    // Nothing is focused yet, so this first move has to pick a starting item, which is a.
    ASSERT_EQ(op_mark_next_item_in_direction(host.window, GOGI_DOWN, 180, 0, 1, 1), GOGI_OK);
    EXPECT_TRUE(host.waitForPixel(150, 150, 0xff0000ff));
    EXPECT_TRUE(host.take(GOGI_EVENT_HIGHLIGHTED).kind);
    host.press(GOGI_KEY_RIGHT);
    host.press(GOGI_KEY_DOWN);
    EXPECT_TRUE(host.waitForPixel(550, 450, 0xff0000ff));
    host.press(GOGI_KEY_ENTER);
    EXPECT_TRUE(host.waitFor("location.hash === '#c'"));
    // Every move so far found an item in its direction, so no leaving may have been reported.
    EXPECT_EQ(host.count(GOGI_EVENT_NAVIGATION_LEFT), 0);

    host.press(GOGI_KEY_UP);
    EXPECT_TRUE(host.waitForPixel(550, 150, 0xff0000ff));
    host.press(GOGI_KEY_UP);
    const WebHost::Event left = host.take(GOGI_EVENT_NAVIGATION_LEFT);
    EXPECT_EQ(left.data.direction, GOGI_UP);
    // Nothing lies above b, so the highlight leaves there. The reported x is the middle of b: 500
    // + 200 / 2.
    EXPECT_EQ(left.data.x, 600);
    op_clear_highlight(host.window);
    EXPECT_TRUE(host.waitForPixel(550, 150, 0xffffffff));
}

TEST(Highlight, LeavesTextFieldsAndSliders)
{
    WebHost host;
    host.show("<input id=field value=ab> <a id=right href=#>right</a><p><input id=slider type=range>"
              "<p><a id=below href=#>below</a>"
              "<script>field.focus(); field.setSelectionRange(1, 1)</script>");
    // The steps build on one another. The caret starts between a and b, so the first Right moves
    // it to the end and the second leaves the field. A slider starts halfway, at 50, so Right
    // makes it 51, while Down leaves it. The readOnly and disabled checks make sure that neither
    // control stays locked.
    const std::pair<int, const char *> steps[] = {
        {GOGI_KEY_RIGHT, "document.activeElement === field && field.selectionStart === 2"},
        {GOGI_KEY_RIGHT, "document.activeElement === right"},
        {GOGI_KEY_LEFT, "document.activeElement === field && !field.readOnly"},
        {GOGI_KEY_DOWN, "document.activeElement === slider"},
        {GOGI_KEY_RIGHT, "document.activeElement === slider && slider.value === '51'"},
        {GOGI_KEY_DOWN, "document.activeElement === below && !slider.disabled"},
    };
    for (const auto &[key, expected] : steps) {
        host.press(key);
        ASSERT_TRUE(host.waitFor(expected)) << expected;
    }
}

TEST(Highlight, GoesFromItemToItemWhereTheyTouch)
{
    WebHost host;
    // At two thirds of full size a row of 95 pixels is 63.33 pixels high on the screen, so
    // neighbours share edges that fall between whole pixels.
    op_set_zoom(host.window, 100.0 * 1280 / 1920);
    host.show("<style>body { display: grid; grid-template-columns: repeat(3, 400px) } a { height: 95px "
              "}</style><body>"
              "<script>for (let i = 0; i < 60; ++i) document.body.append(document.createElement('a'));"
              "for (const link of document.querySelectorAll('a')) link.href = '#'</script>");
    // With three columns, Down adds 3 to the index and Right adds 1: 0, 3, 4, 7, then back to 6
    // and 3. A skipped row would give 6 instead of 3.
    for (const auto &[key, item] : {std::pair(GOGI_KEY_DOWN, 0),
                                    {GOGI_KEY_DOWN, 3},
                                    {GOGI_KEY_RIGHT, 4},
                                    {GOGI_KEY_DOWN, 7},
                                    {GOGI_KEY_LEFT, 6},
                                    {GOGI_KEY_UP, 3}}) {
        host.press(key);
        ASSERT_TRUE(host.waitFor(QString("document.activeElement === document.links[%1]").arg(item)));
    }
}

TEST(Highlight, LeavesTheArrowsToThePageWhenItIsSwitchedOff)
{
    WebHost host;
    op_set_spatial_navigation(host.opera, false);
    host.show(QByteArray(menu) + "<script>a.focus(); onkeyup = e => { last = e.key }</script>");
    host.press(GOGI_KEY_RIGHT);
    // Waiting for the keyup shows that the page has had the key before the focus is checked. With
    // the switch on, Right would have led to b.
    EXPECT_TRUE(host.waitFor("last === 'ArrowRight'"));
    EXPECT_EQ(host.evaluate("document.activeElement.id"), "a");
}

TEST(Highlight, IsWhereItWasAfterTheWayBackToAPage)
{
    constexpr char addLinks[] = "for (let i = 0; i < 40; ++i) {"
                                "  const link = document.createElement('a');"
                                "  link.append('Film ' + i);"
                                "  link.href = '/film';"
                                "  link.style = 'display: block; height: 100px';"
                                "  document.body.append(link); }"
                                "document.links[0].focus();";
    WebServer site;
    site.answer("/film", {200, "Film", {"Content-Type: text/html"}});
    WebHost host;
    // The links appear while parsing, at the load event or 300 ms later. In the later cases link
    // 37 doesn't exist yet when the page comes back, and each script also focuses the first link,
    // which the restored highlight has to outlast.
    for (const QByteArray &script : {QByteArray(addLinks), "onload = () => {" + QByteArray(addLinks) + '}',
                                     "setTimeout(() => {" + QByteArray(addLinks) + "}, 300)"}) {
        SCOPED_TRACE(script.toStdString());
        site.answer("/", {200, "<body><script>" + script + "</script>", {"Content-Type: text/html"}});
        host.open(site.url("/"));
        ASSERT_TRUE(host.waitFor("document.links.length === 40"));
        host.evaluate("document.links[37].focus()");
        // Link 37 starts about 3700 pixels down, far below the screen, so focusing it must scroll.
        ASSERT_TRUE(host.waitFor("scrollY > 0"));
        const QString scrollPosition = host.evaluate("scrollY");
        host.press(GOGI_KEY_ENTER);
        host.take(GOGI_EVENT_LOADING_FINISHED);
        ASSERT_EQ(host.evaluate("location.pathname"), "/film");
        op_prev_page(host.window);
        host.take(GOGI_EVENT_LOADING_FINISHED);
        EXPECT_TRUE(host.waitFor("document.activeElement === document.links[37]"));
        EXPECT_TRUE(host.waitFor("scrollY === " + scrollPosition));
    }
}

TEST(Loading, APictureThatNeverComesHoldsNothingUp)
{
    WebServer site;
    site.hang("/pixel.png");
    WebHost host;
    EXPECT_EQ(
        host.show("<body style='background: #123456'><img src=" + site.url("/pixel.png").toUtf8() + '>'),
        GOGI_LOAD_DONE);
    EXPECT_TRUE(host.waitForPixel(1270, 710, 0xff123456));
    // The load event still waits for the picture, so the state isn't complete. The finish was thus
    // reported without it.
    EXPECT_EQ(host.evaluate("document.readyState"), "interactive");
}

TEST(Loading, HistoryIconViewportZoomAndUserAgent)
{
    WebServer site;
    site.answer("/one",
                {200,
                 "<meta name=viewport content='initial-scale=1, width=980'><link rel=icon href=i.png>",
                 {"Content-Type: text/html"}});
    site.answer("/two", {200, "<a href=/one target=_blank autofocus>again</a>", {"Content-Type: text/html"}});
    WebHost host;
    // The extension ends up inside the brackets of the user agent and the suffix at its very end.
    // Both are set before the window that is to use them is created.
    op_set_uastring_extension(host.opera, "Box");
    op_set_uastring_suffix(host.opera, ",VelmoTv/2.4.0 (Velmo, tarnel, wired)");
    // This replaces host.window, so the calls below that pass it act on the new window.
    op_create_window(host.opera, &host.window, nullptr, host.screen);
    op_set_focus(host.window);
    host.open(site.url("/one"));
    EXPECT_EQ(host.evaluate("navigator.userAgent"), site.requests().first().headers["user-agent"]);
    EXPECT_THAT(
        site.requests().first().headers["user-agent"].toStdString(),
        testing::MatchesRegex(R"(Mozilla/5.0 \([^)]*; Box\).*,VelmoTv/2.4.0 \(Velmo, tarnel, wired\))"));
    EXPECT_EQ(host.take(GOGI_EVENT_VIEWPORT_WIDTH).data.viewportWidth, 980);
    const char *icon = nullptr;
    ASSERT_EQ(op_get_document_icon_url(host.window, &icon), GOGI_OK);
    EXPECT_EQ(icon, site.url("/i.png"));
    op_set_zoom(host.window, 200);
    // The screen is 1280 by 720. Zoom 200 halves the page's width to 640, and two thirds widens it
    // to 1920 by 1080.
    EXPECT_TRUE(host.waitFor("innerWidth === 640"));
    op_set_zoom(host.window, 100.0 * 1280 / 1920);
    EXPECT_TRUE(host.waitFor("innerWidth === 1920 && innerHeight === 1080"));

    host.open(site.url("/two"));
    // This page names no icon, and the one of the page before must not be handed out for it.
    EXPECT_NE(op_get_document_icon_url(host.window, &icon), GOGI_OK);
    // Older history events are dropped, since the newest tells what is possible now.
    while (host.count(GOGI_EVENT_HISTORY) > 1)
        host.take(GOGI_EVENT_HISTORY);
    EXPECT_TRUE(host.take(GOGI_EVENT_HISTORY).data.canGoBack);
    for (const auto &[step, path] :
         {std::pair{&op_prev_page, "/one"}, {op_next_page, "/two"}, {op_reload, "/two"}}) {
        step(host.window);
        host.take(GOGI_EVENT_LOADING_FINISHED);
        EXPECT_EQ(host.evaluate("location.pathname"), path);
    }
    // A link for a new window opens in this one.
    ASSERT_TRUE(host.waitFor("document.activeElement.localName === 'a'"));
    host.press(GOGI_KEY_ENTER);
    host.take(GOGI_EVENT_LOADING_FINISHED);
    EXPECT_EQ(host.evaluate("location.pathname"), "/one");
}

TEST(Loading, AFailureShowsAPageInTheUsersLanguageThatCanTryAgainOrLeave)
{
    writeFile("/tmp/home/current.lng", readFile("/opt/velmo/browser/opera_dir/locale/es.lng"));
    qputenv("OPERA_HOME", "/tmp/home");
    WebHost host;
    EXPECT_EQ(host.open("/tmp/missing/index.html"), GOGI_LOAD_FAILED);
    EXPECT_EQ(host.back(), GOGI_BACK_WARNS);
    // Nothing listens on this port until the server below starts, so the first try fails and the
    // button on the error page can succeed.
    EXPECT_EQ(host.open("http://127.0.0.1:8099/"), GOGI_LOAD_FAILED);
    EXPECT_EQ(host.evaluate("document.querySelector('h1').textContent"), "No se puede acceder a esta página");

    WebServer site(QUrl("http://127.0.0.1:8099"));
    site.answer("/", {200, "<title>back</title>", {"Content-Type: text/html"}});
    ASSERT_TRUE(host.waitFor("document.activeElement.localName === 'button'"));
    host.press(GOGI_KEY_ENTER);
    EXPECT_EQ(host.take(GOGI_EVENT_LOADING_FINISHED).data.loadStatus, GOGI_LOAD_DONE);
    EXPECT_EQ(host.evaluate("[document.title, navigator.language]"), "back,es");

    // It isn't the network's fault, so the host takes this for a page.
    site.answer("/book", {200, "PK", {"Content-Type: application/epub+zip"}});
    // The server did answer, so the load counts as done although the page shown is the browser's
    // own.
    EXPECT_EQ(host.open(site.url("/book")), GOGI_LOAD_DONE);
    EXPECT_EQ(host.evaluate("document.querySelector('h1').textContent"),
              "Este tipo de página no se puede mostrar");
}

TEST(Loading, WhatAPageStoresAsItIsLeftOutlastsTheEngine)
{
    qputenv("OPERA_HOME", "/tmp/home");
    writeFile("/tmp/home/opera.ini", "[User Prefs]\nHome URL=http://example.org/\n");
    {
        WebHost host;
        const char *home = nullptr;
        ASSERT_EQ(op_get_pref(host.opera, "User Prefs", "Home URL", &home), GOGI_OK);
        EXPECT_STREQ(home, "http://example.org/");
        host.show("<script>onpagehide = () => { localStorage.farewell = 'yes' }</script>");
    }
    // The page is left when the host is destroyed at the end of the block. The data may reach the
    // disk later, so the search is repeated until grep finds the key.
    EXPECT_TRUE(waitUntil([] { return std::system("grep -rq farewell /tmp/home/data") == 0; }));
}

TEST(Loading, APagesDatabaseTakesFiles)
{
    qputenv("OPERA_HOME", "/tmp/home");
    WebHost host;
    host.show("");
    // The file is read back in a second transaction, after the first has completed, so it comes
    // from what was stored. A refused write aborts the first one and fails the promise.
    EXPECT_EQ(host.evaluate(R"(await new Promise((done, fail) => {
        indexedDB.open('pictures').onupgradeneeded = ({ target: { result, transaction } }) => {
            result.createObjectStore('all').put(new Blob(['picture']), 1)
            transaction.oncomplete = () => {
                result.transaction('all').objectStore('all').get(1).onsuccess = ({ target }) => done(target.result.text())
            }
            transaction.onabort = () => fail('It was refused')
        }
    }))"),
              "picture");
}

} // namespace
