// HLS through its own input and, as a cloud recording, through an IP session.

#include "streamtest.h"

using namespace velmo;
using namespace velmo::test;

namespace {

class Hls : public StreamTest, public testing::WithParamInterface<bool> {
protected:
    testing::AssertionResult play(const QString &url)
    {
        MediaItem item;
        item.setUrl(QUrl(url));
        item.setZuvadAR(GetParam());
        return open(item);
    }

    const QString source = media::path("h264-aac.ts");
};

using HlsInput = StreamTest;

} // namespace

INSTANTIATE_TEST_SUITE_P(As, Hls, testing::Bool(),
                         [](const auto &info) { return info.param ? "Recording" : "Stream"; });

TEST_P(Hls, PlaysSeeksBothWaysChangesItsTrackAndEnds)
{
    writeFile("/tmp/film/key", "0123456789abcdef");
    writeFile("/tmp/keyinfo", "key\n/tmp/film/key\n");
    media::Recorder recorder;
    ASSERT_TRUE(play(web.serveHls("film", source, "-c copy -hls_key_info_file /tmp/keyinfo")));
    constexpr int toneOfFirstSecond = 1000;
    EXPECT_TRUE(waitUntil([&] { return media::strength(recorder.soFar().right, toneOfFirstSecond) > 0.005; }))
        << "the probed beginning is played too";
    recorder.stop();
    EXPECT_TRUE(player.isVideo() && player.seekable());
    EXPECT_NEAR(player.duration(), 12000, 100);
    EXPECT_TRUE(seeksTo(9000));
    EXPECT_TRUE(seeksTo(3400));

    player.setAudioTrackByPos(1);
    player.play();
    EXPECT_TRUE(media::waitForTone(media::secondTrackTone));
    EXPECT_TRUE(media::waitForTime(3400, 10000));
    player.setPosition(11000);
    EXPECT_TRUE(ends());
}

TEST_P(Hls, ThePositionRunsEvenlyOverADiscontinuity)
{
    web.serveHls("a", source);
    web.serveHls("b", source, "-c copy -output_ts_offset 500");
    ASSERT_TRUE(play(web.serve(
        "/list.m3u8",
        "#EXTM3U\n#EXT-X-TARGETDURATION:2\n#EXTINF:2,\na/0.ts\n#EXT-X-DISCONTINUITY\n"
        "#EXTINF:2,\nb/1.ts\n#EXTINF:2,\nb/2.ts\n#EXTINF:2,\nb/3.ts\n#EXTINF:2,\nb/4.ts\n#EXT-X-ENDLIST\n")));
    ASSERT_TRUE(media::waitForTime(2400, 9000));
    player.pause();
    EXPECT_TRUE(waitUntil([&] { return qAbs(media::timeOnScreen() - int(player.position())) < 300; }));
    EXPECT_TRUE(seeksTo(1000));
    EXPECT_TRUE(seeksTo(7000));
}

TEST_P(Hls, BuffersWhileTheServerStallsAndTellsWhenItIsLost)
{
    const QString url = web.serveHls("film", source);
    web.serve("/film/1.ts", readFile("/tmp/film/1.ts"), Manner().stallAt(188));
    for (const char *path : {"/film/2.ts", "/film/3.ts", "/film/4.ts"})
        web.answer(path, {404});
    ASSERT_TRUE(play(url));
    ASSERT_TRUE(waitUntil([&] { return player.buffering() && player.position() > 1000; }));
    web.resume();
    EXPECT_TRUE(passes(2500));
    EXPECT_TRUE(heardUntil("NetworkError").endsWith("NoMedia NetworkError"));
    EXPECT_EQ(player.errorCause(), MediaError::NotOnServer);
}

TEST_P(Hls, ALiveStreamHasNoLengthAndGoesOnAsItGrows)
{
    const QString url = web.serveHls("film", source);
    const QByteArray whole = readFile("/tmp/film/list.m3u8");
    web.serve("/film/list.m3u8", whole.left(whole.indexOf("0.ts") + 5));
    ASSERT_TRUE(play(url));
    EXPECT_TRUE(player.duration() == 0 && !player.seekable());
    web.serve("/film/list.m3u8", whole.left(whole.indexOf("2.ts") + 5));
    EXPECT_TRUE(media::waitForTime(2200, 6000));
}

TEST_P(Hls, TheLengthFollowsAPlaylistThatGrows)
{
    const QString url = web.serveHls("film", source);
    const QByteArray whole = readFile("/tmp/film/list.m3u8");
    web.serve("/film/list.m3u8", whole.left(whole.indexOf("1.ts") + 5));
    ASSERT_TRUE(play(url + "#seek=1"));
    EXPECT_NEAR(player.duration(), 4000, 100);
    web.serve("/film/list.m3u8", whole.left(whole.indexOf("5.ts") + 5));
    EXPECT_TRUE(waitUntil([&] { return player.duration() > 11000; }));
    EXPECT_TRUE(passes(4500));
    EXPECT_TRUE(seeksTo(3000));
    EXPECT_TRUE(seeksTo(9000));

    player.setPosition(60'000);
    EXPECT_TRUE(media::waitForTime(9900, 10200)) << "the newest of what has come";
    EXPECT_TRUE(seekEnds());
    web.serve("/film/list.m3u8", whole);
    EXPECT_TRUE(waitUntil([&] {
        player.setPosition(60'000);
        return !player.opened();
    }));
}

TEST_P(Hls, AGrowingStreamWhoseServerIsLostIsNotOver)
{
    const QString url = web.serveHls("film", source);
    const QByteArray whole = readFile("/tmp/film/list.m3u8");
    web.serve("/film/list.m3u8", whole.left(whole.indexOf("1.ts") + 5));
    ASSERT_TRUE(play(url + "#seek=1"));
    web.answer("/film/list.m3u8", {503});
    EXPECT_TRUE(waitUntil([&] { return player.buffering() && player.position() > 3500; }));
    EXPECT_TRUE(heardUntil("NetworkError").endsWith("NoMedia NetworkError"));
}

TEST_F(HlsInput, StartsWhereTheAddressSaysAndFindsAChapter)
{
    web.serveHls("film", media::path("h264-aac.ts"), "-c copy -hls_flags single_file");
    const QByteArray list = readFile("/tmp/film/list.m3u8");
    web.serve("/film/list.m3u8", QByteArray(list).insert(list.indexOf("#EXTINF"),
                                                         "#EXT-X-PROGRAM-DATE-TIME:2024-03-17T10:00:00Z\n"));
    writeFile("/tmp/pointer.m3u8", web.url("/film/list.m3u8#start=6\r\n").toLatin1());
    ASSERT_TRUE(open("file:///tmp/pointer.m3u8", false));
    EXPECT_TRUE(media::waitForTime(5900, 6200));
    EXPECT_TRUE(seekEnds());
    EXPECT_NEAR(player.position(), 6000, 200);
    player.hlsSeekChapter("2024-03-17T10:00:03Z");
    EXPECT_TRUE(media::waitForTime(2800, 3200));
}

TEST_F(HlsInput, GoesOnIntoAVariantWithOtherPidsAndAnotherSize)
{
    web.serveHls("small", media::path("h264-aac.ts"));
    const QString large = media::make({"/tmp/large.ts", "4", "640x360@25", "2", "-c:v", "libx264", "-preset",
                                       "ultrafast", "-g", "50", "-c:a", "aac"});
    ASSERT_EQ(run({"ffmpeg", "-ss", "2", "-i", large, "-map", "0", "-c:v", "libx264", "-preset", "ultrafast",
                   "-c:a", "aac", "-mpegts_start_pid", "500", "/tmp/other.ts"})
                  .status,
              0);
    web.serve("/other.ts", readFile("/tmp/other.ts"));
    ASSERT_TRUE(open(web.serve(
        "/list.m3u8", "#EXTM3U\n#EXT-X-TARGETDURATION:2\n#EXTINF:2,\nsmall/0.ts\n#EXTINF:2,\nother.ts\n")));
    EXPECT_TRUE(media::waitForTime(2500, 4000));
}

TEST_F(HlsInput, PlaysRadioOfBareSound)
{
    const QByteArray song = film("song.mp3");
    web.serve("/0.mp3", song.left(song.size() / 2));
    web.serve("/1.mp3", song.mid(song.size() / 2));
    ASSERT_TRUE(open(
        web.serve("/list.m3u8",
                  "#EXTM3U\n#EXT-X-TARGETDURATION:6\n#EXTINF:6,\n0.mp3\n#EXTINF:6,\n1.mp3\n#EXT-X-ENDLIST")));
    EXPECT_TRUE(player.isMusic());
    EXPECT_TRUE(media::waitForTone(media::firstTrackTone));
    player.setPosition(11000);
    EXPECT_TRUE(ends());
}
