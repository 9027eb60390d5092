/*
 * Plays films, songs and endless streams through the deck and judges them by the time readable on
 * screen, the recorded sound and the deck's own position. Most tests follow one path: play or
 * stand at a time, disturb or seek, resume, then wait for a picture, a tone or the end. Recorders
 * are started before the sound they are meant to catch. Stream replaces the file where a test must
 * control when data arrives, and it has to outlive the playback that reads from it.
 */
#include "avtest.h"

#include <QBuffer>
#include <QFile>
#include <QImage>

#include <random>
#include <thread>

using namespace velmo::test;
using namespace testing;

namespace {

// One picture at 25 a second. The last one of a film of 12 seconds therefore begins at 11960.
constexpr int frameTime = 40;
/// In some containers the sound begins a little before the first picture, which then isn't at 0.
constexpr int headStart = 80;

struct Film : AvTest, WithParamInterface<const char *> {};

INSTANTIATE_TEST_SUITE_P(Formats, Film,
                         Values("mpeg2-ac3.ts", "h264-aac.ts", "h264-ac3.m2ts", "mpeg2-mp2.mpg",
                                "h264-aac.mp4", "h264-flac.mkv", "mpeg2-pcm.mkv", "h264-mp3.avi",
                                "mpeg4-ac3.avi"),
                         nameOfFile<const char *>);

TEST_P(Film, ShowsItsPictureAndPlaysItsSoundToTheEnd)
{
    media::Recorder recorder;
    ASSERT_TRUE(deck.play(media::path(GetParam())));
    EXPECT_TRUE(media::waitForTime(300, 12000));
    EXPECT_EQ(recorder.stop().trackTone(), media::firstTrackTone);
    const NEXUS_VideoDecoderStatus status = deck.videoStatus();
    EXPECT_EQ(status.source.width, 320u);
    EXPECT_EQ(status.display.height, 180u);
    EXPECT_EQ(status.aspectRatio, NEXUS_AspectRatio_e16x9);
    EXPECT_GT(status.fifoDepth, 0u);

    deck.pause();
    // Starts within second 11, so the recording made from here to the end must hold that second's
    // sound.
    deck.seek(11100);
    media::Recorder ending;
    deck.resume();
    ASSERT_TRUE(deck.waitForEnd());
    EXPECT_EQ(ending.stop().second(), 11);
    EXPECT_TRUE(media::waitForTime(11960, 11960));
    EXPECT_EQ(deck.ends, 1);
}

TEST_P(Film, SeeksToTheExactPicture)
{
    standAt(GetParam(), 0);
    // The time stamp of the first picture, to be added to each time below, because seeks use the
    // container's times and the screen shows the film's own.
    const int first = deck.waitForPts();
    EXPECT_THAT(first, AllOf(Ge(0), Le(headStart)));
    // On, before and after key pictures, forwards and backwards.
    for (const int time : {5000, 5960, 6000, 6040, 11000, 1320, 0, 40, 9480}) {
        SCOPED_TRACE(time);
        // Aims at the middle of a picture, so that rounded time stamps can't tip the seek to its
        // neighbour. With first at 80, time 5960 seeks to 6060 and must find the picture stamped
        // 6040.
        deck.seek(first + time + frameTime / 2);
        EXPECT_NEAR(deck.waitForPts(), first + time, 1);
        ASSERT_TRUE(media::waitForTime(time, time));
    }

    // An hour is far past the end, so the last picture has to stand there.
    deck.seek(3600'000);
    ASSERT_TRUE(media::waitForTime(11960, 11960));
    deck.seek(first + 2020);
    ASSERT_TRUE(media::waitForTime(2000, 2000));
    EXPECT_EQ(deck.ends, 0) << "it is paused";
}

// The sound's beat is the start of a second; the clock tells when that second's picture was due.
TEST_P(Film, PlaysSoundAndPictureOfTheSameMoment)
{
    standAt(GetParam(), 0);
    const int first = deck.waitForPts();
    deck.seek(first + 4600);
    // Both decoders must have something ready, or sound and picture would not start together on
    // resume.
    ASSERT_TRUE(waitUntil([&] { return deck.audioStatus().pts && deck.videoStatus().pts; }));
    runFor(100ms);
    media::Recorder recorder;
    deck.resume();
    ASSERT_TRUE(waitUntil([&] { return deck.position() > 5400; }));

    auto second5 = std::chrono::steady_clock::time_point::max();
    // A delay between reading the clock and asking for the time can only make the result later, so
    // the earliest of ten readings is the closest.
    for (int reading = 0; reading < 10; ++reading) {
        uint32_t stc = 0;
        NEXUS_StcChannel_GetStc(deck.stc, &stc);
        // The clock runs at 45 ticks per millisecond. At film time 5400 this gives 400, which puts
        // the start of second 5 at 400 ms ago.
        const int since = int(stc - NEXUS_PLAYBACK_FIRST_PTS) / 45 - first - 5000;
        second5 = std::min(second5, std::chrono::steady_clock::now() - since * 1ms);
    }
    const auto beats = recorder.stop().beats();
    ASSERT_THAT(beats, Not(IsEmpty()));
    // Playing began at 4600, so the first beat heard is that of second 5.
    EXPECT_NEAR((beats.front() - second5) / 1ms, 0, 40);
}

struct Song : AvTest, WithParamInterface<const char *> {};

INSTANTIATE_TEST_SUITE_P(Formats, Song,
                         Values("song.mp3", "song.flac", "song.m4a", "song.wav", "station.ogg"),
                         nameOfFile<const char *>);

TEST_P(Song, PlaysSeeksAndEnds)
{
    ASSERT_TRUE(deck.play(media::path(GetParam())));
    EXPECT_TRUE(media::waitForTone(media::firstTrackTone));
    EXPECT_EQ(tv::state("window.picture.2").asInt(), 0) << "a cover is no film";

    deck.pause();
    for (const int time : {7250, 0, 11100}) {
        deck.seek(time);
        EXPECT_NEAR(deck.waitForPts(), time, 30);
    }
    media::Recorder recorder;
    deck.resume();
    ASSERT_TRUE(deck.waitForEnd());
    EXPECT_EQ(recorder.stop().second(), 11);
    EXPECT_NEAR(deck.position(), 12000, 100);

    // A seek past the end after the film has ended must report the end once more.
    deck.seek(60'000);
    EXPECT_TRUE(waitUntil([&] { return deck.ends == 2; }));
}

using Playback = AvTest;

TEST_F(Playback, PauseHoldsPictureSoundAndPosition)
{
    ASSERT_TRUE(deck.play(media::path("h264-aac.mp4")));
    ASSERT_TRUE(media::waitForTime(200, 12000));
    deck.pause();
    // The position is read only after the sound has died away, since it may still move until then.
    ASSERT_TRUE(media::waitForTone(0));
    const int position = deck.position();
    ASSERT_TRUE(media::waitForTime(position - 200, position));

    EXPECT_TRUE(media::listen().isSilent());
    EXPECT_EQ(deck.position(), position);
    EXPECT_LE(media::timeOnScreen(), position);

    deck.resume();
    EXPECT_TRUE(media::waitForTone(media::firstTrackTone));
    EXPECT_TRUE(media::waitForTime(position + 200, 12000));
}

TEST_F(Playback, ChangesTheAudioTrackWithoutLeavingItsPlace)
{
    standAt("mpeg2-ac3.ts", 6100);
    media::Recorder recorder;
    deck.changeAudioTrack(1);
    EXPECT_TRUE(waitUntil([&] {
        // Checked at each poll, so even a brief jump back to an earlier picture fails. Zero or
        // less is allowed, as the screen may be without a readable time for a moment.
        const int shown = media::timeOnScreen();
        EXPECT_TRUE(shown >= 6000 || shown <= 0) << shown;
        return shown > 6400;
    }));
    EXPECT_EQ(recorder.stop().trackTone(), media::secondTrackTone);
}

TEST_F(Playback, KeepsItsPlaceWhileNoDecoderRuns)
{
    standAt("h264-aac.ts", 5100);
    NEXUS_SimpleVideoDecoder_StopAndFree(deck.video);
    NEXUS_SimpleAudioDecoder_Stop(deck.audio);
    // With both decoders stopped, resuming must neither move the position nor run into the end.
    deck.resume();
    EXPECT_TRUE(media::waitForTime(-1, -1));
    EXPECT_TRUE(media::listen().isSilent());
    EXPECT_NEAR(deck.position(), 5100, frameTime);
    EXPECT_EQ(deck.ends, 0);

    // Paused again first, so that the restarted decoders can be checked at the old place before
    // anything moves on.
    deck.pause();
    deck.startDecoders();
    EXPECT_NEAR(deck.waitForPts(), 5100, frameTime);
    deck.resume();
    EXPECT_TRUE(media::waitForTone(media::firstTrackTone));
}

TEST_F(Playback, PlaysAFilmWithoutSound)
{
    // Half a second before the end, with no sound to tell the time: the pictures alone must carry
    // the film to its end.
    standAt("silent.mp4", 11500);
    deck.resume();
    EXPECT_TRUE(deck.waitForEnd());
    EXPECT_TRUE(media::waitForTime(11960, 11960));
}

TEST_F(Playback, PlaysOnWhereOneTrackHasEnded)
{
    // The sound is cut off after one second and the film starts at two, so the pictures mustn't
    // wait for sound that never comes.
    standAt(media::make({"/tmp/a.mkv", "8", "320x180@25", "1", "-af", "atrim=end=1", "-c:a", "ac3", "-preset",
                         "ultrafast"}),
            2000);
    deck.resume();
    EXPECT_TRUE(media::waitForTime(2500, 8000));
}

TEST_F(Playback, KeepsStepWhereAPictureStandsForSeconds)
{
    // Its last pictures stand in the file long after their sound, since the encoder's threads held them back.
    standAt(media::make({"/tmp/a.ts", "60", "320x180@0.5", "1", "-c:a", "ac3", "-c:v", "libx264", "-preset",
                         "ultrafast", "-threads", "14"}),
            0);
    deck.resume();
    // A picture stands for two seconds here, so each one must appear before the next is due.
    for (int time = 2000; time <= 10000; time += 2000)
        ASSERT_TRUE(media::waitForTime(time, time + 2000));
    deck.seek(15000);
    int position = 0;
    ASSERT_TRUE(waitUntil([&] {
        // Read before the screen, so it can't be later than the moment the picture was seen.
        // Picture 22000 is due until 24000, which gives the upper bound; the position read
        // afterwards gives the lower one.
        position = deck.position();
        return media::timeOnScreen() == 22000;
    }));
    EXPECT_LE(position, 24100) << "as the sound says";
    EXPECT_GE(deck.position(), 21900) << "as the sound says";
}

TEST_F(Playback, HoldsNoPictureBackThatStandsForFiveSeconds)
{
    // At 0.2 pictures a second each stands for 5 seconds.
    standAt(media::make({"/tmp/a.ts", "40", "320x180@0.2", "1", "-c:a", "ac3", "-c:v", "libx264", "-preset",
                         "ultrafast"}),
            0);
    deck.resume();
    for (int time = 5000; time <= 10000; time += 5000)
        ASSERT_TRUE(media::waitForTime(time, time));
}

TEST_F(Playback, PlaysTheSoundOfAFilmWhoseCodecTheChipLacks)
{
    media::Recorder recorder;
    // play() succeeds although the picture can't be decoded, and the sound alone has to lead to
    // the end.
    ASSERT_TRUE(deck.play(media::path("hevc-aac.mkv")));
    EXPECT_TRUE(deck.waitForEnd());
    EXPECT_EQ(recorder.stop().trackTone(), media::firstTrackTone);
}

TEST_F(Playback, DecodesNoCoverHoweverLarge)
{
    QBuffer cover;
    // Unpacked, this takes 144 million bytes, more than the 100'000 kB by which the peak may rise
    // below.
    QImage(12000, 12000, QImage::Format_Grayscale8).save(&cover, "PNG");
    // The length is given because the text holds zero bytes: text encoding, image type, picture
    // kind and an empty description make 13.
    const QByteArray frame = QByteArray("\0image/png\0\3\0", 13) + cover.data();
    // Appends the size in four groups of bits, highest first. The tag's header uses 7 bits a byte
    // and the frame's 8, so 300 becomes 0 0 2 44 in one and 0 0 1 44 in the other.
    const auto sized = [](const char *name, int size, int bits) {
        QByteArray bytes(name);
        for (int shift = 3 * bits; shift >= 0; shift -= bits)
            bytes += char(size >> shift & ((1 << bits) - 1));
        return bytes;
    };
    // The 10 are the frame's own header: name, size and two flag bytes. The two zeros put in at 4
    // are the tag's revision and flags, which stand before its size.
    writeFile("/tmp/song.aac", sized("ID3\3", frame.size() + 10, 7).insert(4, QByteArray(2, '\0')) +
                                   sized("APIC", frame.size(), 8) + QByteArray(2, '\0') + frame +
                                   readFile(media::make({"/tmp/plain.aac", "12", "none", "1"})));
    const auto peak = [] {
        return QString(readFile("/proc/self/status")).section("VmHWM:", 1).section("kB", 0, 0).toInt();
    };
    writeFile("/proc/self/clear_refs", "5"); // The peak begins anew.
    const int before = peak();
    ASSERT_TRUE(deck.play("/tmp/song.aac"));
    EXPECT_TRUE(media::waitForTone(media::firstTrackTone));
    EXPECT_LT(peak(), before + 100'000);
}

TEST_F(Playback, EndsAtOnceWhenNoTrackCanBePlayed)
{
    // The only track is one the deck can't play. play() still accepts the file, so the end has to
    // be reported or a caller would wait for ever.
    ASSERT_TRUE(deck.play(media::make({"/tmp/a.mkv", "1", "none", "1", "-c:a", "libopus"})));
    EXPECT_TRUE(deck.waitForEnd());
}

TEST_F(Playback, PlaysAcrossAJumpOfTheTimeStamps)
{
    const QByteArray part = readFile(media::make({"/tmp/a.ts", "1", "320x180@25", "1", "-c:a", "ac3"}));
    // The time stamps start over at the seam. Both halves must be played, which takes about 2
    // seconds and brings about 50 pictures; treating the second half as late would give half of
    // that.
    writeFile("/tmp/b.ts", part + part);
    const auto start = std::chrono::steady_clock::now();
    ASSERT_TRUE(deck.play("/tmp/b.ts"));
    ASSERT_TRUE(deck.waitForEnd());
    EXPECT_GE(std::chrono::steady_clock::now() - start, 1900ms);
    EXPECT_GE(deck.videoStatus().numDisplayed + deck.videoStatus().numDropped, 45u);
}

TEST_F(Playback, EndsWhenItsFileIsCutShortUnderIt)
{
    // A copy, as it is cut to nothing while open and other tests need the film.
    writeFile("/tmp/a.mkv", readFile(media::path("h264-flac.mkv")));
    standAt("/tmp/a.mkv", 0);
    ASSERT_TRUE(QFile::resize("/tmp/a.mkv", 0));
    deck.seek(9000);
    deck.resume();
    EXPECT_TRUE(deck.waitForEnd());
}

// Has no deck of its own, unlike AvTest, because each round makes and destroys one.
struct DamagedFilm : AvTest::HostWithDecoders, TestWithParam<const char *> {};

INSTANTIATE_TEST_SUITE_P(Formats, DamagedFilm,
                         Values("mpeg2-ac3.ts", "h264-aac.ts", "h264-aac.mp4", "h264-flac.mkv",
                                "h264-mp3.avi", "song.mp3", "station.ogg"),
                         nameOfFile<const char *>);

TEST_P(DamagedFilm, IsRefusedOrPlayedAndCanBeStopped)
{
    const QByteArray sound = readFile(media::path(GetParam()));
    std::mt19937 random(1);
    for (int round = 0; round < 8; ++round) {
        // Even rounds keep the whole file and odd ones cut it at random. At least one byte stays,
        // since the loop below divides by the size.
        QByteArray bytes = sound.left(round % 2 ? int(random() % sound.size()) + 1 : sound.size());
        // The damage doubles each round, from 8 bytes to 1024. The generator's seed is fixed, so a
        // failing round can be repeated.
        for (int flips = 1 << round << 3; flips > 0; --flips)
            bytes[int(random() % bytes.size())] = char(random());
        writeFile("/tmp/damaged", bytes);

        // Goes away at the end of the round, often in the middle of playing, which tests stopping
        // as well.
        Deck deck;
        if (!deck.play("/tmp/damaged"))
            continue;
        for (const int time : {0, 7000, 2000, 50'000}) {
            deck.seek(time);
            std::this_thread::sleep_for(40ms);
        }
    }
    // After all the damage, an intact film must still play on the same host.
    Deck deck;
    ASSERT_TRUE(deck.play(media::path("short.mp4")));
    EXPECT_TRUE(deck.waitForEnd());
}

/// A download without bounds, which delivers as far as it is allowed, and fails when told to.
struct Stream : bfile_io_read {
    explicit Stream(const QString &film) : bytes(readFile(media::path(film)))
    {
        // Gives at most 1000 bytes a call and never goes beyond allowed. Having nothing yet and
        // having failed are different answers: the first makes the player wait, the second ends
        // the film.
        read = [](bfile_io_read *reader, void *buffer, size_t length) -> ssize_t {
            auto &self = *static_cast<Stream *>(reader);
            const int count = std::min({int(length), 1000, self.allowed - self.at});
            if (self.broken || count <= 0)
                return self.broken ? -1 : BFILE_ERROR_NO_DATA;
            memcpy(buffer, self.bytes.constData() + self.at.fetch_add(count), count);
            return count;
        };
    }
    // Takes the film as 12 seconds of even size, so 2 seconds allow a sixth of the bytes. The real
    // time reached is only roughly that.
    void allowSeconds(double seconds) { allowed = int(bytes.size() * seconds / 12); }

    const QByteArray bytes;
    // Atomic, since the test changes these while playback may be reading.
    std::atomic<int> at = 0;
    std::atomic<int> allowed = 0;
    std::atomic<bool> broken = false;
};

struct Streaming : AvTest {
    // The stream is destroyed before the deck in the base class, so playback must stop here or it
    // would read from a stream that is gone.
    ~Streaming() override { NEXUS_Playback_Stop(deck.playback); }
    Stream stream{"mpeg2-ac3.ts"};
};

TEST_F(Streaming, WaitsForLateDataAndLosesNoneOfIt)
{
    stream.allowSeconds(0.8);
    ASSERT_TRUE(deck.play(media::path("mpeg2-ac3.ts"), &stream));
    ASSERT_GE(deck.waitForPts(), 0);
    // Waits until both decoders have run dry; the second that follows then passes with nothing to
    // play.
    ASSERT_TRUE(waitUntil([&] { return deck.videoStatus().fifoDepth + deck.audioStatus().fifoDepth == 0; }));
    runFor(1s);

    media::Recorder recorder;
    stream.allowSeconds(2);
    EXPECT_TRUE(media::waitForTime(1600, 2200));
    // The sound that arrived late must be played, not skipped as overdue.
    EXPECT_GT(media::strength(recorder.stop().right, 1100), 0.02) << "second 1 is heard";
    EXPECT_EQ(deck.ends, 0);

    stream.broken = true;
    EXPECT_TRUE(deck.waitForEnd());
}

TEST_F(Streaming, FollowsItsReaderAfterASeek)
{
    stream.allowSeconds(1);
    ASSERT_TRUE(deck.play(media::path("mpeg2-ac3.ts"), &stream));
    // All allowed data has been taken, so nothing more of the old place can arrive after the seek.
    ASSERT_TRUE(waitUntil([&] { return stream.at == stream.allowed && deck.position() > 0; }));
    deck.seek(8000);
    runFor(100ms);
    // Moves the source to second 8 by hand, as a server would after a seek. This comes before more
    // is allowed, or bytes from second 1 would still be delivered; while at is beyond allowed, the
    // reader just has no data.
    stream.at = stream.bytes.size() * 8 / 12;
    stream.allowSeconds(12);
    ASSERT_TRUE(media::waitForTime(7500, 12000));
    EXPECT_GT(deck.position(), 7500);
}

TEST_F(Playback, PlaysAStationOnWithoutAGapWhenTheSongChanges)
{
    Stream station("station.ogg");
    station.allowSeconds(12);
    const media::Recorder recorder;
    ASSERT_TRUE(deck.play(media::path("station.ogg"), &station));
    EXPECT_TRUE(waitUntil([&] { return deck.position() > 11800; }));
    // The station is a local and goes before the deck does, so playback has to let go of it first.
    NEXUS_Playback_Stop(deck.playback);
    const auto beats = recorder.soFar().beats();
    ASSERT_GE(beats.size(), 11u);
    // A beat marks each second, so a gap or a lost piece at the change of song shows as a distance
    // other than 1000 ms.
    for (size_t i = 1; i < beats.size(); ++i)
        EXPECT_NEAR((beats[i] - beats[i - 1]) / 1ms, 1000, 30) << i;
}

TEST_F(Streaming, StopsWhileItsReaderHasNothing)
{
    ASSERT_TRUE(deck.play(media::path("mpeg2-ac3.ts"), &stream));
    runFor(50ms);
    // Must return although the reader still has nothing to give. The data allowed afterwards stays
    // untouched, which shows that nobody reads any more.
    NEXUS_Playback_Stop(deck.playback);
    stream.allowSeconds(12);
    runFor(50ms);
    EXPECT_EQ(stream.at, 0);
    EXPECT_EQ(deck.ends, 0);
}

TEST_F(Playback, SurvivesTwoThreadsPullingAtIt)
{
    ASSERT_TRUE(deck.play(media::path("h264-aac.ts")));
    const auto pull = [&](unsigned seed) {
        // Each thread has its own generator, as one can't be shared without a lock, and its own
        // seed, so the two take different actions.
        std::mt19937 random(seed);
        const NEXUS_SimpleVideoDecoderStartSettings pictures{deck.videoChannel, NEXUS_VideoCodec_eH264,
                                                             deck.stc};
        const NEXUS_SimpleAudioDecoderStartSettings sound{deck.audioChannel, NEXUS_AudioCodec_eAac, deck.stc};
        const std::function<void()> actions[] = {
            [&] { deck.seek(int(random() % 14000)); },
            [&] { deck.pause(); },
            [&] { deck.resume(); },
            [&] { NEXUS_SimpleVideoDecoder_StopAndFree(deck.video); },
            [&] { NEXUS_SimpleAudioDecoder_Stop(deck.audio); },
            [&] { NEXUS_SimpleVideoDecoder_Start(deck.video, &pictures); },
            [&] { NEXUS_SimpleAudioDecoder_Start(deck.audio, &sound); },
            [&] { host.setFormat(random() % 2 ? NEXUS_VideoFormat_e480p : NEXUS_VideoFormat_e720p); },
        };
        // Pauses of 0 to 7 ms make this last about a second. Starts and stops come in any order,
        // so a decoder may be started twice or stopped while idle.
        for (int round = 0; round < 300; ++round) {
            actions[random() % std::size(actions)]();
            std::this_thread::sleep_for(random() % 8 * 1ms);
        }
    };
    std::thread other(pull, 1);
    pull(2);
    other.join();

    // The threads leave the deck in an unknown state, so it is paused and its decoders started
    // before the final check that picture and sound still work.
    deck.pause();
    deck.startDecoders();
    deck.seek(3050);
    EXPECT_TRUE(media::waitForTime(3000, 3040));
    deck.resume();
    EXPECT_TRUE(media::waitForTone(media::firstTrackTone));
}

} // namespace
