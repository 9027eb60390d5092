// Files and live streams over HTTP.

#include "streamtest.h"

#include "video/inputs/network/playerinputipnexus.h"

#include <support/logcapture.h>

#include <QElapsedTimer>

#include <future>
#include <thread>

using namespace velmo;
using namespace velmo::test;

namespace {

using Network = StreamTest;

} // namespace

TEST_F(Network, AFilePlaysAndSeeksWhereTheServerKnowsRanges)
{
    for (const char *name :
         {"h264-aac.mp4", "mpeg2-ac3.ts", "h264-flac.mkv", "h264-mp3.avi", "mpeg2-mp2.mpg"}) {
        SCOPED_TRACE(name);
        ASSERT_TRUE(open(web.serve(QString("/") + name, film(name), Manner().inBursts(40000, 20ms))));
        EXPECT_TRUE(player.seekable());
        EXPECT_NEAR(player.duration(), 12000, 200);
        EXPECT_TRUE(seeksTo(9000));
        EXPECT_TRUE(seeksTo(2000));
    }
    player.setPosition(11500);
    player.play();
    EXPECT_TRUE(ends());

    ASSERT_TRUE(
        open(web.serve("/overstated", film("mpeg2-ac3.ts"), Manner().doubleLength().refuseBehindEnd())));
    EXPECT_NEAR(player.duration(), 12000, 200);
    EXPECT_TRUE(seeksTo(9000));
}

TEST_F(Network, AFilePlaysFromAServerThatKnowsNoRanges)
{
    // The MP4 has its index at the end.
    for (const char *name : {"h264-aac.mp4", "mpeg2-ac3.ts", "h264-flac.mkv", "h264-mp3.avi", "song.flac"}) {
        SCOPED_TRACE(name);
        ASSERT_TRUE(open(web.serve(QString("/") + name, film(name), Manner().withoutRanges())));
        EXPECT_FALSE(player.seekable());
        EXPECT_TRUE(passes(200));
        EXPECT_TRUE(media::waitForTone(media::firstTrackTone));
    }
    for (const int status : {416, 406, 200}) {
        SCOPED_TRACE(status);
        const Manner manner = Manner().refuseRanges(status).inBursts(40000, 20ms);
        ASSERT_TRUE(open(web.serve("/film", film("mpeg2-ac3.ts"), manner)));
        EXPECT_FALSE(player.seekable()) << "whatever it promises";
    }
}

TEST_F(Network, AStreamWithoutLengthGoesThroughThePlaypump)
{
    ASSERT_EQ(run({"ffmpeg", "-i", media::path("song.m4a"), "-c", "copy", "/tmp/radio.aac"}).status, 0);
    for (const QString &path :
         {media::path("song.mp3"), QString("/tmp/radio.aac"), media::path("h264-ac3.m2ts")}) {
        SCOPED_TRACE(qPrintable(path));
        const QByteArray bytes = readFile(path);
        ASSERT_TRUE(open(web.serve("/live", bytes, Manner().withoutLength().stallAt(bytes.size() - 1))));
        EXPECT_FALSE(player.seekable());
        EXPECT_TRUE(passes(200));
        EXPECT_TRUE(media::waitForTone(media::firstTrackTone));
        EXPECT_TRUE(player.debugInfo().contains("Playpump"));
    }
    ASSERT_TRUE(open(web.serve("/live", film("short.mp3"), Manner().withoutLength())));
    EXPECT_TRUE(passes(600));
    EXPECT_TRUE(ends());
    ASSERT_TRUE(open(web.serve("/live", film("station.ogg"), Manner().withoutLength())));
    EXPECT_TRUE(passes(4500)) << "into the second song";
}

TEST_F(Network, AStationIsHeardSoonAlsoWhereItIsJoinedInTheMiddleOfAFrame)
{
    ASSERT_EQ(run({"ffmpeg", "-i", media::path("song.m4a"), "-c", "copy", "/tmp/radio.aac"}).status, 0);
    for (const QString &path : {media::path("song.mp3"), QString("/tmp/radio.aac")}) {
        SCOPED_TRACE(qPrintable(path));
        const QByteArray bytes = readFile(path);
        const Manner live = Manner().withoutLength().header("Content-Type: audio/mpeg");
        ASSERT_TRUE(open(web.serve("/radio", bytes.mid(bytes.size() / 3), live.stallAt(bytes.size() / 4))));
        EXPECT_TRUE(passes(200));
    }
}

TEST_F(Network, AFilmWithoutLengthGoesOnWhereItWasAfterAChangeOfTrackAndAMute)
{
    for (const char *name : {"h264-aac.ts", "h264-flac.mkv"}) {
        SCOPED_TRACE(name);
        ASSERT_TRUE(open(web.serve("/film", film(name), Manner().withoutLength())));
        ASSERT_TRUE(media::waitForTime(2000, 12000));
        auto start = std::chrono::steady_clock::now();
        start -= 1ms * media::timeOnScreen();
        const auto skipsNothing = [&] {
            const auto shown = 1ms * media::timeOnScreen();
            return shown < std::chrono::steady_clock::now() - start + 1s;
        };
        player.setAudioTrackByPos(1);
        EXPECT_TRUE(media::waitForTone(media::secondTrackTone));
        EXPECT_TRUE(media::waitForTime(2000, 12000));
        EXPECT_TRUE(skipsNothing());

        player.mute(true);
        EXPECT_TRUE(media::waitForTone(0));
        const int time = int(player.position());
        player.mute(false);
        EXPECT_TRUE(media::waitForTime(time - 200, 12000));
        EXPECT_TRUE(skipsNothing());
        EXPECT_TRUE(ends());
    }
}

TEST_F(Network, RadioThatRunsDryBuffersAndGoesOn)
{
    const QByteArray song = film("song.mp3");
    ASSERT_TRUE(open(web.serve("/radio", song, Manner().withoutLength().stallAt(song.size() / 4))));
    ASSERT_TRUE(waitUntil([&] { return player.buffering() && player.position() > 0; }));
    web.resume();
    EXPECT_TRUE(passes(3500));
    EXPECT_FALSE(player.buffering());
}

TEST_F(Network, ADownloadThatBreaksOffIsTakenUpAgainOrElseReported)
{
    const QByteArray song = film("short.mp3");
    const int half = song.size() / 2;
    for (const Manner &manner : {Manner().cutAt(half).times(2), Manner().withoutRanges().cutAt(half).times(2),
                                 Manner().lengthUntold().cutAt(half).times(1),
                                 Manner().stallAt(half).times(1), Manner().neverAnswer().times(1),
                                 Manner().doubleLength(), Manner().withoutRanges().doubleLength()}) {
        ASSERT_TRUE(open(web.serve("/song", song, manner)));
        EXPECT_TRUE(passes(700));
        EXPECT_TRUE(ends());
    }
    const auto breakOff = [&](const QByteArray &header) {
        return "HTTP/1.1 200 OK\r\n" + header + "Transfer-Encoding: chunked\r\n\r\nFFFFF\r\n" +
               song.left(half);
    };
    web.handle("/unmeasured", [=](const HttpRequest &, QTcpSocket *socket) {
        socket->write(breakOff("Accept-Ranges: bytes\r\n"));
        socket->disconnectFromHost();
        web.serve("/unmeasured", song);
    });
    ASSERT_TRUE(open(web.url("/unmeasured")));
    EXPECT_TRUE(passes(700));
    EXPECT_TRUE(ends());

    web.redirect("/moved", "/expiring");
    web.serve("/now", song);
    web.handle("/expiring", [=](const HttpRequest &, QTcpSocket *socket) {
        socket->write(breakOff("Accept-Ranges: bytes\r\n"));
        socket->disconnectFromHost();
        web.answer("/expiring", {404});
        web.redirect("/moved", "/now");
    });
    ASSERT_TRUE(open(web.url("/moved")));
    EXPECT_TRUE(passes(700));
    EXPECT_TRUE(ends());

    web.handle("/live", [=](const HttpRequest &, QTcpSocket *socket) {
        socket->write(breakOff(""));
        socket->disconnectFromHost();
    });
    ASSERT_TRUE(open(web.url("/live")));
    EXPECT_TRUE(heardUntil("NetworkError").endsWith("NoMedia NetworkError"));
    EXPECT_EQ(player.errorCause(), MediaError::ConnectionLost);
}

TEST_F(Network, AServerWithoutRangesMayRestWithoutSendingAllAgain)
{
    const QByteArray song = film("song.mp3");
    ASSERT_TRUE(open(web.serve("/song", song, Manner().withoutRanges().stallAt(song.size() / 2))));
    runFor(6s);
    web.resume();
    EXPECT_TRUE(passes(7000));
    EXPECT_EQ(web.count("/song"), 1);
}

TEST_F(Network, AFilmWhoseServerIsLostPlaysWhatItHasAndThenSaysSo)
{
    ASSERT_EQ(run({"ffmpeg", "-i", media::path("h264-aac.mp4"), "-c", "copy", "-movflags", "faststart",
                   "/tmp/film.mp4"})
                  .status,
              0);
    const QByteArray bytes = readFile("/tmp/film.mp4");
    ASSERT_TRUE(open(web.serve("/film", bytes, Manner().cutAt(bytes.size() / 4))));
    ASSERT_TRUE(passes(1000));
    EXPECT_TRUE(heardUntil("NetworkError").endsWith("NoMedia NetworkError"));
    EXPECT_EQ(player.errorCause(), MediaError::ConnectionLost);
}

TEST_F(Network, ASongLongerThanEstimatedIsNotOverWhenItsServerIsLost)
{
    ASSERT_EQ(run({"sh", "-c",
                   "part() { ffmpeg -i $0 -t $1 -b:a $2 -ac 1 -id3v2_version 0 -write_xing 0 -f mp3 -; };"
                   "(part 3 320k; part 5 32k) >/tmp/song",
                   media::path("song.wav")})
                  .status,
              0);
    const QByteArray song = readFile("/tmp/song");
    web.handle("/song", [=](const HttpRequest &request, QTcpSocket *socket) {
        const int from = request.headers["range"].mid(qstrlen("bytes=")).split('-')[0].toInt();
        const int lost = song.size() - 5000;
        const int tags = song.size() - 200;
        if (from >= lost && from < tags)
            return HttpResponse{503}.send(socket);
        const QString range = QString("Content-Range: bytes %1-%2/%3");
        const HttpResponse part{206, {}, {range.arg(from).arg(song.size() - 1).arg(song.size()).toLatin1()}};
        socket->write(part.head(song.size() - from) + song.mid(from, from < lost ? lost - from : -1));
        socket->disconnectFromHost();
    });
    ASSERT_TRUE(open(web.url("/song")));
    ASSERT_LT(player.duration(), 5000u);
    EXPECT_TRUE(heardUntil("NetworkError").endsWith("NoMedia NetworkError"));
}

TEST_F(Network, ASeekThatTheServerRefusesAgainstItsPromiseLeadsBack)
{
    const QByteArray bytes = readFile(media::make({"/tmp/film.mp4", "12", "320x180@25", "1", "-c:v", "mjpeg",
                                                   "-q:v", "2", "-c:a", "aac", "-movflags", "faststart"}));
    ASSERT_GT(bytes.size(), 1'000'000);
    for (const int status : {416, 206, 200}) {
        SCOPED_TRACE(status);
        StreamServer server;
        const Manner manner = Manner().refuseRanges(status).stallAt(bytes.size() / 2);
        ASSERT_TRUE(open(server.serve("/film", bytes, manner)));
        ASSERT_TRUE(passes(500));
        player.pause();
        const int time = int(player.position());
        player.setPosition(11000);
        EXPECT_TRUE(waitUntil([&] { return !player.seekable() && !player.seeking(); }));
        EXPECT_TRUE(media::waitForTime(time - 200, time + 200));
        server.resume();
        player.play();
        EXPECT_TRUE(ends());
    }
}

TEST_F(Network, EachFailureHasItsCause)
{
    StreamServer secure(QUrl("https://127.0.0.1"));
    const QString trusted = secure.serve("/song", film("song.mp3"));
    web.answer("/private", {401});
    web.answer("/busy", {503});
    web.redirect("/local", "file://" + media::path("song.mp3"));
    const std::pair<QString, MediaError::Cause> cases[] = {
        {"http://127.0.0.1:1/film", MediaError::NoAnswer},
        {"http://127.0.0.1:1/film.m3u8", MediaError::NoAnswer},
        {web.url("/missing"), MediaError::NotOnServer},
        {web.url("/private"), MediaError::RefusedByServer},
        {web.url("/busy"), MediaError::ServerFault},
        {web.url("/local"), MediaError::MissingOrDamaged},
        {web.serve("/dash.mpd", "<?xml version='1.0'?><MPD/>"), MediaError::UnsupportedFormat},
        {web.serve("/mp4.m3u8", "#EXTM3U\n#EXT-X-MAP:URI=\"init.mp4\"\n"), MediaError::UnsupportedFormat},
        {QString(trusted).replace("127.0.0.1", "localhost"), MediaError::UntrustedServer},
    };
    for (const auto &[url, cause] : cases)
        EXPECT_EQ(refusal(url), cause) << qPrintable(url);

    ASSERT_TRUE(open(trusted));
    player.onNetworkDown();
    EXPECT_TRUE(heardUntil("NetworkError").endsWith("NetworkError"));
    EXPECT_EQ(player.errorCause(), MediaError::NetworkDown);
}

TEST_F(Network, TheRequestIsEncodedAndTheAnswerIsRead)
{
    web.serve("/a b\r\nX: 1", film("song.mp3"), Manner().header("SCID.dlna.org: 12"));
    const LogCapture log;
    MediaItem item;
    item.setUrl(QUrl(web.url("/a b%0d%0aX: 1?lamp;=1&amp;b=2#part").replace("//", "//me:se%40cret@")));
    item.setUserAgent("Box/1");
    PlayerInputIPNexus input;
    auto opened = std::async(std::launch::async, [&] { return input.open(item); });
    ASSERT_TRUE(waitUntil([&] { return opened.wait_for(0s) == std::future_status::ready; }));
    ASSERT_EQ(opened.get(), MediaOpenResult::OpenSuccess);
    EXPECT_EQ(input.connectionId(), 12);

    const HttpRequest request = web.requests().first();
    EXPECT_EQ(request.url.query(), "lamp;=1&b=2");
    EXPECT_FALSE(request.headers.contains("x"));
    EXPECT_EQ(request.headers["authorization"], "Basic " + QByteArray("me:se@cret").toBase64());
    EXPECT_FALSE(log.contains("cret"));
    EXPECT_EQ(request.headers["user-agent"], "Box/1");
    EXPECT_EQ(request.headers["transfermode.dlna.org"], "Streaming");

    item.setUserAgent("Box\r\nX: 1");
    EXPECT_EQ(PlayerInputIPNexus().open(item), MediaOpenResult::OpenFailed);
}

TEST_F(Network, AStopEndsALoadThatHangsAtAnyStage)
{
    web.hang("/silent");
    web.hang("/silent.m3u8");
    web.serve("/slow", film("h264-aac.mp4"), Manner().stallAt(2000));
    web.serve("/slow.m3u8", "#EXTM3U\n#EXT-X-TARGETDURATION:2\n#EXTINF:2,\nsilent\n");
    for (const bool fromOtherThread : {false, true}) {
        for (const char *path : {"/silent", "/silent.m3u8", "/slow", "/slow.m3u8"}) {
            const int asked = web.count(path);
            player.openMedia(QUrl(web.url(path)));
            ASSERT_TRUE(waitUntil([&] { return web.count(path) > asked; }));
            runFor(30ms);
            QElapsedTimer timer;
            timer.start();
            fromOtherThread ? std::thread([&] { player.stop(); }).join() : player.stop();
            EXPECT_TRUE(heardUntil("OpenCanceled(suppressed)").endsWith("OpenCanceled(suppressed)")) << path;
            EXPECT_FALSE(timer.hasExpired(8000)) << "it has sat out a time limit: " << path;
        }
    }
}
