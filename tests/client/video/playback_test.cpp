#include "playertest.h"

#include "mainwindow.h"
#include "settings/devicesettings.h"
#include "video/declarativevideo.h"
#include "video/watchactions.h"

#include <QQmlComponent>
#include <QQmlEngine>

using namespace velmo;
using namespace velmo::test;

namespace {

using Playback = PlayerTest;
struct Film : PlayerTest, testing::WithParamInterface<const char *> {};
struct Song : PlayerTest, testing::WithParamInterface<const char *> {};

std::string caseName(const testing::TestParamInfo<const char *> &info)
{
    return QString(info.param).replace('-', '_').replace('.', '_').toStdString();
}

} // namespace

TEST_P(Film, PlaysAndShowsSecondFiveAtSecondFive)
{
    ASSERT_TRUE(player.openMedia(QUrl(media::path(GetParam()))));
    ASSERT_EQ(heardUntil("PlayingState"), "LoadingMedia LoadedMedia PlayingState");
    EXPECT_TRUE(player.isVideo() && player.hasVideo() && player.hasAudio() && player.seekable() &&
                player.pauseable());
    EXPECT_NEAR(player.duration(), 12000, 200);
    EXPECT_EQ(player.mediaItem()->title(), GetParam());
    EXPECT_TRUE(media::waitForTone(media::firstTrackTone));

    ASSERT_TRUE(passes(5000));
    player.pause();
    // Paused, since a loaded machine may take its time over the screenshot.
    EXPECT_TRUE(waitUntil([&] { return qAbs(media::timeOnScreen() - int(player.position())) <= 100; }))
        << media::timeOnScreen() << " shown at " << player.position();
}

INSTANTIATE_TEST_SUITE_P(Formats, Film,
                         testing::Values("mpeg2-ac3.ts", "h264-aac.ts", "h264-ac3.m2ts", "mpeg2-mp2.mpg",
                                         "h264-aac.mp4", "h264-flac.mkv", "mpeg2-pcm.mkv", "h264-mp3.avi",
                                         "mpeg4-ac3.avi"),
                         caseName);

TEST_P(Song, PlaysSeeksWhilePausedAndEnds)
{
    ASSERT_TRUE(open(GetParam()));
    EXPECT_TRUE(player.isMusic() && !player.hasVideo());
    EXPECT_TRUE(media::waitForTone(media::firstTrackTone));

    player.pause();
    player.setPosition(3000);
    player.setPosition(11000);
    EXPECT_TRUE(media::waitForTone(0));
    ASSERT_TRUE(seekEnds());
    EXPECT_NEAR(player.position(), 11000, 150);
    player.play();
    EXPECT_EQ(heardUntil("EndOfMedia"), "PausedState PlayingState StoppedState NoMedia EndOfMedia");
}

INSTANTIATE_TEST_SUITE_P(Formats, Song, testing::Values("song.mp3", "song.flac", "song.m4a", "song.wav"),
                         caseName);

TEST_F(Playback, TagsNameTheSongUntilItIsClosed)
{
    ASSERT_TRUE(open("song.mp3"));
    const MediaItem &item = *player.mediaItem();
    EXPECT_EQ(item.title() + '/' + item.artist() + '/' + item.album(), "Grüße/The Sines/Tones");
    player.stop();
    EXPECT_EQ(heardUntil("NoMedia"), "StoppedState StoppedMedia NoMedia");
    EXPECT_EQ(item.title(), "");
}

TEST_F(Playback, PauseHoldsPictureSoundAndPosition)
{
    const WatchActions watch;
    ASSERT_TRUE(open("h264-aac.mp4"));
    ASSERT_TRUE(passes(300));
    player.pause();
    EXPECT_TRUE(player.paused());
    ASSERT_TRUE(media::waitForTone(0));
    int shown = -1;
    EXPECT_TRUE(waitUntil([&] {
        shown = media::timeOnScreen();
        runFor(400ms);
        return media::timeOnScreen() == shown;
    }));
    EXPECT_NEAR(player.position(), shown, 60);
    EXPECT_GT(watch.startTime(), 0);

    player.play();
    EXPECT_TRUE(media::waitForTone(media::firstTrackTone));
    EXPECT_TRUE(media::waitForTime(shown + 200, 12000));
    player.stop();
    EXPECT_EQ(watch.startTime(), 0);
    EXPECT_TRUE(media::waitForTone(0));
    EXPECT_TRUE(media::waitForTime(-1, -1));
}

TEST_F(Playback, SeeksToAnyPlaceAndPastTheEnd)
{
    for (const char *film : {"mpeg2-ac3.ts", "h264-aac.mp4"}) {
        SCOPED_TRACE(film);
        ASSERT_TRUE(open(film, false));
        for (int target : {6000, 0, 11800, 5000}) {
            player.setPosition(target);
            EXPECT_EQ(player.position(), quint64(target));
            EXPECT_TRUE(media::waitForTime(target - 80, target + 40));
            EXPECT_TRUE(seekEnds());
            EXPECT_NEAR(player.position(), target, 80);
        }
        for (int target = 1000; target <= 9000; target += 1000)
            player.setPosition(target);
        EXPECT_TRUE(media::waitForTime(8920, 9040));

        player.setPosition(player.duration() + 1);
        EXPECT_EQ(heardUntil("EndOfMedia"), "StoppedState NoMedia EndOfMedia");
    }
}

TEST_F(Playback, StartsWhereTheItemSays)
{
    const struct {
        qint64 position;
        float fraction;
        int shown;
    } cases[] = {{7000, 0.5, 7000}, {0, 0.25, 3000}, {13000, 0, 0}, {0, 1e30, 0}, {-5, 0, 0}};
    for (const auto &row : cases) {
        MediaItem item;
        item.setUrl(QUrl(media::path("h264-aac.mp4")));
        item.setAutoPlay(false);
        item.setStartPosition(row.position);
        item.setStartPositionPCNT(row.fraction);
        ASSERT_TRUE(open(item));
        EXPECT_NEAR(player.position(), row.shown, 100);
        EXPECT_TRUE(media::waitForTime(qMax(0, row.shown - 40), row.shown + 100));
    }
}

TEST_F(Playback, ChangesTheAudioTrackInPlace)
{
    ASSERT_TRUE(open("h264-flac.mkv", true, 2000));
    EXPECT_EQ(player.audioTracksList(),
              (QVariantList{QVariantMap{{"language", "eng"}}, QVariantMap{{"language", "spa"}}}));
    player.setAudioTrackByPos(2);
    player.setAudioTrack(4711);
    EXPECT_EQ(player.getAudioTrackByPos(), 0);

    player.setAudioTrackByPos(1);
    EXPECT_TRUE(media::waitForTone(media::secondTrackTone));
    EXPECT_TRUE(media::waitForTime(2000, 12000));

    player.pause();
    ASSERT_TRUE(media::waitForTone(0));
    const int shown = media::timeOnScreen();
    player.nextAudioTrack();
    EXPECT_EQ(player.getAudioTrackByPos(), 0);
    EXPECT_TRUE(media::listen(500ms).isSilent());
    EXPECT_TRUE(media::waitForTime(shown - 80, shown + 80));
    player.play();
    EXPECT_TRUE(media::waitForTone(media::firstTrackTone));
}

TEST_F(Playback, TheSoundIsThatOfTheProgrammeThatIsSeen)
{
    // The second programme's is English.
    ASSERT_TRUE(
        open(media::make({"/tmp/channel.ts", "12", "64x36@25", "2", "-map", "0", "-c:a", "ac3", "-program",
                          "program_num=1:st=0:st=1", "-program", "program_num=2:st=3:st=2", "-metadata:s:a:0",
                          "language=spa", "-metadata:s:a:1", "language=eng"})));
    EXPECT_TRUE(media::waitForTone(media::firstTrackTone));
}

TEST_F(Playback, MuteStopsSoundAndPictureUntilItIsUndone)
{
    ASSERT_TRUE(open("mpeg2-ac3.ts", true, 3000));
    ASSERT_TRUE(passes(3100));
    player.mute(true);
    player.nextAudioTrack();
    EXPECT_TRUE(media::waitForTone(0));
    EXPECT_TRUE(media::waitForTime(-1, -1));
    EXPECT_TRUE(player.playing());

    player.mute(false);
    EXPECT_TRUE(media::waitForTone(media::secondTrackTone));
    EXPECT_TRUE(media::waitForTime(3000, 12000));
}

TEST_F(Playback, GoesOnThroughModeAnd3dChanges)
{
    ASSERT_TRUE(open("h264-aac.ts"));
    MainWindow &window = *client().mainWindow();
    const auto goesOn = [&](const char *setting, const char *value, QRect area = {}) {
        EXPECT_TRUE(tv::waitForState(setting, value));
        window.display().restore(); // What the SIGHUP does that only `client` gets.
        EXPECT_TRUE(media::waitForTime(int(player.position()) + 100, 12000, area)) << value;
        player.setPosition(1000);
    };

    window.setResolution(1);
    goesOn("mode", "1080p");
    window.setResolution(2);
    goesOn("mode", "480p");
    window.setResolution(0);
    goesOn("mode", "720p");
    window.set3dMode(1);
    goesOn("3d", "lr");
    window.set3dMode(0);
    goesOn("3d", "2d");
    EXPECT_TRUE(media::waitForTone(media::firstTrackTone));
}

TEST_F(Playback, AVideoItemHoldsThePictureWhileItLives)
{
    ASSERT_TRUE(open("silent.mp4", false, 5000));
    ASSERT_TRUE(waitUntil([&] { return player.debugInfo().contains("(320x180)"); }));
    qmlRegisterType<DeclarativeVideo>("Test", 1, 0, "VideoPlayer");
    QQmlEngine engine;
    QQmlComponent component(&engine);
    component.setData("import Test 1.0; VideoPlayer { x: 960.7; y: 0; width: 960; height: 540 }", {});
    std::unique_ptr<QObject> item(component.create());

    const QSize screen = tv::screenshot().size();
    EXPECT_TRUE(media::waitForTime(5000, 5000, QRect(QPoint(screen.width() / 2, 0), screen / 2)));
    item.reset();
    EXPECT_TRUE(media::waitForTime(5000, 5000));
}

TEST_F(Playback, ANarrowPictureIsStretchedUnlessTheUserSaysNo)
{
    DeviceSettings &settings = *client().deviceSettings();
    settings.load();
    ASSERT_TRUE(waitUntil([&] { return settings.loaded(); }));
    ASSERT_TRUE(open("4x3.ts", false));
    EXPECT_TRUE(media::waitForTime(0, 4000));

    settings.set("client_data.stretch_video", false);
    ASSERT_TRUE(open("4x3.ts", false));
    EXPECT_TRUE(media::waitForTime(0, 4000, QRect(160, 0, 960, 720)));
}
