#include "servertest.h"

#include <QRect>

namespace velmo::test {
namespace {

const QByteArray DesignFrame = R"(,"fb_width":1920,"fb_height":1080)";

bool place(const QRect &picture, const QRect &clip, const QByteArray &frame = DesignFrame)
{
    const auto members = [](const char *name, const QRect &rect) {
        return QString(R"(,"%1_x":%2,"%1_y":%3,"%1_width":%4,"%1_height":%5)")
            .arg(name)
            .arg(rect.x())
            .arg(rect.y())
            .arg(rect.width())
            .arg(rect.height())
            .toUtf8();
    };
    return tellServer("set_video_window_position_and_size",
                      R"("visible":true)" + frame + members("rect", picture) + members("clip", clip));
}

QString placement()
{
    return board("window.position") + board("window.clipRect") + board("window.clipBase");
}

TEST(VideoWindow, IsScaledFromTheFrameToTheDisplay)
{
    const Server server;
    const QRect all(0, 0, 1920, 1080), picture(100, 100, 800, 450), clip(200, 100, 700, 450);
    const struct {
        QByteArray mode;
        QRect picture, clip;
        QByteArray frame;
        QString placement;
    } cases[] = {
        {"720p", all, all, DesignFrame, "[0,0,1280,720][0,0,1280,720][0,0,1280,720]"},
        {"720p", picture, clip, R"(,"fb_width":1920)", "[200,100,700,450][100,0,700,450][0,0,800,450]"},
        {"720p",
         {-100, -1, 400, 200},
         {-100, -1, 400, 200},
         DesignFrame,
         "[-66,0,266,133][0,0,266,133][0,0,266,133]"},
        {"1080p", picture, clip, DesignFrame, "[200,100,700,450][100,0,700,450][0,0,800,450]"},
        {"480p", picture, clip, DesignFrame, "[75,44,262,200][37,0,262,200][0,0,300,200]"},
    };
    for (const auto &each : cases) {
        ASSERT_TRUE(setResolution(each.mode));
        EXPECT_TRUE(place(each.picture, each.clip, each.frame));
        EXPECT_EQ(placement(), each.placement);
    }
}

TEST(VideoWindow, IsSeenIn3DOnlyOnTheWholeScreen)
{
    const Server server;
    const QRect all(0, 0, 1920, 1080), small(1200, 200, 640, 360);
    const std::pair<QByteArray, QRect> cases[] = {{"2d", small}, {"lr", all}, {"lr", small}, {"2d", small}};
    QStringList seen;
    for (const auto &[mode, rect] : cases) {
        ASSERT_TRUE(set3d(mode));
        ASSERT_TRUE(place(rect, rect));
        seen << board("window.visible");
    }
    EXPECT_EQ(seen.join(' '), "true true false true");
}

TEST(VideoWindow, KeepsItsPlaceWhenHiddenOrAskedForTheImpossible)
{
    const Server server({"-res", "1"});
    const QRect small(10, 20, 300, 200);
    ASSERT_TRUE(place(small, small));
    ASSERT_TRUE(place(small, small));
    const QString before = placement();
    ASSERT_TRUE(tellServer("set_video_window_position_and_size", R"("visible":false)"));

    EXPECT_FALSE(place(small, small, R"(,"fb_width":0,"fb_height":1080)"));
    EXPECT_FALSE(place(small, small, R"(,"fb_width":1920,"fb_height":"1080")"));
    EXPECT_FALSE(place(small, {32768, 0, 10, 10}));
    EXPECT_FALSE(place({0, 0, 65536, 10}, small));
    EXPECT_FALSE(place(small, {0, 0, -5, 10}));
    EXPECT_EQ(placement(), before);
    EXPECT_EQ(board("window.visible"), "false");
}

TEST(VideoWindow, StretchesAndDeinterlacesOnlyForTrue)
{
    const Server server;
    EXPECT_TRUE(tellServer("set_video_window_settings", R"("stretch":true,"deinterlace":1)"));
    EXPECT_EQ(board("window.stretch") + ' ' + board("window.deinterlace"), "true false");
    EXPECT_TRUE(tellServer("set_video_window_settings", R"("deinterlace":true)"));
    EXPECT_EQ(board("window.stretch") + ' ' + board("window.deinterlace"), "false true");
}

} // namespace
} // namespace velmo::test
