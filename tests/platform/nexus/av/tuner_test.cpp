/*
 * Checks live television from the air to the screen. The onair helpers put made-up stations on the
 * air, and Tuner sets both the tuner chip, over I2C, and the demodulator behind it, which must
 * agree on the frequency before there is a lock. The stream then arrives on one parser band, from
 * which message filters, a recpump and the deck's decoders pick their PIDs. Stations are switched
 * off, weakened and damaged on the way.
 */
#include "avtest.h"
#include "onair.h"

#include <nexus/frontend.h>
#include <nexus/i2c.h>
#include <nexus/message.h>
#include <nexus/parserband.h>
#include <nexus/recpump.h>

#include <set>
#include <thread>

namespace velmo::test {
namespace {

using namespace testing;

/// Frontend 0 with its tuner chip, on parser band 2.
class Tuner {
public:
    static constexpr NEXUS_ParserBand band = 2;

    Tuner()
    {
        NEXUS_ParserBandSettings settings;
        settings.sourceType = NEXUS_ParserBandSourceType_eInputBand;
        EXPECT_EQ(NEXUS_ParserBand_Open(band), band);
        EXPECT_EQ(NEXUS_ParserBand_SetSettings(band, &settings), NEXUS_SUCCESS);
    }

    ~Tuner()
    {
        NEXUS_Frontend_Release(frontend);
        NEXUS_ParserBand_Close(band);
    }

    void tuneChip(unsigned mhz)
    {
        // The frequency goes out in steps of 1/64 MHz, low byte first, followed by a 1 that starts
        // the tuning. 533 MHz is 34112 or 0x8540, sent as 0x40, 0x85, 1.
        const uint8_t frequencyAndStart[] = {uint8_t(mhz * 64), uint8_t(mhz * 64 >> 8), 1};
        EXPECT_EQ(NEXUS_I2c_Write(m_i2c, 0x63, 0x10, frequencyAndStart, 3), NEXUS_SUCCESS);
    }

    /// Whether it locks.
    bool tuneDemodulator(unsigned mhz)
    {
        NEXUS_FrontendVsbSettings settings;
        settings.frequency = mhz * 1000000;
        settings.lockCallback = {[](void *self, int) { ++static_cast<Tuner *>(self)->reports; }, this};
        // Read before tuning, so that a report that comes at once is counted too. The report comes
        // with or without a lock, which is why the status is asked afterwards.
        const int before = reports;
        EXPECT_EQ(NEXUS_Frontend_TuneVsb(frontend, &settings), NEXUS_SUCCESS);
        EXPECT_TRUE(waitUntil([&] { return reports > before; }));
        return status().fecLock;
    }

    bool tune(unsigned mhz)
    {
        tuneChip(mhz);
        return tuneDemodulator(mhz);
    }

    NEXUS_FrontendVsbStatus status() const
    {
        NEXUS_FrontendVsbStatus status;
        NEXUS_Frontend_GetVsbStatus(frontend, &status);
        return status;
    }

    // Joins 10 bits into a signed number of quarter steps, pushed to the top of 16 bits so that
    // the cast finds the sign. For -61.25 the registers hold 3 and 0x0B, which gives 0xC2C0 or
    // -15680, and that over 256 is -61.25.
    double power() const { return int16_t(chipRegister(0x1E) << 14 | chipRegister(0x1D) << 6) / 256.0; }

    const NEXUS_FrontendHandle frontend = NEXUS_Frontend_Acquire(nullptr);
    // Goes on counting after the tuning, as the callback stays in place and also reports later
    // changes of the lock.
    std::atomic<int> reports = 0;

private:
    uint8_t chipRegister(uint8_t number) const
    {
        // Reading takes two steps: the register's number is written to 0xFB, then one byte is read
        // without an address. The parameter serves as the buffer for both.
        NEXUS_I2c_Write(m_i2c, 0x63, 0xFB, &number, 1);
        NEXUS_I2c_ReadNoAddr(m_i2c, 0x63, &number, 1);
        return number;
    }

    const NEXUS_I2cHandle m_i2c = NEXUS_I2c_Open(1, nullptr);
};

NEXUS_MessageHandle startFilter(unsigned pid, NEXUS_MessageStartSettings settings = {})
{
    const NEXUS_MessageHandle message = NEXUS_Message_Open(nullptr);
    settings.pidChannel = NEXUS_PidChannel_Open(Tuner::band, pid, nullptr);
    EXPECT_EQ(NEXUS_Message_Start(message, &settings), NEXUS_SUCCESS);
    return message;
}

// Empties the filter's buffer and gives an empty array when nothing has come. The bytes are copied
// before ReadComplete, which hands the buffer back.
QByteArray take(NEXUS_MessageHandle message)
{
    const void *data = nullptr;
    size_t size = 0;
    EXPECT_EQ(NEXUS_Message_GetBuffer(message, &data, &size), NEXUS_SUCCESS);
    const QByteArray bytes(static_cast<const char *>(data), int(size));
    EXPECT_EQ(NEXUS_Message_ReadComplete(message, size), NEXUS_SUCCESS);
    return bytes;
}

TEST(Frontend, LocksWhereAStationCanBeReceivedAndAlwaysReports)
{
    // Only 533 can be received. The others are too weak, too noisy or of the wrong modulation, and
    // at 557 there is no station at all.
    onair::broadcast({onair::station(533, {}, {{"level", -61.25}, {"quality", 25}}),
                      onair::station(539, {}, {{"level", -90}}), onair::station(545, {}, {{"quality", 12}}),
                      onair::station(551, {}, {{"modulation", "QAM"}})});
    Tuner tuner;
    EXPECT_TRUE(tuner.tune(533));
    EXPECT_EQ(tuner.power(), -61.25);
    EXPECT_EQ(tuner.status().snrEstimate, 2500u);
    EXPECT_TRUE(tuner.tune(533)) << "also when it was locked before";
    for (const unsigned mhz : {539, 545, 551, 557})
        EXPECT_FALSE(tuner.tune(mhz)) << mhz;
    EXPECT_LT(tuner.power(), -90);
    // The chip still stands at 557, where the loop left it, so the demodulator finds nothing at
    // 533.
    EXPECT_FALSE(tuner.tuneDemodulator(533)) << "the chip in front of it is elsewhere";

    const NEXUS_FrontendAcquireSettings taken{NEXUS_FrontendAcquireMode_eByIndex, 0};
    EXPECT_EQ(NEXUS_Frontend_Acquire(&taken), nullptr);
    NEXUS_FrontendQamStatus other;
    EXPECT_EQ(NEXUS_Frontend_GetQamStatus(tuner.frontend, &other), NEXUS_INVALID_PARAMETER);
}

TEST(Frontend, ReportsAStationThatGoesAndComesBack)
{
    onair::broadcast({onair::station(533, {})});
    Tuner tuner;
    ASSERT_TRUE(tuner.tune(533));
    // The tuning itself gave the first report. Each of the four commands adds one, so the loop
    // ends at 5.
    int reports = 1;
    for (const auto &[words, locked] :
         {std::pair("off 533", false), {"on 533", true}, {"level 533 -95", false}, {"level 533 -50", true}}) {
        onair::command(words);
        ++reports;
        ASSERT_TRUE(waitUntil([&] { return tuner.reports == reports; })) << words;
        EXPECT_EQ(tuner.status().fecLock, locked) << words;
    }

    onair::command("off 533");
    // Watches the status and not the reports, so the station can come back before its loss has
    // been reported.
    ASSERT_TRUE(waitUntil([&] { return !tuner.status().fecLock; }));
    onair::command("on 533");
    EXPECT_TRUE(waitUntil([&] { return tuner.reports > reports && tuner.status().fecLock; }))
        << "also after a loss that was over before it was reported";
}

TEST(MessageFilter, GivesTheSectionsThatPassAndNothingOfTheFormerStation)
{
    onair::broadcast({onair::station(533, {onair::channel("7.1", "WAAA")}),
                      onair::station(539, {onair::channel("9.1", "WBBB")}, onair::fault("vct", "crc"))});
    Tuner tuner;
    NEXUS_MessageStartSettings onlyVct;
    // A mask of 0 makes every bit of the first byte count, so only sections with the table id 0xC8
    // pass. The exclusion below turns this round and lets through everything but 0xC7.
    onlyVct.filter.mask[0] = 0;
    onlyVct.filter.coefficient[0] = 0xC8;
    NEXUS_MessageStartSettings allButMgt;
    allButMgt.filter.exclusion[0] = 0;
    allButMgt.filter.coefficient[0] = 0xC7;
    const NEXUS_MessageHandle vct = startFilter(0x1FFB, onlyVct);

    QByteArray bytes;
    ASSERT_TRUE(tuner.tune(533));
    ASSERT_TRUE(waitUntil([&] { return !(bytes = take(vct)).isEmpty(); }));
    // Channel names are in UTF-16, so every other byte is 0 and the length has to be given.
    EXPECT_TRUE(bytes.startsWith('\xC8') && bytes.contains(QByteArray("\0W\0A\0A\0A", 8)));

    ASSERT_TRUE(tuner.tune(539));
    // Throws away what the filter gathered from 533. From here on it must stay empty, because the
    // VCT of 539 has a bad checksum.
    take(vct);
    const NEXUS_MessageHandle others = startFilter(0x1FFB, allButMgt);
    for (int round = 0; round < 2; ++round) {
        ASSERT_TRUE(waitUntil([&] { return !(bytes = take(others)).isEmpty(); }));
        EXPECT_TRUE(bytes.startsWith('\xCD')) << "the STT is all that is left";
    }
    EXPECT_EQ(take(vct), "");
}

TEST(Recpump, GathersItsPidsAndTellsOfAnOverflow)
{
    onair::broadcast({onair::station(533, {onair::channel("7.1", "WAAA")})});
    Tuner tuner;
    ASSERT_TRUE(tuner.tune(533));

    NEXUS_RecpumpOpenSettings open;
    // Room for 200 packets, or 37600 bytes. Nothing is read before the wait ends, so the buffer
    // must overflow.
    open.data = {188 * 200, 188, 188 * 10};
    const NEXUS_RecpumpHandle pump = NEXUS_Recpump_Open(NEXUS_ANY_ID, &open);
    std::atomic<bool> ready = false, overflowed = false;
    // One function serves both callbacks, and the context tells it which flag to set.
    const auto note = [](void *flag, int) { *static_cast<std::atomic<bool> *>(flag) = true; };
    const NEXUS_RecpumpSettings settings{{{note, &ready}, {note, &overflowed}}};
    NEXUS_Recpump_SetSettings(pump, &settings);
    for (const unsigned pid : {0, 0x35})
        NEXUS_Recpump_AddPidChannel(pump, NEXUS_PidChannel_Open(Tuner::band, pid, nullptr), nullptr);
    NEXUS_Recpump_Start(pump);
    EXPECT_TRUE(waitUntil([&] { return ready && overflowed; }));

    const void *data = nullptr;
    size_t size = 0;
    NEXUS_Recpump_GetDataBuffer(pump, &data, &size);
    EXPECT_EQ(size, open.data.bufferSize);
    std::set<unsigned> pids;
    // The third byte of a packet is the low byte of its PID, which is enough to tell 0 from 0x35.
    for (size_t at = 0; at < size; at += 188)
        pids.insert(static_cast<const uint8_t *>(data)[at + 2]);
    EXPECT_THAT(pids, ElementsAre(0, 0x35));
    EXPECT_EQ(NEXUS_Recpump_DataReadComplete(pump, size + 1), NEXUS_INVALID_PARAMETER);
    // Closed before the two flags go out of scope, since the callbacks write to them.
    NEXUS_Recpump_Close(pump);
}

struct LiveTv : AvTest {
    // May be called again to change the channel, so it stops the decoders first. The clock is set
    // to follow the station's PCR before they start again.
    void watch(unsigned videoPid, unsigned audioPid)
    {
        deck.stopDecoders();
        deck.videoTrack = {videoPid, NEXUS_VideoCodec_eMpeg2};
        deck.audioTrack = {audioPid, NEXUS_AudioCodec_eAc3};
        deck.videoChannel = NEXUS_PidChannel_Open(Tuner::band, videoPid, nullptr);
        deck.audioChannel = NEXUS_PidChannel_Open(Tuner::band, audioPid, nullptr);
        NEXUS_StcChannelSettings clock;
        clock.mode = NEXUS_StcChannelMode_ePcr;
        NEXUS_StcChannel_SetSettings(deck.stc, &clock);
        deck.startDecoders();
    }

    bool moves()
    {
        // The count is compared with its value at the call, so pictures shown earlier do not pass
        // for movement.
        const unsigned before = deck.videoStatus().numDisplayed;
        return waitUntil([&] { return deck.videoStatus().numDisplayed > before + 10; });
    }

    Tuner tuner;
};

TEST_F(LiveTv, PlaysAStationAndComesBackWithItsSignal)
{
    onair::broadcast({onair::station(533, {onair::channel("7.1", "WAAA"), onair::channel("7.2", "WBBB")})});
    // The decoders start before there is a signal and have to wait for it.
    watch(0x31, 0x34);
    ASSERT_TRUE(tuner.tune(533));
    EXPECT_TRUE(moves());
    EXPECT_TRUE(media::waitForTone(media::firstTrackTone));

    watch(0x41, 0x45);
    EXPECT_TRUE(media::waitForTone(media::secondTrackTone));
    // The decoders are not restarted by the test, so sound and pictures have to return by
    // themselves.
    onair::command("off 533");
    EXPECT_TRUE(media::waitForTone(0));
    onair::command("on 533");
    EXPECT_TRUE(media::waitForTone(media::secondTrackTone));
    EXPECT_TRUE(moves());
}

TEST_F(LiveTv, BeginsWithTheLastKeyPictureThatHasPassed)
{
    // The first 1.5 seconds, with key pictures at 0, 0.6 and 1.2 or a little before.
    const QByteArray stream = readFile(media::path("mpeg2-ac3.ts"));
    std::chrono::steady_clock::time_point fed;
    do { // The band remembers little more than a second.
        deck.stopDecoders();
        // Taken before feeding, so the time for feeding counts as well. If more than a second
        // passes before the decoders run, the key picture may be forgotten, and the round is
        // repeated with the decoders stopped.
        fed = std::chrono::steady_clock::now();
        NEXUS_ParserBand_Feed(Tuner::band, stream.constData(), stream.size() / 8);
        watch(0x100, 0x101);
    } while (std::chrono::steady_clock::now() > fed + 1s);
    EXPECT_TRUE(media::waitForTime(1000, 1700));
}

} // namespace
} // namespace velmo::test
