/*
 * Feeds the player damaged, truncated, mislabelled and vanishing media and compares the events it
 * reports, in order. The files are made on the spot, by cutting or patching the bytes of sample
 * films or by running ffmpeg on them. What cannot be played has to end in one error, what merely
 * stops has to end as a film does, and the same player must be able to open the next file
 * afterwards.
 */
#include "playertest.h"

#include <QDir>
#include <QRandomGenerator>

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

using namespace velmo;
using namespace velmo::test;

namespace {

using BadFiles = PlayerTest;

QByteArray film(const char *name)
{
    return readFile(media::path(name));
}

// The options are split at each blank, so none may contain one. The path is returned even if
// ffmpeg fails; the failure is recorded, but the test goes on.
QString convert(const char *film, const QString &options, const QString &path)
{
    const Outcome made = run(QStringList{"ffmpeg", "-i", media::path(film)} + options.split(' ') << path);
    EXPECT_EQ(made.status, 0) << qPrintable(made.output);
    return path;
}

} // namespace

TEST_F(BadFiles, WhatCannotBeOpenedGivesOneErrorAndLeavesThePlayerReady)
{
    QByteArray noise(300'000, 0);
    // A fixed seed gives the same noise in every run.
    QRandomGenerator random(1);
    std::generate(noise.begin(), noise.end(), [&] { return char(random()); });
    writeFile("/tmp/noise.mkv", noise);
    writeFile("/tmp/empty.ts", "");
    writeFile("/tmp/no-index.mp4", film("h264-aac.mp4").left(20000));
    // These would play, if the files that they name were opened.
    writeFile("/tmp/named.ts", film("h264-aac.ts"));
    writeFile("/tmp/hls.mp4",
              "#EXTM3U\n#EXT-X-TARGETDURATION:12\n#EXTINF:12,\n/tmp/named.ts\n#EXT-X-ENDLIST\n");
    writeFile("/tmp/concat.avi", "ffconcat version 1.0\nfile named.ts\n");
    ASSERT_TRUE(QDir::setCurrent("/tmp"));
    // Nobody ever writes to this pipe, so opening it for reading in the usual way would block.
    ASSERT_EQ(mkfifo("/tmp/pipe.ts", 0600), 0);

    for (const QString &url :
         QStringList{"/tmp/noise.mkv", "/tmp/empty.ts", "/tmp/no-index.mp4", "/tmp/hls.mp4",
                     "/tmp/concat.avi", "/tmp/pipe.ts", "/tmp", "/dev/zero", "/tmp/missing.ts", "",
                     "ftp://host/film.ts", QString(5000, 'x')}) {
        // openMedia accepts even these addresses. The failure follows as an event, and the exact
        // text shows that no second error slipped in between.
        EXPECT_TRUE(player.openMedia(QUrl(url)));
        EXPECT_EQ(heardUntil("FormatError"), "LoadingMedia NoMedia FormatError") << qPrintable(url);
    }
    EXPECT_EQ(player.errorString(), "createPlayerInput failed");
    EXPECT_TRUE(open("short.mp4"));
}

TEST_F(BadFiles, ATrackThatTheChipCannotDecodeIsLeftOut)
{
    ASSERT_TRUE(open("hevc-aac.mkv"));
    EXPECT_TRUE(player.hasAudio() && !player.hasVideo());
    EXPECT_EQ(heardUntil("EndOfMedia"), "StoppedState NoMedia EndOfMedia");

    // With the sound removed, no track is left that can be played, and the file as a whole becomes
    // an error.
    ASSERT_EQ(run({"ffmpeg", "-i", media::path("hevc-aac.mkv"), "-an", "-c", "copy", "/tmp/hevc.mkv"}).status,
              0);
    MediaItem item;
    item.setUrl(QUrl("/tmp/hevc.mkv"));
    item.setSuppressErrors(true);
    player.openMedia(item);
    EXPECT_EQ(heardUntil("FormatError(suppressed)"), "LoadingMedia NoMedia FormatError(suppressed)");
}

TEST_F(BadFiles, WhatDoesNotDecodeIsAFormatErrorAndNoSuccess)
{
    // 32 hexadecimal digits are the 16 bytes of an AES-128 key. The player is never given it, so
    // the file opens but its content makes no sense.
    const QString key(32, '7');
    convert("h264-aac.mp4",
            "-map 0 -c copy -encryption_scheme cenc-aes-ctr -encryption_key " + key + " -encryption_kid " +
                key,
            "/tmp/secret.mp4");
    convert("song.flac", "-vn -t 2 -c copy -bsf:a noise=amount=1", "/tmp/noise.mka");

    // Not one frame is found in it, as in FLAC of 32 bits.
    writeFile("/tmp/frameless.flac", film("song.flac").replace("\xFF\xF8", "??"));

    for (const char *path : {"/tmp/secret.mp4", "/tmp/noise.mka", "/tmp/frameless.flac"}) {
        player.openMedia(QUrl(path));
        EXPECT_THAT(heardUntil("FormatError").toStdString(), testing::EndsWith("NoMedia FormatError"))
            << path;
        EXPECT_EQ(player.errorCause(), MediaError::UnsupportedFormat) << path;
    }
    // The counterpart: a file that is not there must have another cause than one in a format that
    // cannot be decoded.
    player.openMedia(QUrl("/tmp/missing.mp4"));
    heardUntil("FormatError");
    EXPECT_EQ(player.errorCause(), MediaError::MissingOrDamaged);
}

TEST_F(BadFiles, SoundThatDoesNotDecodeGivesWayToTheNextTrackOrToSilence)
{
    // Only the first sound track is damaged, so the tone of the second must be heard. Below, both
    // are damaged, and the picture has to go on alone.
    ASSERT_TRUE(open(convert("mpeg2-ac3.ts", "-map 0 -c copy -bsf:a:0 noise=amount=1", "/tmp/first.mkv")));
    EXPECT_TRUE(media::waitForTone(media::secondTrackTone));

    ASSERT_TRUE(open(convert("mpeg2-ac3.ts", "-map 0 -c copy -bsf:a noise=amount=1", "/tmp/both.mkv")));
    EXPECT_TRUE(waitUntil([&] { return !player.hasAudio(); }));
    EXPECT_TRUE(player.hasVideo());
    EXPECT_TRUE(passes(player.position()));
}

TEST_F(BadFiles, TheLengthIsRightWhereNoHeaderNamesItOrTheStampsBeginLate)
{
    // Raw streams carry no length, and the late files have stamps that start at 10 seconds. Each
    // has to come out at about 4000 ms, not at 14,000.
    const struct {
        const char *options;
        const char *path;
    } cases[] = {
        {"-vn -c:a eac3", "/tmp/raw.eac3"},
        {"-vn -c:a dca -strict -2", "/tmp/raw.dts"},
        {"-c copy -output_ts_offset 10", "/tmp/late.mp4"},
        {"-c copy -output_ts_offset 10", "/tmp/late.mkv"},
        {"-c:v mpeg4 -bf 2 -output_ts_offset 10", "/tmp/late-reordered.mkv"},
    };
    for (const auto &row : cases) {
        ASSERT_TRUE(open(convert("h264-aac.mp4", QString("-t 4 ") + row.options, row.path))) << row.path;
        EXPECT_NEAR(player.duration(), 4000, 250) << row.path;
    }
    player.pause();
    // The last file of the loop is still open. Positions count from the start of the film, so 2000
    // means the stamp at 12 seconds.
    player.setPosition(2000);
    EXPECT_TRUE(media::waitForTime(2000, 2000));
    EXPECT_TRUE(seekEnds());
    EXPECT_NEAR(player.position(), 2000, 100);
    // Beyond the end of four seconds, which counts as reaching it. The PausedState heard first
    // stems from the pause above.
    player.setPosition(6000);
    EXPECT_EQ(heardUntil("EndOfMedia"), "PausedState StoppedState NoMedia EndOfMedia");
}

TEST_F(BadFiles, ASongPlaysOnAndBackBeyondALengthThatWasEstimatedTooShort)
{
    // Its first two seconds take ten times the bytes of the others, and no header tells the length.
    const QString options = " -ac 1 -ar 48000 -write_xing 0 -id3v2_version 0";
    // Two seconds at 320 kbit/s are 80,000 bytes. Judged by that rate, ten seconds of the thin
    // part that follows look like one, so the estimate falls below 4000 ms.
    const QByteArray dense = readFile(convert("song.wav", "-t 2 -b:a 320k" + options, "/tmp/dense.mp3"));
    writeFile("/tmp/song.mp3", dense + readFile(convert("song.wav", "-b:a 32k" + options, "/tmp/thin.mp3")));
    ASSERT_TRUE(open("/tmp/song.mp3"));
    ASSERT_LT(player.duration(), 4000);
    ASSERT_TRUE(passes(5000));
    // Back, but still beyond the first estimate, so the seek must not be cut off at it.
    player.setPosition(4500);
    EXPECT_TRUE(seekEnds());
    EXPECT_TRUE(passes(4500));
    EXPECT_GE(player.duration(), player.position());
}

TEST_F(BadFiles, ThePositionGoesOnWhileThePictureStands)
{
    // The filter ends the picture after one second while the sound goes on. At 5000 ms there is no
    // picture left to take the position from.
    ASSERT_TRUE(
        open(media::make({"/tmp/a.mkv", "12", "320x180@25", "1", "-c:a", "ac3"}, {"FILTERS=trim=end=1"})));
    player.setPosition(5000);
    EXPECT_TRUE(passes(5200));
}

TEST_F(BadFiles, ATruncatedFilmEndsWhereItsDataDoes)
{
    for (const char *name : {"mpeg2-ac3.ts", "h264-flac.mkv", "h264-mp3.avi", "song.mp3"}) {
        const QByteArray whole = film(name);
        const QString path = QString("/tmp/") + name;
        // The headers still describe the whole film, but a tenth of the bytes must end like a
        // normal film and not as an error.
        writeFile(path, whole.left(whole.size() / 10 + 1));
        ASSERT_TRUE(open(path)) << name;
        EXPECT_EQ(heardUntil("EndOfMedia"), "StoppedState NoMedia EndOfMedia") << name;
    }
}

TEST_F(BadFiles, AFilmThatVanishesWhileItPlaysEnds)
{
    writeFile("/tmp/film.ts", film("mpeg2-ac3.ts"));
    ASSERT_TRUE(open("/tmp/film.ts"));
    ASSERT_TRUE(passes(0));
    // Removing alone would leave the bytes to the open file.
    ASSERT_TRUE(QFile::resize("/tmp/film.ts", 0) && QFile::remove("/tmp/film.ts"));
    player.setPosition(10000);
    EXPECT_EQ(heardUntil("EndOfMedia"), "StoppedState NoMedia EndOfMedia");
    EXPECT_TRUE(open("short.mp4"));
}

TEST_F(BadFiles, ADriveThatFailsIsAnErrorAndNotTheEnd)
{
    writeFile("/tmp/song.wav", film("song.wav"));
    for (const bool seeks : {false, true}) {
        ASSERT_TRUE(open("/tmp/song.wav"));
        ASSERT_TRUE(passes(0));
        // Its first seconds are read by now; from a folder in its place no more can be.
        const int folder = ::open("/tmp", O_RDONLY | O_DIRECTORY | O_CLOEXEC);
        // The names in this folder are the descriptor numbers of the process, and the links tell
        // which file each belongs to.
        for (const QFileInfo &file : QDir("/proc/self/fd").entryInfoList(QDir::Files | QDir::System)) {
            if (file.symLinkTarget() == "/tmp/song.wav")
                dup2(folder, file.fileName().toInt());
        }
        // The copies made by dup2 stay open under the player's numbers, where a read now fails
        // instead of reporting the end of the file.
        close(folder);
        if (seeks)
            player.setPosition(9000);
        EXPECT_EQ(heardUntil("ResourceError"), "StoppedState NoMedia ResourceError") << seeks;
    }
}

TEST_F(BadFiles, OddNamesPlayHoweverTheyAreGiven)
{
    for (const QString name :
         {"a#b.mp4", "50%.mp4", "why?.mp4", "100% #1?.mp4", "Grüße 日本.mp4", "a%20b.mp4"}) {
        const QString path = "/media/stick/" + name;
        writeFile(path, film("short.mp4"));
        LocalSource entry;
        entry.setLocalUrl(path);
        QList<QUrl> urls{entry.url, QUrl::fromLocalFile(path)};
        // QUrl reads %20 in a plain path as a blank, which would name another file. The other
        // names go in as they are, even where # or ? splits them into path and fragment or query.
        if (!name.contains("%20"))
            urls << QUrl(path);
        for (const QUrl &url : urls) {
            MediaItem item;
            item.setUrl(url);
            ASSERT_TRUE(open(item)) << url.toEncoded().constData();
            EXPECT_EQ(player.mediaItem()->title(), name);
        }
    }
}
