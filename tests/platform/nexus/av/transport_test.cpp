/*
 * Checks how transport streams are taken apart, put on one time line and played. The demuxer and
 * the timeline are first tested alone, on whole, cut and damaged streams and on made-up time
 * stamps. The Playpump fixture then writes files into a pump that refuses bytes when it is full,
 * while the ParserBand fixture sends them at the pace of a broadcast, which does not wait. Both
 * set up the deck's tracks and channels before they start its decoders.
 */
#include "avtest.h"

#include "sources/tsdemuxer.h"

#include <random>
#include <thread>

using namespace velmo::test;
using namespace velmo::nexus;
using namespace testing;

namespace {

using velmo::av_packet_alloc;

// The test streams carry their pictures and first sound track on these PIDs. The tests with a
// parser band take the second sound track, at audioPid + 1.
constexpr unsigned videoPid = 0x100;
constexpr unsigned audioPid = 0x101;

/// The sizes of the packets that come out, negative for key packets.
std::vector<int> demultiplex(const QByteArray &stream, int pieceSize)
{
    TsDemuxer demuxer;
    std::vector<int> sizes;
    // Names the codec for each PID. Sound and tables get none, so only pictures come out.
    const auto filter = [](velmo::transport::Packet packet) {
        return packet.pid() == videoPid ? AV_CODEC_ID_H264 : AV_CODEC_ID_NONE;
    };
    for (int at = 0; at < stream.size(); at += pieceSize) {
        const auto *piece = reinterpret_cast<const uint8_t *>(stream.constData()) + at;
        for (const Packet &packet : demuxer.feed(piece, std::min(pieceSize, stream.size() - at), filter))
            sizes.push_back(packet.isKey() ? -packet.data->size : packet.data->size);
    }
    return sizes;
}

TEST(TsDemuxer, FindsTheSamePicturesHoweverTheBytesArrive)
{
    const QByteArray stream = readFile(media::path("h264-aac.ts"));
    const std::vector<int> whole = demultiplex(stream, stream.size());
    EXPECT_EQ(whole.size(), 299u) << "the last waits for the next";
    EXPECT_THAT(whole, Contains(Lt(0)).Times(6));
    // Fed byte by byte, every packet header is split over several calls.
    EXPECT_EQ(demultiplex(stream, 1), whole);
    // G is 0x47, the sync byte, so the noise offers false starts. Its 25 bytes also put every
    // packet out of step with the pieces of 7 * 188 = 1316 bytes.
    EXPECT_EQ(demultiplex("noise G with G sync bytes" + stream, 1316), whole);
}

TEST(TsDemuxer, FindsItsWayBackAfterDamage)
{
    const QByteArray stream = readFile(media::path("h264-aac.ts"));
    QByteArray damaged = stream;
    // A fixed seed makes the damage the same in each run.
    std::mt19937 random(1);
    for (int flips = 0; flips < 20000; ++flips)
        damaged[int(random() % damaged.size())] = char(random());
    const std::vector<int> whole = demultiplex(stream, 4096);
    // Cutting 77 bytes leaves the last damaged packet incomplete, so the intact stream begins out
    // of step and the demuxer has to find the sync again.
    const std::vector<int> found = demultiplex(damaged.chopped(77) + stream, 4096);
    ASSERT_GE(found.size(), whole.size());
    // Compared from the end, where the intact stream is. The first picture is left out, since the
    // damage just before it may have spoilt it.
    EXPECT_TRUE(std::equal(whole.rbegin(), whole.rend() - 1, found.rbegin()));
}

TEST(Timeline, GoesOnEvenlyAndKeepsTheTracksTogether)
{
    // Pictures are sent 500 ms ahead of the sound, so they jump first.
    for (const Micros jump : {Micros(-10s), Micros(-1s), Micros(1h), -Micros(95443717689)}) {
        Timeline timeline;
        for (Micros time = 0s; time < 4s; time += 40ms) {
            // The pictures reach the jump at 1.5 s and the sound at 2 s. With a jump of -10 s, at
            // 1.52 s the pictures are stamped 99992.02 s while the sound still says 100001.52 s,
            // yet both must be placed as if nothing had happened.
            for (const auto &[track, own] : {std::pair(1u, time + 500ms), std::pair(2u, time + 0ms)}) {
                const Micros stamp = 100000s + own + (own >= 2s ? jump : 0s);
                Packet packet{track, AvPacket(av_packet_alloc()), nullptr};
                packet.data->pts = stamp.count();
                timeline.place(packet);
                ASSERT_EQ(packet.time(), 100000s + own) << jump.count() << " " << own.count();
                // The shift leads from the even time back to the stamp in the stream, so after the
                // jump of -10 s it is -10 s.
                ASSERT_EQ(*packet.time() + packet.shift, stamp);
            }
        }
    }
}

TEST(Timeline, KeepsATrackInItsPlaceThroughAGap)
{
    // The pictures miss five seconds, and the last one before comes with the first one after.
    Timeline timeline;
    for (Micros time = 0s; time < 10s; time += 40ms) {
        // The sound comes every 40 ms without a break. It shows that the step in the pictures from
        // 2.5 s to 7.5 s is a real gap and not a jump of the clock, so every stamp must stay as it
        // is.
        std::vector<std::pair<unsigned, Micros>> due{{2, time}};
        if (time == 7s)
            due.emplace_back(1, 2500ms);
        if (time < 2s || time >= 7s)
            due.emplace_back(1, time + 500ms);
        for (const auto &[track, stamp] : due) {
            Packet packet{track, AvPacket(av_packet_alloc()), nullptr};
            packet.data->pts = stamp.count();
            timeline.place(packet);
            ASSERT_EQ(packet.time(), stamp);
        }
    }
}

struct Playpump : AvTest {
    void start(unsigned pictures, unsigned sound, NEXUS_AudioCodec codec)
    {
        deck.videoTrack = {pictures, NEXUS_VideoCodec_eH264};
        deck.audioTrack = {sound, codec};
        deck.videoChannel = NEXUS_Playpump_OpenPidChannel(deck.playpump, pictures, nullptr);
        deck.audioChannel = NEXUS_Playpump_OpenPidChannel(deck.playpump, sound, nullptr);
        deck.startDecoders();
        ASSERT_EQ(NEXUS_Playpump_Start(deck.playpump), NEXUS_SUCCESS);
    }

    // Gives the number of bytes taken, which may be fewer than offered. It is 0 while the pump is
    // stopped or full.
    size_t write(const QByteArray &bytes) const
    {
        size_t taken = 0;
        NEXUS_Playpump_Write(deck.playpump, bytes.constData(), bytes.size(), &taken);
        return taken;
    }
};

TEST_F(Playpump, PlaysFromTheFirstKeyPictureAndPauses)
{
    const QByteArray stream = readFile(media::path("h264-aac.ts"));
    EXPECT_EQ(write(stream), 0u) << "it is not started";
    start(videoPid, audioPid, NEXUS_AudioCodec_eAac);
    // 11/24 of 12 seconds is 5.5 s. Key pictures come every 2 s, so the first one that can be
    // decoded is at 6 s.
    write(stream.mid(stream.size() * 11 / 24));
    ASSERT_TRUE(waitUntil([&] { return media::timeOnScreen() >= 0; }));
    EXPECT_GE(media::timeOnScreen(), 6000);
    EXPECT_TRUE(media::waitForTone(media::firstTrackTone));

    NEXUS_Playpump_SetPause(deck.playpump, true);
    EXPECT_TRUE(media::waitForTone(0));
    const uint32_t pts = deck.audioStatus().pts;
    size_t taken = 0;
    // Nothing drains the pump while it is paused, so the repeated writes fill it to the last byte.
    // Only the result of the last round counts.
    for (int round = 0; round < 100; ++round)
        taken = write(stream);
    NEXUS_PlaypumpStatus status;
    NEXUS_Playpump_GetStatus(deck.playpump, &status);
    EXPECT_EQ(taken, 0u);
    EXPECT_EQ(status.fifoDepth, status.fifoSize);
    EXPECT_EQ(deck.audioStatus().pts, pts);

    NEXUS_Playpump_SetPause(deck.playpump, false);
    EXPECT_TRUE(media::waitForTone(media::firstTrackTone));
    NEXUS_Playpump_Stop(deck.playpump);
    EXPECT_TRUE(media::waitForTone(0));
    EXPECT_EQ(deck.videoStatus().fifoDepth, 0u);
}

TEST_F(Playpump, GoesOnWhereItWasAfterItsDecodersHaveStoppedOneByOne)
{
    start(videoPid, audioPid, NEXUS_AudioCodec_eAac);
    write(readFile(media::path("h264-aac.ts")));
    ASSERT_TRUE(waitUntil([&] { return deck.videoStatus().pts != 0 && deck.audioStatus().pts != 0; }));
    NEXUS_SimpleVideoDecoder_Stop(deck.video);
    // By then more of the stream has been read.
    const uint32_t later = deck.audioStatus().pts + 2000 * 45;
    // Time stamps count 45 to the millisecond, so the sound goes on for two more seconds, or 90000
    // ticks, after the pictures have stopped.
    ASSERT_TRUE(waitUntil([&] { return deck.audioStatus().pts > later; }));
    const uint32_t reached = deck.audioStatus().pts;
    NEXUS_SimpleAudioDecoder_Stop(deck.audio);

    // Paused first, so that the time stamp read below is still the one at which the decoders
    // began.
    NEXUS_Playpump_SetPause(deck.playpump, true);
    deck.startDecoders();
    ASSERT_TRUE(waitUntil([&] { return deck.videoStatus().pts != 0; }));
    // Within 300 ms of where the sound stopped, so neither two seconds back, where the pictures
    // stopped, nor ahead at what the pump has already read.
    EXPECT_NEAR(deck.videoStatus().pts, reached, 300 * 45);
}

TEST_F(Playpump, TakesPacketsWithTimeStamps)
{
    // Each packet of 188 bytes has 4 bytes of time stamp in front, which makes 192. The pump has
    // to know before it starts.
    const NEXUS_PlaypumpSettings settings{NEXUS_TransportType_eTs, NEXUS_TransportTimestampType_e32Binary};
    NEXUS_Playpump_SetSettings(deck.playpump, &settings);
    start(0x1011, 0x1100, NEXUS_AudioCodec_eAc3);
    write(readFile(media::path("h264-ac3.m2ts")));
    EXPECT_TRUE(media::waitForTime(4600, 12000)) << "past the wrap of its clock";
    EXPECT_TRUE(media::waitForTone(media::firstTrackTone));
}

TEST_F(Playpump, PlaysAacInEitherWrapping)
{
    start(0x1FF0, 0x100, NEXUS_AudioCodec_eAac);
    // The latm flag makes ffmpeg wrap the AAC in LATM instead of its usual ADTS. The codec asked
    // for is the same in both cases.
    write(readFile(media::make(
        {"/tmp/a.ts", "12", "none", "1", "-c:a", "aac", "-aac_coder", "fast", "-mpegts_flags", "latm"})));
    EXPECT_TRUE(media::waitForTone(media::firstTrackTone))
        << "and does not wait for pictures that never come";
}

// The decoders run before the first packet is fed, so they see the broadcast from its beginning.
struct ParserBand : AvTest {
    ParserBand()
    {
        deck.videoTrack = {videoPid, NEXUS_VideoCodec_eMpeg2};
        deck.audioTrack = {audioPid + 1, NEXUS_AudioCodec_eAc3};
        deck.videoChannel = NEXUS_PidChannel_Open(1, videoPid, nullptr);
        deck.audioChannel = NEXUS_PidChannel_Open(1, audioPid + 1, nullptr);
        deck.startDecoders();
    }

    /// Sends a part of the film as a station would, without the packets of one PID.
    void broadcast(int fromTenth, int toTenth, unsigned missingPid = velmo::transport::nullPid)
    {
        constexpr int size = TsDemuxer::packetSize;
        const int packets = stream.size() / size;
        for (int tenth = fromTenth; tenth < toTenth; ++tenth) {
            QByteArray sent;
            // Multiplying before dividing spreads the remainder over the 120 parts. Each part ends
            // where the next begins, so no packet is lost or sent twice.
            for (int i = packets * tenth / 120; i < packets * (tenth + 1) / 120; ++i) {
                const QByteArray packet = stream.mid(i * size, size);
                if (velmo::transport::Packet{reinterpret_cast<const uint8_t *>(packet.data())}.pid() !=
                    missingPid)
                    sent += packet;
            }
            NEXUS_ParserBand_Feed(1, sent.constData(), sent.size());
            std::this_thread::sleep_for(100ms);
        }
    }

    const QByteArray stream = readFile(media::path("mpeg2-ac3.ts"));
};

TEST_F(ParserBand, PlaysABroadcastThroughALossOfSignalAndALoop)
{
    // Sends the last 1.5 seconds. After the silence the film begins again at 0, so the stamps jump
    // back as they do when a station loops.
    broadcast(105, 120);
    EXPECT_TRUE(media::waitForTime(11500, 12000));
    ASSERT_TRUE(media::waitForTone(0));

    media::Recorder recorder;
    broadcast(0, 15);
    EXPECT_TRUE(media::waitForTime(1000, 1600));
    const media::Sound sound = recorder.stop();
    EXPECT_EQ(sound.trackTone(), media::secondTrackTone);
    EXPECT_GT(media::strength(sound.right, 1000), 0.02) << "second 0 is heard";
}

TEST_F(ParserBand, ATrackThatDropsOutDoesNotHoldTheOtherUp)
{
    const auto time = [this] {
        uint32_t stc = 0;
        NEXUS_StcChannel_GetStc(deck.stc, &stc);
        return int(stc / 45);
    };
    broadcast(0, 15);
    ASSERT_GT(time(), 0);
    // The sound is missing from 1.5 to 3.5 s and the pictures from 4 to 8 s. The half second sent
    // after each loss closes the gap, so the stream itself runs on without a jump.
    for (const auto &[missing, from, to] : {std::tuple(audioPid + 1, 15, 35), {videoPid, 40, 80}}) {
        broadcast(from, to, missing);
        const int before = time();
        broadcast(to, to + 5);
        EXPECT_GT(time(), before) << "without " << missing;
    }
}

} // namespace
