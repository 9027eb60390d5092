/*
 * Checks the arithmetic behind the player's monitoring with chosen numbers instead of a running
 * chip: stream time to position, the fill level needed after stalls, and the status text.
 */
#include "video/player/bufferingrule.h"
#include "video/player/mediaclock.h"
#include "video/player/playerstatustext.h"

#include <support/testing.h>

using namespace velmo;
using namespace std::chrono_literals;

TEST(MediaClock, CountsFromItsOriginAcrossTheWrap)
{
    // At 45 ticks per millisecond the wrap row spans 90 ticks, or 2 ms. The day spans 3888000000
    // ticks, more than half of the 32-bit range, so even a difference that large must count as
    // forward.
    const struct {
        const char *name;
        quint32 firstPts;
        quint64 firstPosition;
        quint32 pts;
        quint64 position;
    } cases[] = {
        {"start position", 90000, 60000, 90000 + 45, 60001},
        {"wrap", 0xFFFFFFFF - 44, 0, 45, 2},
        {"before the origin", 90000, 0, 45000, 0},
        {"a day long", 45000, 0, 45000 + 45u * 86'400'000, 86'400'000},
    };
    for (const auto &row : cases) {
        MediaClock clock;
        clock.set(row.firstPts, row.firstPosition);
        EXPECT_EQ(clock.position(row.pts), row.position) << row.name;
    }
}

TEST(BufferingRule, AsksForMoreAfterEachQuickStall)
{
    auto now = BufferingRule::Clock::now();
    BufferingRule rule(0, now);
    rule.noteStall(now += 2s);
    EXPECT_TRUE(rule.isFilled({0, 1, {}}));

    // Each stall 500 ms after the last adds 15 to the level that must be exceeded, up to 99. The
    // third value, when given, decides alone: 100 in the others doesn't help.
    for (unsigned threshold : {15, 30, 45, 60, 75, 90, 99, 99}) {
        rule.noteStall(now += 500ms);
        EXPECT_FALSE(rule.isFilled({threshold, threshold, {}}));
        EXPECT_FALSE(rule.isFilled({100, 100, threshold}));
        EXPECT_TRUE(rule.isFilled({0, 0, threshold + 1}));
    }
}

TEST(PlayerStatusText, HasALineForEachPartInUse)
{
    ChipStatus status;
    // The time stamp of 45 * 61000 ticks is 61 seconds, hence 00:01:01 in the audio line.
    status.audio = {true, 48000, 45 * 61000, 25, 100, 0};
    status.stc = 45 * 62000;
    EXPECT_EQ(PlayerStatusText().describe(status, 3'600'000, 60000),
              "Duration:01:00:00 Position:00:01:00\n"
              "Audio: 48000Hz pts 00:01:01 fifo 25% 0 Kbs\n"
              "STC: 00:01:02\n");
    status.video.emplace().source = {720, 480};
    status.video->display = {640, 480};
    status.playpump = {true, 10, 20};
    const QString text = PlayerStatusText().describe(status, 0, 0);
    EXPECT_EQ(text.section('\n', 1, 1), "Video: 720x480 (640x480) pts 00:00:00 fifo 0% 0.00 Mbs");
    EXPECT_EQ(text.section('\n', 3, 3), "Playpump: buffer depth/size: 10/20");
}
