/*
 * Drives recordings through the real controller and its tuners, and the cloud library through its
 * own functions. A Recording test begins with red playing on tuner 0, files requests for a tuner
 * and then watches signals, conflicts and the log. Tuning and warnings follow some time after a
 * request, so the tests wait for them before they go on. The Cloud tests have no fixture and look
 * at the library's state, results and log lines.
 */
#include "livetvtest.h"

#include "livetv/control/cloudrecording.h"
#include "livetv/tuner/feedblock.h"

#include <basekit/logger.h>
#include <basekit/wallclock.h>
#include <tessar/zuvadar.h>

namespace velmo::test {
namespace {

using namespace smallair;

class Recording : public LiveTVTest {
protected:
    void SetUp() override
    {
        switchOn();
        ASSERT_TRUE(plays(red));
    }

    // The start is given in seconds from now: -1 makes a recording that is already due, 30 one
    // that is still to come. Each ends 600 seconds after its start.
    static void request(const char *id, int tuner, const Channel &channel, int startsIn)
    {
        const uint start = WallClock::secsSinceEpoch() + startsIn;
        tv().getTuner(tuner)->setRecordRequest({id, channel.id, tuner, start, start + 600});
    }
};

TEST_F(Recording, EachTunerGoesToItsRecordingAndTwoMakeAConflict)
{
    request("one", 1, blue, -1);
    ASSERT_TRUE(isOn(1, blue.id));
    EXPECT_FALSE(tv().isRecordConflict(yellow.id));
    request("two", 0, green, -1);
    ASSERT_TRUE(plays(green));
    // Both tuners are recording now, so none is left for yellow. Green and blue are what they are
    // tuned to and can still be watched.
    EXPECT_TRUE(tv().isRecordConflict(yellow.id));
    EXPECT_FALSE(tv().isRecordConflict(green.id) || tv().isRecordConflict(blue.id));
    EXPECT_THAT(tv().getStatusString().toStdString(), testing::HasSubstr(" id one\nchannel 14.1\n"));

    QSignalSpy reports(&tv(), &LiveTV::reportEndRecording);
    tv().endRecording();
    ASSERT_EQ(reports.size(), 1);
    EXPECT_EQ(reports[0][0], "two");
    EXPECT_NEAR(reports[0][1].toInt(), WallClock::secsSinceEpoch(), 20);
    EXPECT_TRUE(waitUntil([] { return !tv().isRecordConflict(yellow.id); }));
}

TEST_F(Recording, TheViewerIsWarnedOfAnotherChannelAndCanCancelIt)
{
    QSignalSpy warnings(&tv(), &LiveTV::recordPending), reports(&tv(), &LiveTV::reportEndRecording);
    tv().endRecording(true);
    EXPECT_TRUE(log.contains("is empty") && reports.isEmpty());

    request("same channel", 0, red, 30);
    // This request has to be looked at before "news" is filed for the same tuner, or the single
    // warning below would not show that staying on the same channel needs none.
    ASSERT_TRUE(waitUntil([] { return tv().getTuner(0)->futureRequest().pendingAnnounced; }));
    request("other tuner", 1, blue, 30);
    request("news", 0, blue, 30);
    ASSERT_TRUE(waitUntil([&] { return !warnings.isEmpty(); }));
    EXPECT_EQ(warnings.size(), 1);
    EXPECT_EQ(warnings[0][0], "news");

    tv().endRecording(true);
    // An end time of 0 tells of a recording cancelled before it began; one that was running
    // reports the current time.
    EXPECT_EQ(reports.value(0), (QVariantList{"news", 0}));
}

TEST(Cloud, TheLibraryRunsOnlyWhenAskedAndEndsWithItsOwner)
{
    const LogCapture log;
    client();
    {
        CloudRecording cloud;
        cloud.startZuvadAR(false);
        EXPECT_FALSE(cloud.started() || ZuvadAR_IsStarted());
        cloud.startZuvadAR(true);
        EXPECT_TRUE(cloud.started());
    }
    EXPECT_TRUE(log.contains("started - ok") && log.count("Done getting key/cert") == 2);
    EXPECT_FALSE(ZuvadAR_IsStarted());
}

TEST(Cloud, TheHashIsRightAlsoWhereTheChipHasNoMemoryForIt)
{
    const LogCapture log;
    const auto hashOfAbc = [] {
        uchar digest[20] = {};
        zuvadARSha1(reinterpret_cast<const uchar *>("abc"), 3, digest, 1);
        return QByteArray(reinterpret_cast<char *>(digest), sizeof digest).toHex();
    };
    const QByteArray published = "a9993e364706816aba3e25717850c26c9cd0d89d";
    EXPECT_EQ(hashOfAbc(), published);
    EXPECT_TRUE(log.lines().isEmpty());

    uchar *heap = nullptr;
    // These 192 MiB are taken so that the next hash gets no chip memory and has to be worked out
    // without it.
    zuvadARAllocateHardwareMemory(&heap, 192 << 20);
    EXPECT_EQ(hashOfAbc(), published);
    EXPECT_TRUE(log.contains("Failed to alloc NEXUS memory"));
    zuvadARFreeHardwareMemory(heap);
}

TEST(Cloud, ItsLinesAreLoggedByLevelAndSettingAndAWrongLengthIsTold)
{
    LocalSettings *settings = client().localSettings();
    const LogCapture log(LOG_LEVEL_WARNING);
    for (const int level : {-1, 0, 2, 3, 4, 5})
        zuvadARLog(level, qPrintable(QString("level %1").arg(level)), "cutter.cpp", 7);
    settings->setLogZuvadAr(false);
    zuvadARLog(4, "level off", "cutter.cpp", 7);
    // The pattern leaves just the word after "level" of each line, so a line let through while the
    // setting is off would add "off" to the result.
    EXPECT_EQ(log.lines().filter("<ZUVADAR>").replaceInStrings(QRegExp(".*level (\\S+).*"), "\\1").join(' '),
              "0 3 4");

    // The block holds 188 bytes, so the packet length of 376 is the one that disagrees and is
    // logged. The block goes to zuvadARdeletePacket with its packet and is not freed here.
    for (const uint32_t length : {188, 376}) {
        auto *block = new (std::malloc(sizeof(FeedBlock))) FeedBlock{nullptr, 188};
        ZuvadARPacket packet{nullptr, length, 0, 0, 0, block};
        zuvadARdeletePacket(&packet);
    }
    EXPECT_EQ(log.count("are different"), 1);
}

} // namespace
} // namespace velmo::test
