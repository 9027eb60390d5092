/*
 * Checks the thumbnail tracks of trick play in two stages: parseWebvtt() on texts in memory, then
 * TrickPlayManager on tracks from a local web server. The manager loads in the background, so the
 * tests poll status() until it is ready or has failed before they look at cues. The number given
 * to getCueUnit() counts from the current cue.
 */
#include "video/trickplay/trickplaymanager.h"

#include <clienttest.h>
#include <support/webserver.h>

#include <QBuffer>

using namespace velmo;

namespace {

/// "start-end startText url" for each cue, or "refused".
QString parsed(QByteArray text)
{
    QBuffer file(&text);
    file.open(QIODevice::ReadOnly);
    const auto cues = parseWebvtt(file);
    // No result at all differs from a cue with empty fields, which prints as "0-0  ".
    if (!cues)
        return "refused";
    QStringList lines;
    for (const CueUnit &cue : *cues)
        lines << QString("%1-%2 %3 ").arg(cue.startMs).arg(cue.endMs).arg(cue.startText) + cue.imageUrl;
    return lines.join(", ");
}

const QByteArray threeCues = "WEBVTT\n\n00:00.000 --> 00:10.000\na.jpg\n\n00:10.000 --> 00:20.000\nb.jpg\n\n"
                             "00:20.000 --> 00:30.000\nc.jpg\n";

} // namespace

TEST(Webvtt, ReadsThumbnailTracks)
{
    // 01:05.500 is 65 x 1000 + 500 = 65500 ms. Whole seconds lose their .000 in the start text, a
    // query is cut from the image address and escapes are decoded. A time line with settings
    // behind it still gives a cue, with times of 0 and no start text.
    const std::pair<const char *, const char *> cases[] = {
        {"WEBVTT\n\n00:00:00.000 --> 00:00:10.000\na.jpg?vtt=1\n\n00:00:10.000 --> 01:00:00.000\nb.jpg",
         "0-10000 00:00:00 a.jpg, 10000-3600000 00:00:10 b.jpg"},
        {"\n\nWEBVTT\r\n\r\n01:05.500 --> 01:10.000\r\na%20%C3%A4.jpg\r\nmore\r\n",
         "65500-70000 01:05.500 a ä.jpg"},
        {"WEBVTT\n\nNOTE a --> b\n\nfirst\n00:01.000 --> 00:02.000\na.jpg\n", "1000-2000 00:01 a.jpg"},
        {"WEBVTT\n\n00:01.000 --> 00:02.000 line:0\na.jpg\n", "0-0  a.jpg"},
        {"WEBVTT\n\n-->\n\n00:01.000 --> 00:02.000\n", "0-0  "},
        {"WEBVTT thumbnails\n\n00:01.000 --> 00:02.000\na.jpg\n", "refused"},
        {" \nWEBVTT\n\n", "refused"},
        {"WEBVTT\n", "refused"},
        {"", "refused"},
    };
    for (const auto &[text, cues] : cases)
        EXPECT_EQ(parsed(text), QString(cues)) << text;
}

TEST(TrickPlay, MovesAlongTheDownloadedTrack)
{
    test::client();
    test::WebServer server;
    server.answer("/thumbs", {200, threeCues});
    TrickPlayManager manager;
    QList<uint> announced;
    QObject::connect(&manager, &TrickPlayManager::trickPlayPosChanged, [&](uint ms) { announced << ms; });
    manager.trickPlaySeek(true, 1);

    manager.open(QUrl(server.url("/thumbs")));
    ASSERT_TRUE(test::waitUntil([&] { return manager.status() == TrickPlayManager::STATUS_READY; }));
    // 20000 is the end of b.jpg and the start of c.jpg, and the earlier cue wins. 30001 lies
    // behind the last cue and leaves the position at 10000.
    manager.trickPlayStart(20000);
    EXPECT_EQ(manager.getCueUnit(0).imageUrl, "b.jpg");
    manager.trickPlayStart(30001);
    EXPECT_EQ(manager.position(), 10000u);

    // A huge step stops at the last cue, at 20000, and the one back at the first, at 0. The seek
    // before open() and both starts announce nothing.
    manager.trickPlaySeek(true, INT_MAX);
    manager.trickPlaySeek(false, 100);
    EXPECT_THAT(announced, testing::ElementsAre(20000, 0));
    EXPECT_EQ(manager.getCueUnit(-1).imageUrl, "");
}

TEST(TrickPlay, ANewTrackReplacesOneThatHangsAndAFailureLeavesNoCues)
{
    test::client();
    test::WebServer server;
    server.hang("/slow");
    server.answer("/thumbs", {200, threeCues});
    TrickPlayManager manager;

    manager.open(QUrl(server.url("/slow")));
    // The first download must really be under way, or there would be nothing to replace.
    ASSERT_TRUE(test::waitUntil([&] { return server.count("/slow") == 1; }));
    manager.open(QUrl(server.url("/thumbs")));
    ASSERT_TRUE(test::waitUntil([&] { return manager.status() == TrickPlayManager::STATUS_READY; }));

    manager.open(QUrl(server.url("/missing")));
    ASSERT_TRUE(test::waitUntil([&] { return manager.status() == TrickPlayManager::STATUS_ERROR; }));
    EXPECT_EQ(manager.getCueUnit(0).imageUrl, "");
}
