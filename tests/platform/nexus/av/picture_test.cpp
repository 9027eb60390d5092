#include "avtest.h"

#include "video/deinterlace.h"
#include "video/placement.h"

#include <rig/action.h>

using namespace velmo::test;
using namespace velmo::nexus;

namespace velmo::nexus {

void PrintTo(const Rect &rect, std::ostream *out)
{
    *out << rect.width << "x" << rect.height << " at " << rect.x << "," << rect.y;
}

} // namespace velmo::nexus

namespace {

TEST(Placement, KeepsTheShapeUnlessStretchedAndShowsOnlyTheClip)
{
    const Rect hd{0, 0, 1280, 720};
    const Rect sd{0, 0, 720, 480};
    const struct {
        const char *name;
        int width, height;
        double shape;
        VideoWindowLayout layout;
        Rect source, target;
    } cases[] = {
        {"4:3 between bars", 720, 480, 4.0 / 3, {hd, hd, {}, {}}, sd, {160, 0, 960, 720}},
        {"4:3 stretched", 720, 480, 4.0 / 3, {hd, hd, {}, {}, true}, sd, hd},
        {"upright, never stretched",
         720,
         1280,
         9.0 / 16,
         {hd, hd, {}, {}, true},
         {0, 0, 720, 1280},
         {438, 0, 405, 720}},
        {"cinema", 1920, 800, 2.4, {hd, hd, {}, {}}, {0, 0, 1920, 800}, {0, 93, 1280, 534}},
        {"nearly 16:9", 854, 480, 854.0 / 480, {hd, hd, {}, {}}, {0, 0, 854, 480}, hd},
        {"16:9 fills 480p", 1280, 720, 16.0 / 9, {sd, sd, {}, {}}, hd, sd},
        {"clipped on the left",
         1600,
         900,
         16.0 / 9,
         {hd, {200, 100, 700, 450}, {100, 0, 700, 450}, {0, 0, 800, 450}},
         {200, 0, 1400, 900},
         {200, 100, 700, 450}},
        {"half off the screen",
         1280,
         720,
         16.0 / 9,
         {hd, {960, 0, 640, 360}, {}, {}},
         {0, 0, 640, 720},
         {960, 0, 320, 360}},
        {"only a bar is in the clip",
         720,
         480,
         4.0 / 3,
         {hd, {0, 0, 100, 720}, {0, 0, 100, 720}, hd},
         {},
         {}},
        {"hidden", 720, 480, 4.0 / 3, {hd, {}, {}, {}}, {}, {}},
    };
    for (const auto &each : cases) {
        const Placement placement = place(each.width, each.height, each.shape, each.layout);
        EXPECT_EQ(placement.source, each.source) << each.name;
        EXPECT_EQ(placement.target, each.target) << each.name;
    }
}

/// Its lines are light and dark by turns.
AvFrame stripes(uint8_t even, uint8_t odd)
{
    AvFrame frame(av_frame_alloc());
    frame->format = AV_PIX_FMT_YUV420P;
    frame->width = 33;
    frame->height = 7;
    frame->top_field_first = 1;
    av_frame_get_buffer(frame.get(), 0);
    for (int plane = 0; plane < 3; ++plane)
        for (int y = 0; y < (plane ? 4 : 7); ++y)
            memset(frame->data[plane] + y * frame->linesize[plane], y % 2 ? odd : even,
                   frame->linesize[plane]);
    return frame;
}

TEST(Deinterlacer, KeepsWhatStandsStillAndUncombsWhatMoves)
{
    const struct {
        const char *name;
        bool moved, second;
        int even, odd;
    } cases[] = {{"still", false, false, 200, 20},
                 {"first field", true, false, 200, 200},
                 {"second field", true, true, 20, 20}};
    for (const auto &each : cases) {
        const AvFrame whole = stripes(0, 0);
        deinterlace({stripes(200, 20), each.moved ? stripes(20, 200) : stripes(200, 20), each.second},
                    *whole);
        for (int y = 0; y < 7; ++y)
            EXPECT_EQ(whole->data[0][y * whole->linesize[0] + 32], y % 2 ? each.odd : each.even)
                << each.name << y;
    }
}

struct Window : AvTest {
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
    for (const auto &[format, area] : {std::pair(NEXUS_VideoFormat_e1080p, QRect(0, 0, 1920, 1080)),
                                       std::pair(NEXUS_VideoFormat_e480p, QRect(0, 0, 720, 480))}) {
        host.setFormat(format);
        EXPECT_TRUE(media::waitForTime(5000, 5000, area));
    }

    host.setFormat(NEXUS_VideoFormat_e720p);
    change([](auto &settings) { settings.position = {601, 51, 641, 361}; });
    EXPECT_TRUE(media::waitForTime(5000, 5000, {601, 51, 641, 361}));
    EXPECT_EQ(tv::pixel(1242, 60), QColor(Qt::black));
    EXPECT_TRUE(tv::waitForPixel(1241, 60, Qt::white, 8));

    change([](auto &settings) { settings.visible = false; });
    EXPECT_TRUE(tv::waitForPixel(1241, 60, Qt::black));
    deck.seek(7000);
    EXPECT_EQ(deck.waitForPts(), 7000);
    change([](auto &settings) { settings.visible = true; });
    EXPECT_TRUE(media::waitForTime(7000, 7000, {601, 51, 641, 361}));
}

TEST_F(Window, ShowsNarrowFilmsBetweenBarsOrStretched)
{
    standAt("4x3.ts", 1030);
    EXPECT_TRUE(media::waitForTime(1000, 1000, {160, 0, 960, 720}));
    EXPECT_EQ(tv::pixel(1200, 100), QColor(Qt::black));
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
    standAt(media::make({"/tmp/a.ts", "2", "320x180@50", "0", "-flags", "+ildct+ilme", "-q:v", "2"},
                        {"FILTERS=interlace=lowpass=0"}),
            1000);
    ASSERT_TRUE(media::waitForTime(1000, 1020));
    const auto pictures = [&] { return deck.videoStatus().numDisplayed + deck.videoStatus().numDropped; };
    const unsigned before = pictures();
    deck.resume();
    ASSERT_TRUE(deck.waitForEnd());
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
    EXPECT_TRUE(waitUntil([&] { return first.calls() == 1; }));

    deck.stopDecoders();
    EXPECT_EQ(deck.videoStatus().pts, 0u);
    runFor(100ms);
    EXPECT_EQ(media::timeOnScreen(), 6000);

    settings = {NEXUS_VideoDecoderChannelChangeMode_eMute};
    NEXUS_SimpleVideoDecoder_SetSettings(deck.video, &settings);
    deck.stopDecoders();
    EXPECT_TRUE(media::waitForTime(-1, -1));
}

/// A filter that turns a film, and the note in its container that turns it back.
struct PhoneFilm : AvTest, testing::WithParamInterface<std::pair<const char *, const char *>> {};

INSTANTIATE_TEST_SUITE_P(Turned, PhoneFilm,
                         testing::Values(std::pair("transpose=clock", "90"), std::pair("hflip,vflip", "180"),
                                         std::pair("transpose=cclock", "270")),
                         [](const auto &info) { return info.param.second; });

TEST_P(PhoneFilm, StandsUpright)
{
    const QString film =
        media::make({"/tmp/a.mov", "1", "320x180@25", "0"}, {QString("FILTERS=") + GetParam().first});
    const QString note = QString("rotate=") + GetParam().second;
    ASSERT_EQ(run({"ffmpeg", "-i", film, "-c", "copy", "-metadata:s:v", note, "/tmp/b.mov"}).status, 0);
    standAt("/tmp/b.mov", 400);
    EXPECT_TRUE(media::waitForTime(400, 400));
    EXPECT_EQ(deck.videoStatus().aspectRatio, NEXUS_AspectRatio_e16x9);
}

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
    ASSERT_TRUE(tv::waitForPixel(10, 700, QColor(48, 48, 48), 4));
    for (int bar = 0; bar < 8; ++bar)
        ASSERT_TRUE(tv::waitForPixel(80 + 160 * bar, 120,
                                     QColor(bar & 4 ? 255 : 0, bar & 2 ? 255 : 0, bar & 1 ? 255 : 0), 6));
}

} // namespace
