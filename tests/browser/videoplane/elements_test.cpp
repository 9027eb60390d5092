// A page's media elements, through the engine and the backend to the television's picture and sound.

#include <media.h>
#include <support/webserver.h>
#include <television/television.h>
#include <webhost/webhost.h>

#include <QFile>
#include <QTimer>

extern "C" {
// Defined here under its C name, for the code linked into this test to set.
char videoIsPlaying;
}

using namespace velmo;
using namespace velmo::test;

namespace {

// Put before the HTML of each page that show() loads. Media events do not bubble, so the listeners
// on the window capture them. Repeats in a row are logged once, and next() makes a promise of an
// element's next event, which evaluate() can wait for.
constexpr char logging[] = R"(<body style="margin: 0; background: #246"><script>
    log = [];
    for (const name of ['loadedmetadata', 'play', 'playing', 'pause', 'seeking', 'seeked', 'ended', 'error'])
        addEventListener(name, event => log.at(-1) === name || log.push(name), true);
    next = (element, name) => new Promise(resolve => element.addEventListener(name, resolve, { once: true }));
</script>)";
// The body's #246 with full alpha. Where a film shows through, the page's pixel is 0 instead.
constexpr QRgb page = 0xff224466;

/// As WAV.
QByteArray tone(int hertz, double seconds)
{
    QByteArray file;
    QDataStream stream(&file, QIODevice::WriteOnly);
    stream.setByteOrder(QDataStream::LittleEndian);
    // One channel of 16 bits, so each sample takes two bytes. Zero seconds leave a valid header
    // without any sound.
    const auto count = quint32(seconds * media::Sound::rate);
    stream.writeRawData("RIFF", 4);
    // Counts everything after these first eight bytes: 4 for WAVE, 24 for the format chunk, 8 for
    // the data chunk's head, then the samples.
    stream << quint32(36 + 2 * count);
    stream.writeRawData("WAVEfmt ", 8);
    stream << quint32(16) << quint16(1) << quint16(1) << quint32(media::Sound::rate)
           << quint32(2 * media::Sound::rate) << quint16(2) << quint16(16);
    stream.writeRawData("data", 4);
    stream << 2 * count;
    // About a quarter of full scale, which leaves room to mix several tones.
    for (quint32 i = 0; i < count; ++i)
        stream << qint16(8000 * std::sin(2 * M_PI * hertz * i / media::Sound::rate));
    return file;
}

struct Elements : testing::Test {
    // The files are copied into the app's folder because a local page may not play one from
    // elsewhere, as APageGetsNoFileThatIsNotItsOwn shows.
    Elements()
    {
        for (const QString name : {"h264-aac.mp4", "short.mp4", "song.mp3", "short.mp3"})
            writeFile(WebHost::appFolder + ("/" + name), readFile(media::path(name)));
    }

    void show(const QByteArray &html) { host.show(logging + html); }

    // Declared before the host, so it starts first and outlives it.
    Server server;
    WebHost host;
};

TEST_F(Elements, AFilmPlaysPausesAndSeeksInsideItsElement)
{
    // The element is 640 by 440 at (100, 100). A 16:9 film fills its width at a height of 360, so
    // (440 - 360) / 2 = 40 lines stay black above it and it begins at y = 140.
    const QRect place(100, 140, 640, 360);
    show(
        R"(<video id=film src=h264-aac.mp4 width=640 height=440 style="margin: 100px; background: #000"></video>
            <div style="position: absolute; left: 0; top: 400px; width: 400px; height: 9px; background: #0008">)");
    ASSERT_TRUE(host.waitFor("film.readyState"));
    EXPECT_EQ(host.evaluate("[film instanceof HTMLVideoElement, film.paused, Math.round(film.duration)]"),
              "true,true,12");
    EXPECT_TRUE(host.waitForPixel(400, 300, 0xff000000));
    EXPECT_FALSE(videoIsPlaying);

    host.evaluate("film.play()");
    EXPECT_TRUE(media::waitForTime(0, 11000, place));
    EXPECT_TRUE(media::waitForTone(media::secondTrackTone));
    // The first pixel of the film is see-through, while the one above it still has the element's
    // black background.
    EXPECT_TRUE(host.waitForPixel(100, 140, 0, 0));
    EXPECT_TRUE(host.waitForPixel(100, 139, 0xff000000));
    EXPECT_TRUE(host.waitForPixel(300, 405, 0x88000000)) << "What lies over the film keeps its alpha";
    // Clearing the flag and seeing it return shows that it is set again and again during play, not
    // just once at the start.
    EXPECT_TRUE(__atomic_exchange_n(&videoIsPlaying, 0, __ATOMIC_RELAXED));
    EXPECT_TRUE(waitUntil([] { return videoIsPlaying; }));

    // The listener is added after the seek begins but before the script ends, so it cannot miss
    // the event.
    host.evaluate("film.pause(), film.currentTime = 7.5, next(film, 'seeked')");
    EXPECT_TRUE(media::waitForTime(7440, 7560, place));
    EXPECT_TRUE(media::waitForTone(0));
    EXPECT_EQ(host.evaluate("[film.currentTime, film.videoWidth, film.videoHeight]"), "7.5,320,180");

    // The screen has the film's shape, so no black is left and even the corner is see-through.
    host.evaluate("film.style = 'position: fixed; inset: 0; width: 100%; height: 100%'");
    EXPECT_TRUE(media::waitForTime(7440, 7560));
    EXPECT_TRUE(host.waitForPixel(1279, 0, 0, 0));
    host.evaluate("film.hidden = true, film.style.display = 'none'");
    EXPECT_TRUE(tv::waitForState("window.visible", false));
    EXPECT_TRUE(host.waitForPixel(1279, 0, page));

    // Starts one second before the end of the 12, with the element hidden: a film needs no window
    // to run to its end.
    host.evaluate("film.currentTime = 11, film.play(), next(film, 'ended')");
    EXPECT_EQ(host.evaluate("[film.ended, film.paused, film.currentTime === film.duration]"),
              "true,true,true");
    // play is called while the second seek is still under way, so it stands between seeking and
    // seeked. The end brings a pause before ended.
    EXPECT_EQ(host.evaluate("log"),
              "loadedmetadata,play,playing,pause,seeking,seeked,seeking,play,playing,seeked,pause,ended");
}

TEST_F(Elements, OneThatPlaysTakesTheDecodersAndALeftPageGivesThemBack)
{
    // The first source is passed over and the second does not exist, so the third must be chosen.
    show("<video id=film autoplay loop><source src=a.webm type=video/webm><source src=missing.mp4>"
         "<source src=short.mp4 type='video/mp4; codecs=\"avc1\"'></video>");
    // Nothing on the page seeks, so this event can only come from the jump back to the start.
    ASSERT_TRUE(host.waitFor("log.includes('seeked')")) << "It has looped";
    EXPECT_EQ(host.evaluate("[film.currentSrc, film.clientWidth, film.clientHeight]"),
              "file:///tmp/app/short.mp4,320,180");

    // The song takes over, so the page's background replaces the film's picture. Starting at 6
    // tells whether a position set before loading is kept.
    host.evaluate("song = new Audio('song.mp3'), song.currentTime = 6, song.play()");
    EXPECT_TRUE(host.waitFor("song.currentTime > 7"));
    EXPECT_TRUE(waitUntil([] { return media::listen().second() >= 6; }));
    EXPECT_TRUE(host.waitForPixel(100, 100, page));

    // Now the other way round: the film gets its picture back and the song is paused.
    host.evaluate("film.play()");
    EXPECT_TRUE(host.waitForPixel(100, 100, 0));
    EXPECT_EQ(host.evaluate("song.paused"), "true");
    // Leaving the page must both hide the window and silence the sound, without any call from the
    // page.
    show("");
    EXPECT_TRUE(tv::waitForState("window.visible", false));
    EXPECT_TRUE(media::waitForTone(0));
}

TEST_F(Elements, KeepToWhatPlayersExpectOfThem)
{
    // Each case is a page and a condition that must come true on it. They cover, among others, a
    // position set before load(), a start time in the address, a source added after the others
    // failed, a shadow root, and a film removed while it plays, which must pause.
    const struct {
        QByteArray html;
        QString expected;
    } cases[] = {
        {"<video id=film src=h264-aac.mp4><script>film.currentTime = 7; film.load(); film.play()</script>",
         "film.currentTime > 7"},
        {"<video id=film src=h264-aac.mp4#t=0:06,10 autoplay>", "film.currentTime > 6"},
        {"<video id=film muted>", "film.muted"},
        {"<video><track id=text src=text.vtt default></video>",
         "text.track.mode && text.track === text.track"},
        {"", "'canPlayType' in document.createElement('video')"},
        {"<audio id=click autoplay src=data:audio/mpeg;base64," +
             readFile(media::path("short.mp3")).toBase64() + ">",
         "click.ended"},
        {"<p id=box><script>box.attachShadow({ mode: 'open' }).innerHTML = '<video src=short.mp4 autoplay>'"
         "</script>",
         "box.shadowRoot.firstChild.currentTime > 0"},
        {"<video id=film src=short.mp4><script>film.onabort = () => { film.id = 'free' };"
         "film.onloadeddata = () => { film.removeAttribute('src'); film.load() }</script>",
         "free.networkState === 0"},
        {"<video id=film autoplay><source src=missing.mp4></video><script>film.onerror = () =>"
         "film.append(Object.assign(document.createElement('source'), { src: 'short.mp4' }))</script>",
         "film.currentTime > 0 && !film.error"},
        {"<p id=splash>0%</p><p id=box><script>splash.textContent = '100%'; splash.remove();"
         "box.innerHTML = '<video id=film src=short.mp4 autoplay>'</script>",
         "film.currentTime > 0"},
        {"<p id=player><video id=film src=short.mp4 autoplay loop></video><span>Film</span></p><script>"
         "removed = film; film.onplaying = () => { film.nextSibling.textContent = 'Bye'; player.remove() }"
         "</script>",
         "!removed.isConnected && removed.paused"},
    };
    for (const auto &[html, expected] : cases) {
        show(html);
        EXPECT_TRUE(host.waitFor(expected)) << html.constData();
    }
}

TEST_F(Elements, AGamesSoundsAllLoadAndPlayOverItsMusic)
{
    writeFile("/tmp/app/low.wav", tone(660, 2));
    writeFile("/tmp/app/high.wav", tone(1320, 2));
    // Twelve sounds: three long ones and nine copies of a short one. The listeners are added in
    // the same script that calls load(), so no event can come before them.
    show("<script>sounds = ['song.mp3', 'low.wav', 'high.wav', ...Array(9).fill('short.mp3')].map(name => {"
         "const sound = new Audio(name); sound.load(); return sound });"
         "loaded = Promise.all(sounds.map(sound => next(sound, 'canplaythrough')))</script>");
    EXPECT_EQ(host.evaluate("loaded.then(() => 'loaded')"), "loaded");
    host.evaluate("[music, low, high] = sounds, music.play(), low.play(), high.play()");
    EXPECT_TRUE(waitUntil([] {
        // The weakest of the three tones must still be clear, so all of them have to sound at the
        // same time.
        const std::vector<float> heard = media::listen().left;
        return std::min({media::strength(heard, media::firstTrackTone), media::strength(heard, 660),
                         media::strength(heard, 1320)}) > 0.05;
    }));
    EXPECT_TRUE(host.waitFor("low.ended && high.ended"));
    // The two tones last two seconds each, and their end must not stop the music.
    EXPECT_EQ(host.evaluate("music.paused"), "false");
    EXPECT_TRUE(media::waitForTone(media::firstTrackTone));
}

TEST_F(Elements, AGamesSoundsDoNotKeepTheViewersNextSongFromStarting)
{
    show("<script>sound = new Audio('short.mp3')</script>");
    host.evaluate("sound.play(), next(sound, 'ended')");
    EXPECT_EQ(host.evaluate("sound.ended"), "true");
    // A short sound has played to its end and the flag was never left set, unlike with a film.
    EXPECT_FALSE(videoIsPlaying);
}

TEST_F(Elements, ASoundThatHadToMakeRoomLoadsAgainToPlay)
{
    writeFile("/tmp/app/click.wav", tone(660, 0.1));
    // 250 sounds of a tenth of a second each. All must report that they are loaded, and then the
    // first of them must still play to its end.
    show("<script>clicks = Array.from({ length: 250 }, () => new Audio('click.wav'));"
         "loaded = Promise.all(clicks.map(click => next(click, 'canplaythrough')))</script>");
    EXPECT_EQ(host.evaluate("loaded.then(() => 'loaded')"), "loaded");
    EXPECT_EQ(host.evaluate("clicks[0].play(), next(clicks[0], 'ended').then(() => clicks[0].ended)"),
              "true");
}

TEST_F(Elements, ASoundThatMakesRoomMayBePlayedAgainWhileItReturns)
{
    writeFile("/tmp/app/click.wav", tone(660, 0.1));
    WebServer site;
    site.handle("/slow.wav", [](const HttpRequest &, QTcpSocket *socket) {
        // The socket is the timer's context, so nothing is sent if the connection has gone by
        // then.
        QTimer::singleShot(300, socket, [socket] { HttpResponse{200, tone(660, 1)}.send(socket); });
    });
    show("");
    // The slow sound starts and 250 others crowd it. The two awaits let pending promises run, but
    // no timers. The loop then holds the page's thread for two seconds, after which play() is
    // called in nine separate turns. The last promise must be kept, and if it fails the answer is
    // the error's message.
    EXPECT_EQ(host.evaluate("(async () => {"
                            "    const slow = new Audio('" +
                            site.url("/slow.wav") +
                            "');"
                            "    await next(slow, 'canplaythrough');"
                            "    slow.play();"
                            "    others = Array.from({ length: 250 }, () => new Audio('click.wav'));"
                            "    await null, await null;"
                            "    for (const end = Date.now() + 2000; Date.now() < end;);"
                            "    for (let i = 0; i < 9; ++i)"
                            "        await new Promise(done => setTimeout(done)), slow.play();"
                            "    return slow.play().then(() => 'plays', error => error.message);"
                            "})()"),
              "plays");
}

TEST_F(Elements, WhatIsMissingOrNoSoundFailsBeforeAndAfterItIsToPlay)
{
    writeFile("/tmp/app/text.mp3", QByteArray(5000, 'x'));
    // Only a header, as the tone lasts zero seconds.
    writeFile("/tmp/app/empty.wav", tone(660, 0));
    show("");
    for (const QString name : {"missing.mp3", "text.mp3", "empty.wav"}) {
        // Code 4 is the standard's answer for a source that is not supported, given alike for a
        // missing file, noise and an empty sound.
        EXPECT_EQ(host.evaluate("sound = new Audio('" + name +
                                "'), next(sound, 'error').then(() => sound.error.code)"),
                  "4")
            << qPrintable(name);
        // First the sound that has already failed, then a new one that is told to play before its
        // failure is known. Both promises must be refused in the same way.
        for (const QString &late : {QString("sound"), "new Audio('" + name + "')"})
            EXPECT_EQ(host.evaluate(late + ".play().then(() => 'plays', error => error.name)"),
                      "NotSupportedError")
                << qPrintable(name);
    }
}

TEST_F(Elements, AFilmGoesOnAfterALongSound)
{
    show("<video id=film src=h264-aac.mp4 autoplay></video>");
    ASSERT_TRUE(host.waitFor("film.currentTime > 1"));
    // The film loses its picture to the song but does not count as paused, so the page sees no
    // change of its state.
    host.evaluate("song = new Audio('song.mp3'), song.currentTime = 10, song.play()");
    EXPECT_TRUE(host.waitForPixel(100, 100, page));
    EXPECT_EQ(host.evaluate("film.paused"), "false");
    EXPECT_TRUE(host.waitFor("song.ended"));
    // Goes on from beyond the first second, where it was interrupted, instead of from the start.
    EXPECT_TRUE(media::waitForTime(1000, 11000, {0, 0, 320, 180}));
    // A film paused before the song begins must not be started by the song's end.
    EXPECT_EQ(
        host.evaluate(
            "film.pause(), song.currentTime = 10, song.play(), next(song, 'ended').then(() => film.paused)"),
        "true");
}

TEST_F(Elements, AFilmGoesOnAfterAKeysClick)
{
    show("<video id=film src=h264-aac.mp4 autoplay style='position: fixed; inset: 0; width: 100%; height: "
         "100%'>");
    ASSERT_TRUE(media::waitForTime(1000, 11000));
    // Unlike the song above, the click is short, and the full-screen film must be running again by
    // itself after it.
    host.evaluate("click = new Audio('short.mp3'), click.play()");
    EXPECT_EQ(host.evaluate("film.paused"), "false");
    EXPECT_TRUE(host.waitFor("click.ended && film.currentTime > 3"));
    EXPECT_TRUE(media::waitForTime(3000, 11000));

    // First the film is paused while the click plays, then the click plays over a film that is
    // already paused. In both the picture must return, but the film must not run on.
    for (const char *key :
         {"click.play(), film.pause(), next(click, 'ended')", "click.play(), next(click, 'ended')"}) {
        host.evaluate(key);
        EXPECT_TRUE(media::waitForTime(3000, 11960)) << "Its picture stands still";
        EXPECT_EQ(host.evaluate("film.paused"), "true");
    }
}

TEST_F(Elements, AFilmThatAClickedKeyOpensStartsByItself)
{
    const QByteArray open = "document.body.append(Object.assign(document.createElement('video'),"
                            "{ id: 'film', src: 'short.mp4', autoplay: true }))";
    // Once the film is added when the click has begun to play, once just before the click starts.
    // Neither order may keep autoplay from working.
    for (const QByteArray &key : {"click.play().then(() => " + open + ")", open + ", click.play()"}) {
        show("<script>click = new Audio('short.mp3')</script>");
        host.evaluate(key);
        EXPECT_TRUE(host.waitFor("click.ended && film.currentTime > 0")) << key.constData();
    }
}

TEST_F(Elements, ASoundPlaysAgainWhileItEnds)
{
    show("");
    host.evaluate("click = new Audio('short.mp3'), click.play()");
    // The loop blocks the page for 1.5 seconds, so if the click runs out meanwhile, the page hears
    // of it only afterwards, when it has already been rewound and started again. It must still
    // reach its end.
    host.evaluate("(() => { for (const end = Date.now() + 1500; Date.now() < end;); })(),"
                  "click.currentTime = 0, click.play()");
    EXPECT_TRUE(host.waitFor("click.ended"));
}

TEST_F(Elements, ThePlayKeyPausesAndPlaysWhetherThePageKnowsItOrNot)
{
    // The page ignores the key, handles it itself, plays a sound on it, or keeps it from
    // spreading. The result must be the same each time.
    for (const char *handler :
         {"", "event.key === 'MediaPlayPause' && (film.paused ? film.play() : film.pause())",
          "new Audio('short.mp3').play()", "event.stopPropagation()"}) {
        show(QByteArray("<body onkeydown=\"") + handler + "\"><video id=film src=h264-aac.mp4></video>");
        // Compares the whole log, so nothing may have played before the key is tried.
        ASSERT_TRUE(host.waitFor("String(log) === 'loadedmetadata'"));
        host.evaluate("film.play()");
        host.press(GOGI_KEY_PLAY_PAUSE);
        EXPECT_TRUE(host.waitFor("film.paused"));
        host.press(GOGI_KEY_PLAY_PAUSE);
        EXPECT_TRUE(host.waitFor("!film.paused && film.currentTime > 1"));
        // Exactly one pause and one new start. If the page and the host both acted on one key,
        // there would be more entries or the film would not change its state.
        EXPECT_EQ(host.evaluate("log"), "loadedmetadata,play,playing,pause,play,playing") << handler;
    }
    show("<video id=film src=h264-aac.mp4></video>");
    ASSERT_TRUE(host.waitFor("String(log) === 'loadedmetadata'"));
    host.press(GOGI_KEY_PLAY_PAUSE);
    EXPECT_TRUE(host.waitFor("film.currentTime > 0")) << "It hasn't played yet";
}

TEST_F(Elements, BackLeadsOutOfAFilmThatAnswersOnlyWithItsControls)
{
    constexpr auto stays = GOGI_BACK_STAYS, warns = GOGI_BACK_WARNS, leaves = GOGI_BACK_LEAVES;
    // The results of pressing Back again and again. Showing the bar twice changes nothing the
    // second time, so that press leaves; a toggle changes something each time, so it stays. In the
    // last case the second press removes the film, and the third finds nothing left to change and
    // warns anew.
    const std::pair<const char *, std::vector<GOGI_Back>> cases[] = {
        {"bar.hidden = false", {warns, leaves}},
        {"bar.hidden = !bar.hidden", {warns, stays}},
        {"bar.hidden ? bar.hidden = false : film.remove()", {warns, stays, warns}},
    };
    for (const auto &[answer, leads] : cases) {
        show(QByteArray("<style>* { position: fixed; left: 0 } video { width: 100vw; height: 100vh }</style>"
                        "<video id=film src=h264-aac.mp4></video><p id=bar hidden style='width: 100vw; "
                        "background: red'>Controls"
                        "<script>onkeydown = () => { ") +
             answer + " }</script>");
        host.evaluate("film.play()");
        // The film must be on the screen before the first Back.
        ASSERT_TRUE(host.waitForPixel(640, 360, 0));
        for (GOGI_Back expected : leads)
            EXPECT_EQ(host.back(), expected) << answer;
    }
}

TEST_F(Elements, AFilmFromTheNetworkInAFrameComesWithCookiesAndInRanges)
{
    // At a constant 3 Mbit/s the 12 seconds take about 4.5 MB, spread evenly. Second 9 then lies
    // about three quarters into the file, which is why the furthest request must start beyond the
    // middle.
    const QByteArray film =
        readFile(media::make({"/tmp/large.mp4", "12",        "320x180@25", "1",  "-c:v",     "libx264",
                              "-preset",        "ultrafast", "-g",         "25", "-b:v",     "3M",
                              "-minrate",       "3M",        "-maxrate",   "3M", "-bufsize", "1M",
                              "-nal-hrd",       "cbr",       "-c:a",       "aac"}));
    WebServer site;
    site.answer("/",
                {200,
                 "<body style='margin: 0'><video src=moved autoplay width=640 height=360></video>"
                 "<script>onmessage = e => { document.querySelector('video').currentTime = e.data }</script>",
                 {"Content-Type: text/html", "Set-Cookie: ticket=1"}});
    site.redirect("/moved", "film");
    bool takesRanges = true;
    qint64 furthest = 0;
    site.handle("/film", [&](const HttpRequest &request, QTcpSocket *socket) {
        // A header such as bytes=1000- gives 1000: six characters are cut from the front and the
        // dash from the end.
        const qint64 from = takesRanges ? request.headers["range"].mid(6).chopped(1).toLongLong() : 0;
        furthest = std::max(furthest, from);
        const QString range =
            QString("Content-Range: bytes %1-%2/%3").arg(from).arg(film.size() - 1).arg(film.size());
        // Without the page's cookie the film is refused, even after the redirect. When ranges are
        // off, the whole file is sent with 200 whatever was asked for.
        const int status = request.headers["cookie"] != "ticket=1" ? 403 : takesRanges ? 206 : 200;
        HttpResponse{status, film.mid(from), {range.toUtf8()}}.send(socket);
    });
    host.open(site.url());
    for (bool ranges : {true, false}) {
        takesRanges = ranges;
        // The frame's margins put its content at (200, 100), and the film's window must follow
        // that offset.
        const QRect place(200, 100, 640, 360);
        show("<iframe width=700 height=400 style='margin: 100px 200px; border: 0' src=" +
             site.url().toUtf8() + "></iframe>");
        EXPECT_TRUE(media::waitForTime(0, 7000, place));
        // The framed page is from another origin, so the seek is asked for by message instead of
        // by reaching into it.
        host.evaluate("frames[0].postMessage(9, '*')");
        EXPECT_TRUE(media::waitForTime(9000, 12000, place));
        EXPECT_TRUE(host.waitForPixel(201, 101, 0));
    }
    EXPECT_GT(furthest, film.size() / 2);
}

TEST_F(Elements, AServersSmallFileIsFetchedOnceUnlessItMayChange)
{
    WebServer site;
    site.answer("/", {200, "", {"Content-Type: text/html"}});
    std::map<QString, int> requests;
    for (const QByteArray header :
         {"Last-Modified: Tue, 01 Dec 2020 10:00:00 GMT", "Cache-Control: max-age=1"}) {
        const QString path = "/" + header.left(4);
        // The header and path are copied because they end with each round of the loop, while the
        // handler is called later.
        site.handle(path, [&, header, path](const HttpRequest &, QTcpSocket *socket) {
            ++requests[path];
            HttpResponse{200, readFile(media::path("short.mp3")), {header}}.send(socket);
        });
    }
    host.open(site.url());
    // The paths are the first four letters of each header, taken relative to the site's page.
    for (const QString path : {"Last", "Last", "Cach", "Cach"})
        EXPECT_EQ(host.evaluate("new Audio('" + path + "').play().then(() => 'plays')"), "plays");
    // An old modification date lets the second sound reuse the first one's file. One that is only
    // good for a second is fetched anew each time.
    EXPECT_EQ(requests["/Last"], 1);
    EXPECT_EQ(requests["/Cach"], 2);
}

TEST_F(Elements, APageGetsNoFileThatIsNotItsOwn)
{
    WebServer site;
    site.answer("/", {200, "", {"Content-Type: text/html"}});
    site.answer("/text", {200, QByteArray(50000, 'x')});
    site.redirect("/detour", "file:///tmp/app/song.mp3");
    const QString attempt = "new Audio('%1').play().then(() => 'plays', error => error.name)";
    show("");
    EXPECT_EQ(host.evaluate(attempt.arg("song.mp3")), "plays");
    // A local file outside the app's folder, a text from the server, and a redirect to the very
    // song that plays when asked for directly.
    for (const QString &url : {"file://" + media::path("song.mp3"), site.url("/text"), site.url("/detour")})
        EXPECT_EQ(host.evaluate(attempt.arg(url)), "NotSupportedError") << qPrintable(url);

    host.evaluate("location = '" + site.url() + "'");
    // Without waiting for the new page, the last attempt could still run in the old one, which may
    // play this file.
    ASSERT_EQ(host.take(GOGI_EVENT_LOADING_FINISHED).data.loadStatus, GOGI_LOAD_DONE);
    // For a page from the network even the app's own files are out of reach.
    EXPECT_EQ(host.evaluate(attempt.arg("file:///tmp/app/song.mp3")), "NotSupportedError");
}

} // namespace
