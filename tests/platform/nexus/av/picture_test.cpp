/*
 * Checks what reaches the screen when films stand still or run: place and size in the window,
 * bars, fields, turned pictures and colours. Most tests hold a film at a known time with standAt()
 * and then look for that time or for single pixels on the television. Where a film needs special
 * traits, it is made on the spot and then played like the others.
 */
#include "avtest.h"

#include <rig/action.h>

#include <QtEndian>

using namespace velmo::test;

namespace {

struct Window : AvTest {
    // Starts from the window's present settings, so that fields the caller leaves alone keep their
    // values, as the position does when only visible changes.
    template <class Change>
    void change(Change change) const
    {
        NEXUS_VideoWindowSettings settings;
        NEXUS_VideoWindow_GetSettings(host.window, &settings);
        change(settings);
        ASSERT_EQ(NEXUS_VideoWindow_SetSettings(host.window, &settings), NEXUS_SUCCESS);
    }
};

TEST_F(Window, APausedPictureFollowsWindowAndMode)
{
    standAt("h264-aac.mp4", 5000);
    ASSERT_TRUE(media::waitForTime(5000, 5000));
    // The deck is paused, so no new picture comes along; the one on screen has to be fitted to
    // each new mode.
    for (const auto &[format, area] : {std::pair(NEXUS_VideoFormat_e1080p, QRect(0, 0, 1920, 1080)),
                                       std::pair(NEXUS_VideoFormat_e480p, QRect(0, 0, 720, 480))}) {
        host.setFormat(format);
        EXPECT_TRUE(media::waitForTime(5000, 5000, area));
    }

    host.setFormat(NEXUS_VideoFormat_e720p);
    // The picture covers columns 601 to 1241, since 601 + 641 is 1242. The next two checks look at
    // both sides of that edge.
    change([](auto &settings) { settings.position = {601, 51, 641, 361}; });
    EXPECT_TRUE(media::waitForTime(5000, 5000, {601, 51, 641, 361}));
    EXPECT_EQ(tv::pixel(1242, 60), QColor(Qt::black));
    EXPECT_TRUE(tv::waitForPixel(1241, 60, Qt::white, 8));

    change([](auto &settings) { settings.visible = false; });
    EXPECT_TRUE(tv::waitForPixel(1241, 60, Qt::black));
    // This seek happens behind the hidden window, which must show the new picture and not the old
    // one when it returns.
    deck.seek(7000);
    EXPECT_EQ(deck.waitForPts(), 7000);
    change([](auto &settings) { settings.visible = true; });
    EXPECT_TRUE(media::waitForTime(7000, 7000, {601, 51, 641, 361}));
}

TEST_F(Window, ShowsNarrowFilmsBetweenBarsOrStretched)
{
    standAt("4x3.ts", 1030);
    // At 720 rows a 4:3 picture is 960 wide, which leaves (1280 - 960) / 2 = 160 columns of black
    // on each side. Column 1200 lies in the right bar, which begins at 1120.
    EXPECT_TRUE(media::waitForTime(1000, 1000, {160, 0, 960, 720}));
    EXPECT_EQ(tv::pixel(1200, 100), QColor(Qt::black));
    // The pixels aren't square: 360 stored columns are shown as 320.
    EXPECT_EQ(deck.videoStatus().source.width, 360u);
    EXPECT_EQ(deck.videoStatus().display.width, 320u);
    EXPECT_EQ(deck.videoStatus().aspectRatio, NEXUS_AspectRatio_e4x3);

    change([](auto &settings) { settings.contentMode = NEXUS_VideoWindowContentMode_eFull; });
    EXPECT_TRUE(media::waitForTime(1000, 1000));
}

TEST_F(Window, ShowsOddSizesUpToTheirEdges)
{
    standAt("odd.mkv", 2000);
    EXPECT_TRUE(media::waitForTime(2000, 2000));
    EXPECT_TRUE(tv::waitForPixel(1279, 0, Qt::white, 8));
    EXPECT_TRUE(tv::waitForPixel(1279, 719, QColor(48, 48, 48), 8));
}

TEST_F(Window, ShowsBothFieldsOfAnInterlacedFilm)
{
    // The filter weaves 50 pictures a second into 25 frames of two fields each, so two seconds
    // hold 100 fields of 20 ms.
    standAt(media::make({"/tmp/a.ts", "2", "320x180@50", "0", "-flags", "+ildct+ilme", "-q:v", "2"},
                        {"FILTERS=interlace=lowpass=0"}),
            1000);
    ASSERT_TRUE(media::waitForTime(1000, 1020));
    // A late picture is dropped instead of displayed, so only the sum is independent of how busy
    // the machine is.
    const auto pictures = [&] { return deck.videoStatus().numDisplayed + deck.videoStatus().numDropped; };
    const unsigned before = pictures();
    deck.resume();
    ASSERT_TRUE(deck.waitForEnd());
    // The film stood at field 50 of 0 to 99, so 49 are left. Counting whole frames would give
    // about half of that.
    EXPECT_TRUE(waitUntil([&] { return pictures() == before + 49; })) << pictures() - before;
}

TEST_F(Window, ReportsTheFirstTimeStampOnceAndClearsAsAsked)
{
    Action first;
    NEXUS_VideoDecoderSettings settings;
    settings.firstPtsPassed = first;
    NEXUS_SimpleVideoDecoder_SetSettings(deck.video, &settings);
    standAt("h264-aac.mp4", 5000);
    deck.seek(6000);
    ASSERT_TRUE(media::waitForTime(6000, 6000));
    // A second seek has passed by now, yet the callback may have come only once.
    EXPECT_TRUE(waitUntil([&] { return first.calls() == 1; }));

    deck.stopDecoders();
    EXPECT_EQ(deck.videoStatus().pts, 0u);
    // Gives a wrongly cleared screen time to show. By default the last picture stays after a stop,
    // even though the status has forgotten its time.
    runFor(100ms);
    EXPECT_EQ(media::timeOnScreen(), 6000);

    // In this mode a stop takes the picture away, so no time can be read from the screen.
    settings = {NEXUS_VideoDecoderChannelChangeMode_eMute};
    NEXUS_SimpleVideoDecoder_SetSettings(deck.video, &settings);
    deck.stopDecoders();
    EXPECT_TRUE(media::waitForTime(-1, -1));
}

/// A filter that turns a film, and the first two columns of the matrix in its container that turn it back.
struct PhoneCase {
    const char *name;
    const char *filter;
    int matrix[4];
};

struct PhoneFilm : AvTest, testing::WithParamInterface<PhoneCase> {};

INSTANTIATE_TEST_SUITE_P(Held, PhoneFilm,
                         testing::Values(PhoneCase{"OnItsRight", "transpose=clock", {0, -1, 1, 0}},
                                         PhoneCase{"UpsideDown", "hflip,vflip", {-1, 0, 0, -1}},
                                         PhoneCase{"OnItsLeft", "transpose=cclock", {0, 1, -1, 0}},
                                         PhoneCase{"Mirrored", "hflip", {-1, 0, 0, 1}},
                                         PhoneCase{
                                             "MirroredOnItsSide", "transpose=cclock_flip", {0, 1, 1, 0}}),
                         [](const auto &info) { return info.param.name; });

TEST_P(PhoneFilm, StandsUpright)
{
    const auto &[a, b, c, d] = GetParam().matrix;
    const QString path =
        media::make({"/tmp/a.mov", "1", "320x180@25", "0"}, {QString("FILTERS=") + GetParam().filter});
    QByteArray film = readFile(path);
    // The matrix lies 40 bytes into the body of a version 0 tkhd box, and the 4 bytes of the name
    // come before that.
    const int matrix = film.indexOf("tkhd") + 44;
    // The matrix is stored in rows of three, so the second row begins at place 3. Its values are
    // 16.16 fixed point: 1 is written as 0x10000. Overwriting them in place keeps all box sizes
    // right.
    for (const auto &[place, value] : {std::pair(0, a), std::pair(1, b), std::pair(3, c), std::pair(4, d)})
        qToBigEndian(value * 0x10000, film.data() + matrix + 4 * place);
    writeFile(path, film);

    standAt(path, 400);
    EXPECT_TRUE(media::waitForTime(400, 400));
    // Films turned on their side are stored upright, so the shape has to be reported as it is
    // after turning back.
    EXPECT_EQ(deck.videoStatus().aspectRatio, NEXUS_AspectRatio_e16x9);
}

// The matrix is the one the film is made with. Only one case also names it in the stream; for the
// other H.264 films the player has to choose, bt601 for 360 rows and bt709 for 720.
struct ColourCase {
    const char *name;
    const char *size;
    const char *matrix;
    const char *options;
};

struct Colours : AvTest, testing::WithParamInterface<ColourCase> {};

INSTANTIATE_TEST_SUITE_P(
    Films, Colours,
    testing::Values(ColourCase{"UnnamedStandard", "640x360@5", "bt601", "-c:v libx264"},
                    ColourCase{"UnnamedHighDefinition", "1280x720@5", "bt709", "-c:v libx264"},
                    ColourCase{"NamedAgainstCustom", "640x360@5", "bt709", "-c:v libx264 -colorspace bt709"},
                    ColourCase{"FullRangeJpeg", "640x360@5", "bt601", "-c:v mjpeg -pix_fmt yuvj422p"},
                    ColourCase{"TenBits", "640x360@5", "bt601", "-c:v libx264 -pix_fmt yuv420p10le"}),
    [](const auto &info) { return info.param.name; });

TEST_P(Colours, AreTrue)
{
    const QStringList options = QString(GetParam().options).split(' ');
    standAt(media::make(QStringList{"/tmp/a.mkv", "0.4", GetParam().size, "0"} + options,
                        {QString("MATRIX=") + GetParam().matrix}),
            0);
    // This grey shows that the picture has arrived before the bars are compared.
    ASSERT_TRUE(tv::waitForPixel(10, 700, QColor(48, 48, 48), 4));
    // Each bar is 160 wide and is probed in its middle. The bits of its number stand for red,
    // green and blue: bar 5 is 101, so magenta is expected at column 880.
    for (int bar = 0; bar < 8; ++bar)
        ASSERT_TRUE(tv::waitForPixel(80 + 160 * bar, 120,
                                     QColor(bar & 4 ? 255 : 0, bar & 2 ? 255 : 0, bar & 1 ? 255 : 0), 6));
}

} // namespace
