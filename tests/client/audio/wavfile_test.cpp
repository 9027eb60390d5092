/*
 * Writes WAV content to one fixed path, reads it back with readWAV and checks either the samples
 * and settings or the reason in the log. The good cases share eight bytes of samples, which is two
 * stereo frames of 16 bits.
 */
#include "audio/wavfile.h"
#include "wav.h"

#include <support/logcapture.h>
#include <support/testing.h>

using namespace velmo;
using namespace velmo::test;

namespace {

const QByteArray samples = chunk("data", "abcdefgh");

std::optional<AudioPlayer::SampleData> read(const QByteArray &content)
{
    writeFile("/tmp/sound.wav", content);
    return readWAV("/tmp/sound.wav");
}

} // namespace

TEST(WavFile, FindsTheSamples)
{
    // The reader has to step over chunks by their size: a LIST chunk whose content is "data" must
    // not pass for the samples, and an odd chunk may or may not have its padding byte. Nine raw
    // bytes lose the last one, as frames are four bytes.
    const std::pair<const char *, QByteArray> cases[] = {
        {"plain", wav(formatChunk() + samples)},
        {"18-byte format", wav(formatChunk(2, 44100, 1, 2) + samples)},
        {"extensible", wav(formatChunk(2, 44100, 0xFFFE, 24) + samples)},
        {"other chunks", wav(formatChunk() + chunk("LIST", "data") + samples + chunk("id3 ", "tags"))},
        {"padded odd chunk", wav(formatChunk() + chunk("LIST", "odd") + '\0' + samples)},
        {"unpadded odd chunk", wav(formatChunk() + chunk("LIST", "odd") + samples)},
        {"raw", "abcdefghi"},
    };
    for (const auto &[name, content] : cases) {
        const auto sample = read(content);
        ASSERT_TRUE(sample) << name;
        EXPECT_EQ(sample->data, "abcdefgh") << name;
        EXPECT_TRUE(sample->settings == AudioPlayer::SampleSettings()) << name;
    }

    // Exactly 1 MiB is still accepted; one byte more is refused in the next test.
    const auto mono = read(wav(formatChunk(1, 48000) + chunk("data", QByteArray(1 << 20, 0))));
    ASSERT_TRUE(mono);
    EXPECT_TRUE((mono->settings == AudioPlayer::SampleSettings{16, 48000, false}));
}

TEST(WavFile, RefusesWhatItCannotPlayAndSaysWhy)
{
    const std::pair<QByteArray, const char *> cases[] = {
        {wav("").left(10), "Not a WAV file."},
        {wav(formatChunk()).left(30), "No 'data' chunk"},
        {wav(formatChunk() + "LIST\xff\xff\xff\xff" + samples), "No 'data' chunk"},
        {wav(formatChunk(3) + samples), "Invalid number of channels 3"},
        {wav(formatChunk() + chunk("data", QByteArray((1 << 20) + 1, 0))), "too big"},
        {wav(formatChunk() + samples).chopped(3), "requested: 8 actual: 5"},
    };
    for (const auto &[content, reason] : cases) {
        // A new capture for each case keeps an earlier reason from satisfying a later one.
        const LogCapture log;
        EXPECT_FALSE(read(content)) << reason;
        EXPECT_TRUE(log.contains(reason)) << reason;
    }
}
