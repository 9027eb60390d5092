/*
 * These tests write tones to files, play them through the player and measure what is recorded at
 * the output. Pitch tells which file is heard and amplitude tells the volume. The player accepts
 * files between start and stop, so each test starts it before it expects sound.
 */
#include "audio/audioplayer.h"
#include "audio/audioplayerfactory.h"
#include "wav.h"

#include <media.h>
#include <television.h>

#include <QFile>

#include <cmath>

using namespace velmo;
using namespace velmo::test;

namespace {

/// A file with a tone at half of full scale.
QString tone(int hertz, double seconds, int rate = 44100)
{
    QByteArray samples;
    // Each sample is written twice, for left and right, to match the two channels in the format
    // chunk. 16384 is half of the 16-bit range, so a recording at full volume peaks near 0.5. The
    // file is named after the pitch alone: a second tone of the same pitch overwrites the first.
    for (int index = 0; index < seconds * rate; ++index)
        samples += littleEndian<qint16>(16384 * std::sin(2 * M_PI * hertz * index / rate)).repeated(2);
    const QString path = QString("/tmp/%1.wav").arg(hertz);
    writeFile(path, wav(formatChunk(2, rate) + chunk("data", samples)));
    return path;
}

float peak(const media::Sound &sound)
{
    return sound.left.empty() ? 0 : *std::max_element(sound.left.begin(), sound.left.end());
}

class InterfaceSounds : public testing::Test {
protected:
    Server server;
    const std::unique_ptr<AudioPlayer> player = AudioPlayerFactory::createAudioPlayer();
};

} // namespace

TEST_F(InterfaceSounds, PlayOnlyWhileStartedAndFromTheCacheUntilStopped)
{
    const QString click = tone(440, 0.05);
    EXPECT_FALSE(player->playfile(click, true, true));
    ASSERT_TRUE(player->start());
    EXPECT_FALSE(player->start());

    EXPECT_TRUE(player->playfile(click, true, true));
    // With the file gone, the next play can succeed only from the copy kept in memory. After stop
    // that copy is dropped too, and the same call fails.
    QFile::remove(click);
    EXPECT_TRUE(player->playfile(click, true, true));

    EXPECT_TRUE(player->stop(false));
    EXPECT_FALSE(player->stop(false));
    EXPECT_TRUE(tv::waitForState("acquired.audioPlaybacks", 0));
    ASSERT_TRUE(player->start());
    EXPECT_FALSE(player->playfile(click, true, true));
}

TEST_F(InterfaceSounds, FollowEachOtherWholeOrCutEachOtherOff)
{
    ASSERT_TRUE(player->start());
    // The first two last 7.5 s together. If the third did not cut the second off, more than the 7
    // s allowed below would be loud before it began.
    const QString first = tone(440, 2), second = tone(880, 5.5), third = tone(660, 1);
    media::Recorder recorder;
    // Looks at what has been recorded up to now, so the recorder has to exist before the first
    // file is played.
    const auto hears = [&](int hertz) {
        return waitUntil([&] { return media::strength(recorder.soFar().left, hertz) > 0.005; });
    };
    player->playfile(first, false, false);
    player->playfile(second, false, false);
    ASSERT_TRUE(hears(880));
    player->playfile(third, false, true);
    EXPECT_TRUE(hears(660));
    player->stop(false);
    const media::Sound sound = recorder.stop();

    const auto loud =
        std::count_if(sound.left.begin(), sound.left.end(), [](float sample) { return sample > 0.25; });
    const double seconds =
        3.0 * loud / media::Sound::rate; // A sine is above half its peak a third of the time.
    EXPECT_GT(seconds, 1.5);
    EXPECT_LT(seconds, 7.0);
}

TEST_F(InterfaceSounds, TheVolumeOutlastsARestartForAnotherFormat)
{
    // Set before start and kept when the output is opened at 22050 Hz: a quarter of the tone's 0.5
    // gives the 0.125 expected below.
    player->setVolume(25);
    ASSERT_TRUE(player->start());
    player->playfile(tone(880, 10, 22050), true, true);
    ASSERT_TRUE(media::waitForTone(880));
    EXPECT_NEAR(peak(media::listen()), 0.125, 0.02);

    player->setVolume(0);
    player->playfile(tone(440, 2), true, true);
    ASSERT_TRUE(media::waitForTone(0));
    EXPECT_TRUE(media::listen().isSilent());
}
