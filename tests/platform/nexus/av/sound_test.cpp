/*
 * Checks the sound that leaves the box by recording it and measuring how strong single frequencies
 * are in each ear. The first tests play films through the deck, and the Pcm fixture feeds a
 * generated sine through the playback's buffer calls, alone or along with a film. The last test
 * needs no host: it drives a Mixer directly from a ring of samples and simulated times.
 */
#include "avtest.h"

#include "avhost/mixer.h"

#include <nexus/audioplayback.h>
#include <rig/action.h>

#include <cmath>

using namespace velmo::test;
using namespace velmo::nexus;
using namespace testing;

namespace {

using Sound = AvTest;

TEST_F(Sound, MixesSurroundDownToBothEars)
{
    standAt("surround.mkv", 3000);
    media::Recorder recorder;
    deck.resume();
    ASSERT_TRUE(deck.waitForEnd());
    const media::Sound sound = recorder.stop();
    // All limits hang on this strength. If it is 0.1, the right ear must have 0.09 to 0.11 of the
    // same tone, while 880 Hz must exceed 0.05 on the left and stay below 0.02 on the right.
    const double centre = media::strength(sound.left, 440);
    EXPECT_GT(centre, 0.01);
    EXPECT_NEAR(media::strength(sound.right, 440), centre, centre / 10);
    EXPECT_GT(media::strength(sound.left, 880), centre / 2) << "the rear left";
    EXPECT_LT(media::strength(sound.right, 880), centre / 5);
}

TEST_F(Sound, IsSilentWhileHdmiIsMutedOrUnplugged)
{
    ASSERT_TRUE(deck.play(media::path("song.flac")));
    const NEXUS_AudioOutputHandle output = NEXUS_HdmiOutput_GetAudioConnector(host.hdmi);
    // Every way takes true to silence and false to undo it. The tone awaited at the start of the
    // next round shows that the undoing worked.
    const std::function<void(bool)> ways[] = {
        [&](bool mute) {
            const NEXUS_AudioOutputSettings settings{mute};
            NEXUS_AudioOutput_SetSettings(output, &settings);
        },
        [&](bool mute) { NEXUS_HdmiOutput_SetAVMute(host.hdmi, mute); },
        [&](bool mute) { tv::command(mute ? "hdmi off" : "hdmi on"); },
    };
    for (const auto &setMuted : ways) {
        deck.seek(0);
        ASSERT_TRUE(media::waitForTone(media::firstTrackTone));
        setMuted(true);
        EXPECT_TRUE(media::listen(100ms).isSilent());
        EXPECT_TRUE(tv::state("sound.muted").asBool());
        setMuted(false);
    }
}

struct Pcm : AvTest {
    // Runs before the base class is destroyed, so the playback is released while the host still
    // exists.
    ~Pcm() override { NEXUS_SimpleAudioPlayback_Release(playback); }

    void start(unsigned rate, unsigned bits, bool stereo)
    {
        // Kept in the fixture because write() shapes its samples by it, so start() has to come
        // first.
        format = {rate, bits, stereo, false, room};
        ASSERT_EQ(NEXUS_SimpleAudioPlayback_Start(playback, &format), NEXUS_SUCCESS);
    }

    /// 660 Hz at half the full level, in pieces that cut through samples.
    void write(std::chrono::milliseconds length)
    {
        QByteArray bytes;
        for (unsigned i = 0; i < format.sampleRate * length.count() / 1000; ++i) {
            // Full level is 1 << 31, so 1 << 30 is half of it.
            const auto sample =
                uint32_t(int32_t(std::sin(2 * M_PI * 660 * i / format.sampleRate) * (1 << 30)));
            // The bool counts as 0 or 1 and gives one or two channels. The shifts pick the top
            // bytes of the sample, lowest first: 8, 16 and 24 for 24 bits, only 24 for 8 bits.
            // Samples of 8 bits are unsigned, so the xor moves silence from 0 to 0x80.
            for (int channel = 0; channel <= format.stereo; ++channel)
                for (unsigned shift = 32 - format.bitsPerSample; shift < 32; shift += 8)
                    bytes += char(sample >> shift ^ (format.bitsPerSample == 8 ? 0x80 : 0));
        }
        while (!bytes.isEmpty()) {
            // Read before asking for a buffer, so that a call arriving between the two is not
            // missed by the wait below.
            const int calls = room.calls();
            void *buffer = nullptr;
            size_t size = 0;
            ASSERT_EQ(NEXUS_SimpleAudioPlayback_GetBuffer(playback, &buffer, &size), NEXUS_SUCCESS);
            ASSERT_TRUE(size > 0 || waitUntil([&] { return room.calls() > calls; }));
            // 10001 is odd, so a full piece ends inside a 16-bit sample, and likewise inside a
            // frame of 6 or 8 bytes.
            size = std::min({size, size_t(bytes.size()), size_t(10001)});
            memcpy(buffer, bytes.constData(), size);
            bytes.remove(0, int(size));
            ASSERT_EQ(NEXUS_SimpleAudioPlayback_WriteComplete(playback, size), NEXUS_SUCCESS);
        }
    }

    size_t queued() const
    {
        NEXUS_SimpleAudioPlaybackStatus status;
        NEXUS_SimpleAudioPlayback_GetStatus(playback, &status);
        return status.queuedBytes;
    }

    media::Sound play(std::chrono::milliseconds length)
    {
        // Recording begins before the first write, so the start of the sound is caught as well.
        media::Recorder recorder;
        runFor(20ms);
        write(length);
        EXPECT_TRUE(waitUntil([&] { return queued() == 0; }));
        return recorder.stop();
    }

    // Needs at least one sample, because the maximum of an empty range is its end and must not be
    // read.
    static double level(const std::vector<float> &samples)
    {
        return *std::max_element(samples.begin(), samples.end());
    }

    velmo::test::Action room;
    NEXUS_SimpleAudioPlaybackStartSettings format;
    const NEXUS_SimpleAudioPlaybackHandle playback = NEXUS_SimpleAudioPlayback_Acquire(NEXUS_ANY_ID);
};

TEST_F(Pcm, PlaysEveryLayoutAtItsPitchAndLevel)
{
    for (const auto &[rate, bits, stereo] :
         {std::tuple(44100, 16, true), {8000, 8, false}, {96000, 24, true}, {48000, 32, false}}) {
        SCOPED_TRACE(bits);
        start(rate, bits, stereo);
        const media::Sound sound = play(200ms);
        EXPECT_EQ(sound.trackTone(), 660);
        EXPECT_NEAR(level(sound.left), 0.5, 0.05);
        EXPECT_NEAR(level(sound.right), 0.5, 0.05);
        NEXUS_SimpleAudioPlayback_Stop(playback);
    }
}

TEST_F(Pcm, CallsBackForMoreAndPlaysAllOfALongSound)
{
    start(48000, 16, true);
    const media::Sound sound = play(1200ms);
    EXPECT_GT(room.calls(), 0);
    // 0.25 is half the height of this sine. Of 57600 frames a third, 19200, lie above it, and the
    // tolerance of 100 would not cover the loss of a single full piece, which is 2500 frames.
    const auto loud =
        std::count_if(sound.left.begin(), sound.left.end(), [](float sample) { return sample > 0.25; });
    EXPECT_NEAR(loud, 1.2 * 48000 / 3, 100) << "a sine is above half its height for a third of the time";
}

TEST_F(Pcm, HeedsVolumeAndFlush)
{
    start(44100, 16, true);
    // A quarter of the usual 0.5 leaves 0.125 on the left, and 0 silences the right.
    const NEXUS_SimpleAudioPlaybackSettings volume{NEXUS_AUDIO_VOLUME_LINEAR_NORMAL / 4, 0};
    NEXUS_SimpleAudioPlayback_SetSettings(playback, &volume);
    const media::Sound sound = play(100ms);
    EXPECT_NEAR(level(sound.left), 0.125, 0.01);
    EXPECT_EQ(level(sound.right), 0);

    write(300ms);
    NEXUS_SimpleAudioPlayback_Flush(playback);
    EXPECT_EQ(queued(), 0u);
    EXPECT_TRUE(media::listen(100ms).isSilent());
}

TEST_F(Pcm, MixesWithAFilm)
{
    ASSERT_TRUE(deck.play(media::path("song.wav")));
    ASSERT_TRUE(media::waitForTone(media::firstTrackTone));
    start(44100, 16, true);
    const media::Sound sound = play(500ms);
    EXPECT_GT(media::strength(sound.left, 440), 0.1);
    EXPECT_GT(media::strength(sound.left, 660), 0.03);
}

// With a sound card that runs 0.1 % fast or slow, a saw's teeth must stay on time and unbroken.
TEST(Mixer, FollowsTheClockWithoutJumps)
{
    // A block of 480 frames lasts 10 ms at 48000 frames a second. Over 6000 blocks an error of 10
    // us each adds up to 60 ms or 2880 frames, so a mixer that ignored the clock would fail.
    for (const auto blockTime : {9990us, 10010us}) {
        const auto memory = SharedMemory::create("test", sizeof(SoundRing));
        SoundRing &ring = *new (memory->data()) SoundRing;
        for (int frame = 0; frame < SoundRing::capacity; ++frame)
            ring[frame].left = int16_t(frame % 32768);
        ring.zero = 0;
        Mixer mixer;
        mixer.addInput(memory);

        SoundFrame block[480];
        int last = -1;
        for (int count = 0; count < 6000; ++count) {
            // The frame that belongs at the start of this block: for block 100 at 9990 us that is
            // 999 ms, or frame 47952.
            const int64_t due = std::chrono::floor<SoundFrames>(count * blockTime).count();
            // The writer stays 5000 frames ahead, so the ring does not run dry.
            ring.end = due + 5000;
            mixer.mix(block, 480, Mixer::Instant(count * blockTime));
            // Mixing has moved next past the block, so 480 is taken off again. The start may be
            // 144 frames or 3 ms off.
            ASSERT_NEAR(ring.next - 480, due, 48 * 3);
            // Leaves out the places where the saw falls back to 0. Elsewhere a step of 0, 1 or 2
            // from the last block is allowed, so at most one frame is repeated or skipped there.
            if (block[0].left > 2) {
                ASSERT_NEAR(block[0].left, last + 1, 1);
            }
            last = block[479].left;
        }
    }
}

} // namespace
