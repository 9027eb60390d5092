// Meant for the sanitizers:
//   tools/build --tsan && tools/box --tree build/tsan/velmo tests/playerstress_test

#include "../../client/video/stress.h"

#include <streamserver.h>

#include <QSemaphore>
#include <QThread>

using namespace velmo::test;

TEST_F(PlayerStress, FiveHundredRounds)
{
    stress(500);
}

TEST_F(PlayerStress, FiveHundredRoundsOfStreams)
{
    // On a thread of its own, since an open in sync mode holds this one.
    QSemaphore ready;
    // The thread owns the StreamServer and whatever it serves, because both live in the lambda,
    // which captures the test's own variables by reference.
    const std::unique_ptr<QThread> serving(QThread::create([&] {
        StreamServer web;
        const QByteArray song = readFile(media::path("song.mp3")),
                         film = readFile(media::path("h264-aac.ts"));
        const Manner live = Manner().withoutLength().inBursts(30000, 20ms);
        // A braced list is evaluated from left to right, so serveHls has run before
        // /tmp/hls/list.m3u8 is read. That playlist then loses its end mark, as a live one has
        // none, and its segment names gain "hls/" because it is now served from the root.
        urls = QStringList{
            web.serveHls("hls", media::path("h264-aac.ts")),
            web.serve("/master.m3u8", "#EXTM3U\n#EXT-X-STREAM-INF:BANDWIDTH=1\nhls/list.m3u8\n"
                                      "#EXT-X-STREAM-INF:BANDWIDTH=2\nhls/list.m3u8?high\n"),
            web.serve("/live.m3u8",
                      readFile("/tmp/hls/list.m3u8").replace("#EXT-X-ENDLIST", "").replace(",\n", ",\nhls/")),
            web.serve("/film.mp4", readFile(media::path("h264-aac.mp4")), Manner().inBursts(50000, 20ms)),
            web.serve("/plain.ts", film, Manner().withoutRanges()),
            web.serve("/cut.mp3", song, Manner().withoutLength().cutAt(9000)),
            web.serve("/radio", song, live),
            web.serve("/channel", film, live),
            web.url("/missing.m3u8"),
            "http://127.0.0.1:1/"};
        // Released only once urls is complete, so the test's thread cannot read a half-built list.
        ready.release();
        QEventLoop().exec();
    }));
    serving->start();
    ready.acquire();
    stress(500);
    serving->quit();
    // A QThread must have finished before it is destroyed, and the lambda still refers to ready.
    serving->wait();
}
