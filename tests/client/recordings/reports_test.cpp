/*
 * Checks what the client posts about watched recordings, first by direct calls with chosen
 * positions and lengths, then by playing a video file. Posts are read in the order of their
 * arrival, so an unwanted one would show up in place of the next expected one.
 */
#include "../video/playertest.h"
#include "maker.h"

#include "recordings/recordingsactions.h"

namespace velmo::test {
namespace {

TEST(WatchReport, SaysWatchedOnlyFromNineTenthsOfAKnownLength)
{
    Maker maker;
    // Neither an empty id nor a recording with both position and length at zero is posted. If one
    // were, the first case below would read it.
    RecordingsActions::report({"", 60, 3600});
    RecordingsActions::report({"unknown", 0, 0});
    // Nine tenths of 3600 is 3240, which already counts as watched, while 3239 does not. A length
    // of 0 is unknown and never gives "watched", but position 0 is posted when the length is
    // known.
    const std::pair<RecordingsActions::Progress, QString> cases[] = {
        {{"a", 3240, 3600}, R"(a {"watched":true,"watched_duration":3240})"},
        {{"b", 3239, 3600}, R"(b {"watched_duration":3239})"},
        {{"c", 10, 0}, R"(c {"watched_duration":10})"},
        {{"x/../../y?z", 0, 60}, R"(x%2F..%2F..%2Fy%3Fz {"watched_duration":0})"},
    };
    for (const auto &[progress, report] : cases) {
        RecordingsActions::report(progress);
        EXPECT_EQ(maker.nextReport(), report);
    }
}

class WatchedRecording : public PlayerTest {
protected:
    testing::AssertionResult play(const QString &recordingId, qint64 from)
    {
        MediaItem item;
        item.setUrl(QUrl(media::path("h264-aac.mp4")));
        item.setZuvadAR(true);
        item.setRecordingId(recordingId);
        item.setStartPosition(from);
        return open(item);
    }

    Maker maker;
};

TEST_F(WatchedRecording, IsReportedOnceWithItsOwnPosition)
{
    ASSERT_TRUE(play("a", 0));
    ASSERT_TRUE(passes(1000));
    // Pausing holds the position still, so that the value read below is the one the report must
    // carry.
    player.pause();
    heardUntil("PausedState");
    const QString position = QString::number(player.position() / 1000);
    const qint64 length = qint64(player.duration());

    // Opening another file sends the report for "a". It must hold the position reached in "a", not
    // the new file's start at half its length.
    ASSERT_TRUE(open("h264-aac.mp4", true, length / 2));
    EXPECT_EQ(maker.nextReport(), R"(a {"watched_duration":)" + position + "}");

    ASSERT_TRUE(play("b", length - 2000));
    heardUntil("EndOfMedia");
    // This is the very next post, so "a" was reported once and the file without a recording id not
    // at all.
    EXPECT_THAT(maker.nextReport().toStdString(), testing::StartsWith(R"(b {"watched":true)"));
}

} // namespace
} // namespace velmo::test
