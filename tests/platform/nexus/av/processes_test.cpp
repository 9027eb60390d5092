/*
 * Checks what becomes of decoders, a running film and open handles when a process dies, stalls or
 * sends bad data. A second process serves as host or player and is killed or frozen with signals,
 * while a deck in the test process plays, pauses and seeks. What reaches the screen and the
 * speakers is read back through the media and tv helpers. The last tests close handles under a
 * running film.
 */
#include "avtest.h"

#include "avhost/protocol.h"
#include "core/sharedmemory.h"
#include "link/link.h"

#include <nexus/audioplayback.h>

#include <atomic>
#include <cmath>
#include <csignal>

using namespace velmo::test;

namespace {

// The role is "host" or the path of a film to play. The constructor waits for "ready", so a test
// can count on the program from its next line on.
struct Peer : Program {
    explicit Peer(const QString &role) : Program({"/opt/velmo/tests/nexusav_peer", role})
    {
        EXPECT_TRUE(waitForOutput("ready"));
    }

    void kill()
    {
        // SIGKILL cannot be caught, so the program gets no chance to release what it holds.
        signal(SIGKILL);
        waitForExit();
    }
};

TEST(Acquiring, ADecoderHasOneHolderAndIsFreeWhenThatDies)
{
    EXPECT_EQ(NEXUS_SimpleVideoDecoder_Acquire(NEXUS_ANY_ID), nullptr) << "no board";
    const Host host;
    EXPECT_EQ(NEXUS_SimpleVideoDecoder_Acquire(NEXUS_ANY_ID), nullptr) << "not offered";
    offerDecoders(host.window);

    Peer player(media::path("h264-aac.mp4"));
    ASSERT_TRUE(media::waitForTime(0, 12000));
    ASSERT_TRUE(media::waitForTone(media::firstTrackTone));
    EXPECT_EQ(NEXUS_SimpleVideoDecoder_Acquire(NEXUS_ANY_ID), nullptr);
    EXPECT_EQ(NEXUS_SimpleAudioDecoder_Acquire(NEXUS_ANY_ID), nullptr);

    player.kill();
    EXPECT_TRUE(media::waitForTime(-1, -1));
    EXPECT_TRUE(media::waitForTone(0));
    // A decoder that one round failed to give back would make the next round fail.
    for (int round = 0; round < 20; ++round)
        const Deck deck; // which fails unless it gets both

    EXPECT_TRUE(NEXUS_SimpleAudioPlayback_Acquire(NEXUS_ANY_ID));
    EXPECT_TRUE(NEXUS_SimpleAudioPlayback_Acquire(NEXUS_ANY_ID));
    EXPECT_FALSE(NEXUS_SimpleAudioPlayback_Acquire(NEXUS_ANY_ID));
}

TEST(Acquiring, AFilmGoesOnWithTheNextBoard)
{
    Peer first("host");
    Deck deck;
    ASSERT_TRUE(deck.play(media::path("h264-aac.mp4")));
    ASSERT_TRUE(media::waitForTime(0, 12000));
    first.kill();
    const int position = deck.position();
    ASSERT_TRUE(waitUntil([&] { return deck.position() > position + 300; }));
    // Pause and seek happen while there is no host, so the second one can show 2000 only if it is
    // told the deck's present state.
    deck.pause();
    deck.seek(2000);

    const Peer second("host");
    EXPECT_TRUE(media::waitForTime(2000, 2000));
    deck.resume();
    EXPECT_TRUE(media::waitForTone(media::firstTrackTone));
}

TEST(Acquiring, AFilmCatchesUpWithABoardThatStoodStill)
{
    Peer board("host");
    Deck deck;
    ASSERT_TRUE(deck.play(media::path("h264-aac.mp4")));
    ASSERT_TRUE(media::waitForTime(0, 12000));
    // SIGSTOP leaves the process alive with its connections open, so this is not the same as a
    // dead host.
    board.signal(SIGSTOP);
    runFor(1500ms);
    deck.pause();
    deck.seek(9000);
    runFor(200ms);
    board.signal(SIGCONT);
    EXPECT_TRUE(media::waitForTime(9000, 9000));
}

TEST(Lending, TheBoardReturnsUnseenWhatDoesNotLieInItsMemory)
{
    using namespace velmo::nexus;
    const AvTest::HostWithDecoders host;
    std::atomic<int> notices = 0;
    Link link;
    ASSERT_TRUE(link.open(videoDecoderService, NEXUS_ANY_ID, {[&](const Message &) { ++notices; }, {}, {}}));
    const auto memory = SharedMemory::create("picture", 4096);
    // With all three planes at 128 the picture is a neutral grey. Stretched from video range that
    // is (128 - 16) * 255 / 219, or about 130 in each colour.
    std::memset(memory->data(), 128, memory->size());

    // The planes fill 64 * 36 = 2304 bytes, then twice 32 * 18 = 576, and end at 3456, inside the
    // 4096 bytes of memory.
    const ShowPicture sound{0, 64, 36, {}, Field::Both, 16.0 / 9, {0, 2304, 2880}, {64, 32, 32}};
    std::vector<ShowPicture> broken(7, sound);
    // Each copy breaks one field. A height of 3600 needs 230400 bytes of luma, a width of 65
    // exceeds the pitch of 64, the huge offset and pitch can overflow 32-bit sums, and NAN
    // compares false with everything.
    broken[0].height = 3600;
    broken[1].width = 65;
    broken[2].width = -64;
    broken[3].offsets[2] = UINT32_MAX;
    broken[4].pitches[0] = -64;
    broken[5].pitches[1] = INT32_MAX;
    broken[6].shape = NAN;
    for (const ShowPicture &picture : broken)
        link.send(Message(picture, memory->descriptor()));
    link.send(sound);
    EXPECT_TRUE(waitUntil([&] { return notices == 2; }));
    EXPECT_EQ(tv::pixel(640, 360), QColor(Qt::black));

    link.send(Message(sound, memory->descriptor()));
    EXPECT_TRUE(tv::waitForPixel(640, 360, QColor(130, 130, 130)));
}

TEST(SoundCard, GetsWhatTheMixerMakes)
{
    // SDL's disk driver writes the samples to a file. Both variables must be set before the host
    // opens its sound card.
    qputenv("SDL_AUDIODRIVER", "disk");
    qputenv("SDL_DISKAUDIOFILE", "/tmp/card.raw");
    const AvTest::HostWithDecoders host;
    EXPECT_TRUE(tv::state("sound.card").asBool());
    Deck deck;
    ASSERT_TRUE(deck.play(media::path("song.wav")));
    EXPECT_TRUE(waitUntil([] {
        // A tenth of a second at 4 bytes a frame, for example 19200 bytes at a rate of 48000.
        constexpr int lastTenth = media::Sound::rate / 10 * 4;
        return media::Sound::from(readFile("/tmp/card.raw").right(lastTenth)).trackTone() ==
               media::firstTrackTone;
    }));
}

using Handles = AvTest;

TEST_F(Handles, MayBeClosedInAnyOrderAndAreThenRefused)
{
    ASSERT_TRUE(deck.play(media::path("h264-aac.mp4")));
    ASSERT_GE(deck.waitForPts(), 0);
    NEXUS_StcChannel_Close(deck.stc);
    EXPECT_TRUE(media::waitForTime(200, 12000));
    NEXUS_PidChannel_Close(deck.videoChannel);
    EXPECT_FALSE(deck.videoStatus().started);
    NEXUS_Playback_Destroy(deck.playback);
    EXPECT_FALSE(deck.audioStatus().started);
    NEXUS_Playpump_Close(deck.playpump);

    const NEXUS_SimpleAudioDecoderStartSettings orphaned{deck.audioChannel, NEXUS_AudioCodec_eAac};
    EXPECT_NE(NEXUS_SimpleAudioDecoder_Start(deck.audio, &orphaned), NEXUS_SUCCESS);
    EXPECT_NE(NEXUS_Playback_Seek(deck.playback, 0), NEXUS_SUCCESS);
    EXPECT_EQ(NEXUS_Playpump_OpenPidChannel(deck.playpump, 1, nullptr), nullptr);
}

TEST_F(Handles, MayBeClosedFromTheEndOfStreamCallback)
{
    NEXUS_PlaybackSettings settings;
    NEXUS_Playback_GetSettings(deck.playback, &settings);
    // Only the function is replaced. The context stays as GetSettings returned it, and the
    // callback takes it to be the deck.
    settings.endOfStreamCallback.callback = [](void *context, int) {
        auto &deck = *static_cast<Deck *>(context);
        deck.stopDecoders();
        NEXUS_Playback_Stop(deck.playback);
        NEXUS_Playback_Destroy(deck.playback);
        NEXUS_SimpleVideoDecoder_Release(deck.video);
        ++deck.ends;
    };
    NEXUS_Playback_SetSettings(deck.playback, &settings);
    ASSERT_TRUE(deck.play(media::path("short.mp4")));
    EXPECT_TRUE(deck.waitForEnd());
    EXPECT_TRUE(tv::waitForState("acquired.videoDecoders", 0));
}

} // namespace
