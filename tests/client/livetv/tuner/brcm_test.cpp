/*
 * Drives the tuners against a broadcast that the test sets up: gaining and losing the lock,
 * scanning for programmes, following the guide's tables and feeding the cloud recording library.
 * broadcast() puts stations on the air, tuneTo() waits for the lock that a scan needs, and signals
 * and status texts report back. Results that come in their own time are awaited with waitUntil();
 * a further runFor() shows that nothing more arrives.
 */
#include "livetv/tuner/feedblock.h"
#include "livetv/tuner/tables/sectionassembler.h"

#include <onair.h>
#include <sections.h>
#include <support/logcapture.h>
#include <support/testing.h>
#include <tessar/zuvadar.h>
#include <tuners.h>

#include <QSet>

using namespace velmo;
using namespace velmo::test;
using namespace velmo::test::onair;
using testing::ElementsAre;
using testing::UnorderedElementsAre;

namespace {

constexpr uint frequency = 533'000'000;

class BuiltInTuner : public testing::Test {
protected:
    BuiltInTuner()
    {
        QObject::connect(&tuner, &TVTuner::programScanned, [this](int, uint program) { scanned << program; });
    }

    void tuneTo(const QList<QJsonObject> &channels, const QJsonObject &more = {})
    {
        broadcast({station(533, channels, more)});
        ASSERT_TRUE(waitUntil([&] {
            tuner.tune(frequency);
            return tuner.locked(frequency);
        }));
    }

    // An empty list asks for whatever programmes the tuner finds.
    bool scan(const QVector<uint> &programs) { return tuner.scan({frequency, programs, false, false}); }

    // Has to stand before tuner, which is a reference into it.
    Tuners tuners;
    TVTuner &tuner = tuners.first;
    QList<uint> scanned;
};

TEST_F(BuiltInTuner, ReportsTheLockItsLossAndItsReturn)
{
    // Empty until the first report, so neither comparison below can hold before the tuner has
    // spoken.
    std::optional<bool> locked;
    QObject::connect(&tuner, &TVTuner::tunerLocked, &tuner, [&](int id, bool now, uint reported) {
        EXPECT_EQ(id, 0);
        EXPECT_EQ(reported, frequency);
        locked = now;
    });
    tuneTo({channel("7.1", "WAAA")});
    ASSERT_TRUE(waitUntil([&] { return locked == true && tuner.signal() == 100; }));
    EXPECT_EQ(tuner.frequency(), frequency);
    EXPECT_FALSE(tuner.locked(539'000'000));
    EXPECT_THAT(
        tuner.getServiceStatusString().toStdString(),
        testing::MatchesRegex("rx -50 snr 36 fAgc [0-9]+ fecC [0-9]+ fecUn 0 intAgc -?[0-9]+ reacquired 0\n"
                              "ZuvadAR: 0 Data: 0"));

    // No tune() follows the loss: the tuner has to regain the lock on its own once the level is
    // back.
    command("level 533 -95");
    ASSERT_TRUE(waitUntil([&] { return locked == false && tuner.signal() == 0; }));
    command("level 533 -60");
    ASSERT_TRUE(waitUntil([&] { return locked == true && tuner.signal() == 100; }));
}

TEST_F(BuiltInTuner, KeepsItsProgrammesUntilItLeavesTheFrequency)
{
    tuneTo({channel("7.1", "WAAA"), channel("7.2", "WBBB"), channel("7.3", "WCCC")});
    ASSERT_TRUE(scan({1, 3}));
    EXPECT_THAT(scanned, UnorderedElementsAre(1, 3));

    // Started again, as after a change of the modulation setting.
    EXPECT_TRUE(tuner.start());
    EXPECT_EQ(tuner.getParseband(), 2);
    EXPECT_EQ(tuners.second.getParseband(), 4);
    // Going to 0 and back to the same frequency must not lose what the first scan found, so 1 and
    // 3 are still there beside 2. Another frequency clears them.
    tuner.tune(0);
    tuner.tune(frequency);
    EXPECT_TRUE(tuner.waitForLock());
    ASSERT_TRUE(scan({2, 3}));
    EXPECT_EQ(tuner.transponder().services.size(), 3u);
    EXPECT_TRUE(tuner.transponder().scanned(2));

    tuner.tune(539'000'000);
    EXPECT_TRUE(tuner.transponder().services.empty());
    EXPECT_FALSE(scan({}));
}

TEST_F(BuiltInTuner, AScanOnItsOwnThreadEndsThoughAPmtNeverComes)
{
    tuneTo({channel("7.1", "SILENT", fault("pmt", "silent")), channel("7.2", "WBBB")});
    // The scan succeeds with programme 2; the silent one must neither hold it up nor be reported.
    EXPECT_TRUE(scan({}));
    EXPECT_THAT(scanned, ElementsAre(2));
}

TEST_F(BuiltInTuner, AScanFailsWithoutAPat)
{
    const LogCapture log;
    tuneTo({channel("7.1", "WAAA")}, fault("pat", "silent"));
    EXPECT_FALSE(scan({}));
    EXPECT_TRUE(log.contains("PAT filter was not found"));
}

TEST_F(BuiltInTuner, TellsOnceOfEachVersionOfTheGuideAlsoWhereItComesInSections)
{
    QByteArray recording;
    // Bytes 1 and 2 of a transport packet hold the PID in their low 13 bits: 0x5FFB gives 0x1FFB,
    // with the bit for the start of a section set.
    for (QByteArray packet :
         packets({section(0xC7, 0, "00 0000 f000", 0, 1), section(0xC7, 0, "00 0000 f000", 1, 1)}))
        recording += packet.replace(1, 2, "\x5F\xFB");
    writeFile("/tmp/sections.ts", recording);
    int told = 0;
    QObject::connect(&tuner, &TVTuner::guideChanged, [&] { ++told; });
    // Reaching the count is not enough: half a second more shows whether a version is reported
    // twice.
    const auto isToldOnce = [&](int times) {
        const bool isTold = waitUntil([&] { return told == times; });
        runFor(500ms);
        return isTold && told == times;
    };

    tuneTo({channel("7.1", "WAAA")});
    tuner.follow({1});
    EXPECT_TRUE(isToldOnce(1));
    broadcast({station(533, {channel("7.1", "WAAA")}, {{"version", 1}}),
               {{"mhz", 539}, {"recording", "/tmp/sections.ts"}}});
    EXPECT_TRUE(isToldOnce(2));
    tuner.tune(539'000'000);
    ASSERT_TRUE(tuner.waitForLock());
    tuner.follow({1});
    // Here the table comes in two sections, numbered 0 and 1, and still counts once.
    EXPECT_TRUE(isToldOnce(3));
}

TEST(BuiltInTuners, CanBeHadAgainAfterTheirEnd)
{
    for (int round = 0; round < 2; ++round) {
        Tuners tuners;
        EXPECT_EQ(tuners.second.type(), TVTuner::TypeATSC);
        tuners.second.tune(frequency);
        tuners.first.stop();
    }
}

/// What the cloud recording library has given back.
struct {
    // Guards pids, which release() fills while the test waits; blocks is atomic and is read
    // without it.
    std::mutex mutex;
    QSet<uint> pids;
    std::atomic<int> blocks{0};
} cloud;

// Gets back a packet that the library has done with. hostContext leads to the block, which is
// freed here after its length and the packet's data have been read.
void release(ZuvadARPacket *packet)
{
    auto *block = static_cast<FeedBlock *>(packet->hostContext);
    EXPECT_EQ(uint(block->length), packet->packetLength);
    EXPECT_EQ(packet->tunedFrequency, frequency);
    const std::lock_guard lock(cloud.mutex);
    for (size_t at = 0; at + packetSize <= packet->packetLength; at += packetSize)
        cloud.pids << packetPid(packet->packetData + at);
    free(block);
    ++cloud.blocks;
}

TEST_F(BuiltInTuner, FeedsTheCloudOnlyWithWhatItMay)
{
    ZuvadARConfig config{};
    config.configVersion = 1;
    config.packetReleaseCallback = release;
    ASSERT_EQ(ZuvadAR_Start(&config), 0);
    tuners.host.recordableProgram = 2;
    tuneTo({channel("7.1", "WAAA"), channel("7.2", "WBBB")});
    ASSERT_TRUE(scan({}));

    tuners.settings.setZuvadAREnabled(false);
    ASSERT_TRUE(tuner.startZuvadAR(true));
    tuner.record();
    ASSERT_TRUE(waitUntil([&] { return tuner.getServiceStatusString().endsWith("ZuvadAR: 1 Data: 0"); }));
    // With the setting off, recording has started but no block may reach the library.
    runFor(1200ms);
    EXPECT_EQ(cloud.blocks, 0);

    tuners.settings.setZuvadAREnabled(true);
    ASSERT_TRUE(waitUntil([] {
        const std::lock_guard lock(cloud.mutex);
        return cloud.pids.size() >= 5;
    }));

    tuner.tune(539'000'000);
    ASSERT_TRUE(waitUntil([&] { return tuner.getServiceStatusString().endsWith("ZuvadAR: 0 Data: 0"); }));
    // Comes before pids is read without the lock.
    ZuvadAR_Stop();
    // The set is exact: a PID that belongs to programme 1 alone would fail it, since the host lets
    // programme 2 be recorded.
    EXPECT_THAT(cloud.pids, UnorderedElementsAre(0, 0x40, 0x41, 0x44, 0x1FFB));
}

} // namespace
