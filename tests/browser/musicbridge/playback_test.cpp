// From a page's calls to the television's sound.

#include "musicpage.h"

#include "audio/audiotrack.h"

#include <media.h>
#include <television/television.h>

#include <malloc.h>

#include <cmath>

using namespace velmo::test;
using testing::ElementsAre;

namespace {

constexpr int rate = media::Sound::rate, seconds = 20;

/// Each frame of the song holds its own number: the left sample counts frames, the right one its rounds.
QByteArray countingSong()
{
    // These 44 bytes are fixed and do not follow the constants above; SetUp counts on their number
    // when it cuts the song.
    QByteArray song = QByteArray::fromHex("52494646 ffffffff 57415645 666d7420 10000000 0100 0200 80bb0000 "
                                          "00ee0200 0400 1000 64617461 00983a00");
    for (int frame = 0; frame < seconds * rate; ++frame) {
        // Frame 123456 becomes 3456 on the left and 1012 on the right. The right sample is at
        // least 1000, so a zero there can only be silence.
        const int16_t samples[] = {int16_t(frame % 10000), int16_t(1000 + frame / 10000)};
        song.append(reinterpret_cast<const char *>(samples), sizeof samples);
    }
    return song;
}

/// The song's frames that were heard without a break, in milliseconds.
struct Stretch {
    double from, to;
};

// Turns a recording back into the numbers of the song's frames and starts a new stretch wherever
// they don't follow one another.
std::vector<Stretch> stretchesOf(const media::Sound &sound)
{
    std::vector<Stretch> stretches;
    // With -2 for silence, the next number in line would be -1, which no frame has. So the first
    // frame after silence opens a stretch, frame 0 included.
    long last = -2;
    for (size_t i = 0; i < sound.left.size(); ++i) {
        // Undoes the counting: 1012 on the right and 3456 on the left give 12 * 10000 + 3456.
        const long frame = sound.right[i] == 0 ? -2
                                               : (std::lround(sound.right[i] * 32768) - 1000) * 10000 +
                                                     std::lround(sound.left[i] * 32768);
        if (frame >= 0 && frame != last + 1)
            stretches.push_back({frame * 1000.0 / rate, 0});
        // The end is exclusive: a stretch whose last frame is 47999 ends at 1000 ms.
        if (frame >= 0)
            stretches.back().to = (frame + 1) * 1000.0 / rate;
        last = frame;
    }
    return stretches;
}

/// A loaded machine may leave the output waiting, but the song must go on where it was.
std::vector<Stretch> joined(const std::vector<Stretch> &stretches)
{
    std::vector<Stretch> result;
    for (const Stretch &stretch : stretches) {
        // One millisecond is 48 frames. A larger step forward or back, from a seek or a repeated
        // piece, stays a stretch of its own.
        if (result.empty() || std::abs(stretch.from - result.back().to) > 1)
            result.push_back(stretch);
        result.back().to = stretch.to;
    }
    return result;
}

/// It starts before the engine, which changes the environment for the processes that it starts.
struct WithServer {
    Server server;
};

// Bases are constructed in the order listed, so the server is there before the page's host and
// goes after it.
struct Playback : WithServer, MusicPage {
    void SetUp() override
    {
        writeFile("/data/music/counting.wav", countingSong());
        // One second of sound, at 4 bytes a frame, behind the header of the full song. The
        // catalogue lists it once with a minute and once without a length.
        writeFile("/data/music/second.wav", countingSong().left(44 + 4 * rate));
        writeFile("/data/music/noise.wav", "no sound");
        writeFile("/data/music/catalogue.json", R"({"albums": [{"id": "tests", "tracks": [
            {"id": "counting", "file": "counting.wav", "duration": 20000}, {"id": "noise", "file": "noise.wav"},
            {"id": "shorter", "file": "second.wav", "duration": 60000}, {"id": "unmeasured", "file": "second.wav"},
            {"id": "lost", "file": "../../etc/passwd"}, {"id": "sample", "file": "songs/lemon-street.mp2", "duration": 60000}]}]})");
        // The files come before the page and the login, so the session finds this catalogue.
        reload();
        logIn();
        // Starting at -1 lets a test tell a reported 0 from no report.
        host.evaluate("position = -1, Spotify.SpotifyPlugin.addEventListener('TrackProgress', seconds => "
                      "position = seconds)");
    }
};

TEST_F(Playback, PausesAndSeeksNeitherSkipNorRepeat)
{
    // The song is loaded but held, so position 0 is reported with nothing heard and the flag still
    // clear.
    ASSERT_EQ(host.evaluate("S.playerLoad(track('counting')), S.playerPlay(false)"), "0");
    ASSERT_TRUE(host.waitFor("position === 0"));
    EXPECT_FALSE(videoIsPlaying);

    media::Recorder recorder;
    const auto playsTo = [&](double second) {
        host.evaluate("S.playerPlay(true)");
        ASSERT_TRUE(host.waitFor(QString("position > %1").arg(second)));
    };
    // Pauses between 0 and 2 seconds must leave no trace in the joined stretches; a lost or
    // repeated piece of more than a millisecond would show as a further one.
    for (const double second : {0.3, 0.9, 1.5}) {
        playsTo(second);
        host.evaluate("S.playerPlay(false)");
        runFor(150ms);
    }
    playsTo(2);
    // One seek comes while the song plays and has a pause after it; the other is followed at once
    // by a pause, before playing on to the end.
    host.evaluate("S.playerSeek(15000)");
    playsTo(15.2);
    host.evaluate("S.playerPlay(false)");
    playsTo(16);
    host.evaluate("S.playerSeek(19000), S.playerPlay(false)");
    playsTo(19.999);
    // Gives the recorder time to take in the last frames after the position has reached the end.
    runFor(300ms);

    const std::vector<Stretch> heard = joined(stretchesOf(recorder.stop()));
    // One stretch from the start and one from each seek. The end of the first two is open, as it
    // depends on when the seek came.
    ASSERT_EQ(heard.size(), 3u);
    EXPECT_EQ(heard[0].from, 0);
    EXPECT_EQ(heard[1].from, 15000);
    EXPECT_EQ(heard[2].from, 19000);
    EXPECT_EQ(heard[2].to, 20000);
    EXPECT_EQ(host.evaluate("position"), "20");
    // The flag is still set after the song has ended.
    EXPECT_TRUE(__atomic_load_n(&videoIsPlaying, __ATOMIC_RELAXED));
}

TEST_F(Playback, TracksAreReplacedWhileTheyPlay)
{
    host.evaluate("tracks = [track('counting'), track('sample')], 0");
    // The waits run from 0 to 8 ms. As 9 is odd and the tracks alternate, both tracks meet each
    // wait, so a replacement falls into different moments of starting up.
    for (int i = 0; i < 500; ++i) {
        ASSERT_EQ(host.evaluate(QString("S.playerLoad(tracks[%1]) + S.playerPlay(true)").arg(i % 2)), "0");
        runFor(i % 9 * 1ms);
        // Prints after 99, 299 and 499 tracks, always with the same track loaded, so the figures
        // can be compared by eye; nothing checks them.
        if (i % 200 == 98)
            printf("Heap after %d tracks: %zu\n", i + 1, mallinfo2().uordblks);
    }
    host.evaluate("S.playerLoad(track('counting'))");
    // What is left of the earlier tracks must have faded before the recording starts, or it would
    // count as a stretch.
    ASSERT_TRUE(media::waitForTone(0));
    ASSERT_TRUE(host.waitFor("position === 0"));
    media::Recorder recorder;
    host.evaluate("S.playerPlay(true)");
    ASSERT_TRUE(host.waitFor("position > 0.5"));
    const std::vector<Stretch> heard = joined(stretchesOf(recorder.stop()));
    ASSERT_EQ(heard.size(), 1u);
    EXPECT_EQ(heard[0].from, 0);
}

TEST_F(Playback, ATrackEndsWhenItsLastFrameIsHeardWhateverItsListedLength)
{
    host.evaluate("record(S, 'EndOfTrack')");
    for (const QString song : {"shorter", "unmeasured"}) {
        // Position 1 after the pause means that the song has run out already, so there is no end
        // left to wait for and the round starts afresh.
        do { // Again, if a busy machine comes too late to pause it.
            host.evaluate(
                QString("log = [], position = 0, S.playerLoad(track('%1')), S.playerPlay(true)").arg(song));
            // By now all of it has been delivered.
            ASSERT_TRUE(host.waitFor("position > 0.6"));
            host.evaluate("S.playerPlay(false)");
            // Three more reports let the position settle before it is judged.
            for (int i = 0; i < 3; ++i)
                host.evaluate("await next(Spotify.SpotifyPlugin, 'TrackProgress')");
        } while (host.evaluate("position") == "1");
        // A paused song has not ended, although its last data has been handed over.
        EXPECT_EQ(host.evaluate("log.length"), "0");
        media::Recorder recorder;
        host.evaluate("S.playerPlay(true)");
        EXPECT_THAT(heard(1), ElementsAre("EndOfTrack"));
        // The local name hides the method heard from here on, so the method is called before.
        const std::vector<Stretch> heard = joined(stretchesOf(recorder.stop()));
        ASSERT_EQ(heard.size(), 1u);
        // Neither the listed minute nor a missing length matters: the event waits for the last
        // frame at one second, and no sound is cut off.
        EXPECT_EQ(heard[0].to, 1000);
    }
}

TEST_F(Playback, PausesWhenTheLastPageThatMayUseItHasGone)
{
    // The frame loads the same page and so gets a session of its own, which must be connected
    // before the frame goes, or its going would prove nothing.
    host.evaluate(
        "frame = document.body.appendChild(document.createElement('iframe')), frame.src = location, "
        "S.playerLoad(track('sample')), S.playerPlay(true)");
    ASSERT_TRUE(host.waitFor("position > 0.2 && frame.contentWindow.S?.connectionstate()"));
    host.evaluate("frame.remove()");
    // The outer page may still use the plug-in, so its song goes on; it stops when a page that may
    // not replaces it.
    ASSERT_TRUE(host.waitFor("position > 1"));
    host.show("This page has stopped working");
    EXPECT_TRUE(waitUntil([] { return media::listen().isSilent(); }));
}

TEST_F(Playback, WhatCantBePlayedIsTold)
{
    // The path of the lost track leads out of the music folder, and loading is refused at once.
    // The noise file exists, so its fault is told later, by an event.
    EXPECT_EQ(host.evaluate("[track('lost').getAvailability(), S.playerLoad(track('lost'))]"), "2,3");
    host.evaluate("record(S, 'StreamingError'), S.playerLoad(track('noise')), S.playerPlay(true)");
    EXPECT_THAT(heard(1), ElementsAre("StreamingError 18"));
}

/// Prints the time from a page's calls to the first sound; the first of them also acquires the output.
TEST_F(Playback, ACompressedSongIsHeardFromAnyPlace)
{
    // Going back to 0 between the far places makes each of them a long jump.
    for (const int place : {0, 30000, 0, 50000, 0}) {
        media::Recorder recorder;
        const auto asked = std::chrono::steady_clock::now();
        // Each %1 gets the place, and for 0 the && leaves out the seek.
        host.evaluate(
            QString("S.playerLoad(track('sample')), %1 && S.playerSeek(%1), S.playerPlay(true)").arg(place));
        // Holds from 0.4 to 5.6 seconds after the place, for 30000 from 30.4 to 35.6, so a
        // position left from the round before does not count.
        ASSERT_TRUE(host.waitFor(QString("Math.abs(position - %1 / 1000 - 3) < 2.6").arg(place)));
        const media::Sound sound = recorder.stop();
        ASSERT_FALSE(sound.isSilent());
        const auto silence =
            std::find_if(sound.left.begin(), sound.left.end(), [](float sample) { return sample != 0; }) -
            sound.left.begin();
        // The recording starts before the calls, so the time is its start against theirs plus the
        // silent samples at its beginning, in milliseconds.
        printf("First sound after %ld ms\n", long((sound.start - asked) / 1ms + silence * 1000 / rate));
        host.evaluate("S.playerPlay(false)");
        ASSERT_TRUE(media::waitForTone(0));
    }
}

TEST(AudioTrack, TakesAnyCountOfChannelsAndWhatFits)
{
    Server server;
    const auto playback = NEXUS_SimpleAudioPlayback_Acquire(NEXUS_ANY_ID);
    for (const int channels : {1, 2, 6}) {
        AudioIntegration::AudioTrack track(9000, playback, nullptr);
        track.initialize({0, 44100, channels, 0});
        // At 44100 frames a second, 4410 frames last 0.1 seconds, which is the position awaited
        // below for each count of channels.
        const std::vector<int16_t> frames(4410 * channels, 1000);
        ASSERT_EQ(track.write(frames.data(), 4410), 4410u);
        EXPECT_TRUE(waitUntil([&] { return std::abs(track.getPosition() - 0.1) < 0.002; })) << channels;
        // A full track takes nothing and answers 0 at once, so the writer has to offer the frames
        // again.
        EXPECT_TRUE(waitUntil([&] { return track.write(frames.data(), 4410) == 0; }));
    }
    NEXUS_SimpleAudioPlayback_Release(playback);

    // Without an output and with room for 44 bytes, there is no place for sound: the one frame
    // offered is refused, and the header alone fills the buffer.
    AudioIntegration::AudioTrack mute(9000, nullptr, nullptr, BufferFactory::createBuffer(44));
    mute.initialize({0, 44100, 2, 0});
    EXPECT_EQ(mute.write("four", 1), 0u);
    EXPECT_EQ(mute.pause(), 0);
    mute.writeWaveHeader();
    QByteArray header(43, 0);
    // One byte less than the header has, in keeping with canRead, which in the Buffer test grants
    // 9 of 10 bytes.
    EXPECT_EQ(mute.read(header.data(), 0, 43), 43u);
    EXPECT_EQ(header, QByteArray::fromHex("52494646 24000000 57415645 666d7420 10000000 0100 0200 44ac0000 "
                                          "10b10200 0400 1000 64617461 ffffff"));
}

} // namespace
