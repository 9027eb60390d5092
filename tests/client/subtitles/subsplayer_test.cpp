/*
 * Drives the subtitle player with a scripted input and codec that note in a shared Tally what is
 * done to them. The player makes both through the factories it is given, pumps bytes from one to
 * the other in the background, and closes them on stop or after a failed open.
 */
#include "subtitles/subsplayer.h"

#include <support/logcapture.h>
#include <support/testing.h>

#include <QUrl>

namespace velmo::test {
namespace {

// Atomic because the test polls the numbers while the player works.
struct Tally {
    std::atomic<int> reads = 0, decodedBytes = 0, track = 0, closed = 0;
};

/// Gives three bytes, fails, and gives three again.
struct Input : SubsInput {
    explicit Input(Tally &tally) : tally(tally) { setEncoded(true); }
    bool open(const QUrl &url) override { return url.path() != "absent"; }
    void close() override { ++tally.closed; }
    int read(void *, uint) override { return ++tally.reads == 2 ? -1 : tally.reads <= 3 ? 3 : 0; }

    Tally &tally;
};

struct Codec : SubsCodec {
    explicit Codec(Tally &tally) : tally(tally) {}
    bool open() override { return true; }
    void close() override { ++tally.closed; }
    void decode(const void *, int size) override
    {
        tally.decodedBytes += size;
        tally.track = currentTrack();
    }
    const SubsUnit *unitAt(uint) override { return nullptr; }

    Tally &tally;
};

TEST(SubsPlayer, PumpsOnOverAFailedReadAndClosesWhatItHasOpened)
{
    Tally tally;
    SubsPlayer player([&](const QUrl &) { return std::make_unique<Input>(tally); },
                      [&](const QUrl &) { return std::make_unique<Codec>(tally); });
    EXPECT_FALSE(player.open(QUrl("absent")));
    // One close for the input that failed to open and one for its codec.
    EXPECT_EQ(tally.closed, 2);

    ASSERT_TRUE(player.open(QUrl("film.srt")));
    player.setSubtitlesTrack(2);
    // Six bytes are the three before the failed read and the three after it.
    EXPECT_TRUE(waitUntil([&] { return tally.decodedBytes == 6 && tally.track == 2; }));
    player.stop();
    EXPECT_FALSE(player.isRunning());
    EXPECT_EQ(tally.closed, 4);
}

TEST(SubsPlayer, FindsNoInputForAnyAddress)
{
    const LogCapture log;
    SubsPlayer player;
    EXPECT_FALSE(player.open(QUrl("livetv://")));
    EXPECT_TRUE(log.contains("createSubsInput failed"));
    EXPECT_FALSE(player.isRunning());
}

} // namespace
} // namespace velmo::test
