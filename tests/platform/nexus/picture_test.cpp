/*
 * Checks what reaches the television when video, the browser's plane and the interface's plane are
 * combined. Tests paint into a Canvas and hand rectangles over, or give the board's screen a video
 * picture, and then compare pixels or whole screenshots. Composition happens later than the call,
 * so a test either polls with waitForPixel or calls settle, after which pixels can be read
 * directly. The expected values assume the 1280 by 720 mode unless a test changes it.
 */
#include "board/board.h"
#include "television.h"

#include <rig/action.h>
#include <rig/canvas.h>
#include <rig/host.h>

#include <random>

using namespace velmo;
using namespace velmo::test;

namespace {

constexpr uint32_t red = 0xFFFF0000, green = 0xFF00FF00, blue = 0xFF0000FF;

/// The result expires when the screen has let go of the picture.
std::weak_ptr<void> showVideo(const nexus::Rect &area, uint32_t colour)
{
    // A little beyond the pure colours, so that they come out exactly.
    const std::map<uint32_t, std::array<uint8_t, 3>> samples = {
        {red, {80, 88, 245}}, {green, {145, 50, 30}}, {blue, {39, 245, 110}}};
    // The screen gets the only lasting reference to these bytes. Once it drops the picture, the
    // weak pointer returned here expires, which is how tests see that a buffer was given back.
    const auto bytes = std::make_shared<std::vector<uint8_t>>(nexus::Yuv::bytesFor(area.width, area.height));
    const auto picture = nexus::Yuv::in(bytes->data(), area.width, area.height, {});
    // The planes have different numbers of rows, so each is filled up to the start of the row
    // after its last. A colour missing from samples makes at() throw.
    for (int plane = 0; plane < 3; ++plane)
        std::fill(picture.row(plane, 0), picture.row(plane, picture.rows(plane)), samples.at(colour)[plane]);
    nexus::Board::instance()->screen.showVideo({picture, area, bytes});
    return bytes;
}

int compositions()
{
    return tv::state("compositor.compositions").asInt();
}

struct Picture : testing::Test {
    /// Until all that was handed over so far is on the screen.
    void settle()
    {
        // This replaces all the client's settings, so a test that listens with onNews must
        // register it after its last settle. oneEye is passed on here too and has to be set
        // beforehand.
        interface.setSettings({onDisplayed, {}, {}, oneEye});
        for (int round = 0; round < 2; ++round) { // the first call may belong to an earlier frame
            const int before = onDisplayed.calls();
            NEXUS_SurfaceClient_UpdateSurface(interface.client, nullptr, 0);
            // A failed ASSERT leaves settle only; the calling test goes on.
            ASSERT_TRUE(waitUntil([&] { return onDisplayed.calls() > before; }));
        }
    }

    // The Actions come before host and interface so that they are destroyed after them and a late
    // callback still finds them.
    Action onDisplayed;
    Action onNews;
    bool oneEye = false;
    Host host;
    Canvas interface {
        0
    };
};

TEST_F(Picture, InterfaceLiesOverBrowserOverVideo)
{
    const Canvas browser(1);
    showVideo({0, 0, 1280, 600}, blue);
    // The colours are premultiplied: alpha 0x80 with green 0x80 is pure green at half strength.
    browser.show({100, 0, 200, 720}, 0x80008000);
    interface.show({200, 0, 200, 720}, 0x80800000);

    // Over blue 255 the browser leaves (0, 128, 127), as 255 * 127 / 255 = 127. The interface then
    // adds red 128 and scales the rest by 127 / 255, so 128 becomes 64 and 127 becomes 63.
    EXPECT_TRUE(tv::waitForPixel(250, 10, QColor(128, 64, 63)));
    EXPECT_EQ(tv::pixel(50, 10), QColor(blue));
    EXPECT_EQ(tv::pixel(150, 10), QColor(0, 128, 127));
    EXPECT_EQ(tv::pixel(350, 10), QColor(128, 0, 127));
    // Row 700 is below the video, which ends at 600, so the half red lies on black.
    EXPECT_EQ(tv::pixel(350, 700), QColor(128, 0, 0));

    host.changePlane(1, [](auto &settings) { settings.zorder = 1; });
    EXPECT_TRUE(tv::waitForPixel(250, 10, QColor(64, 128, 63)));
    host.changePlane(1, [](auto &settings) { settings.visible = false; });
    EXPECT_TRUE(tv::waitForPixel(150, 10, QColor(blue)));
    // The background belongs to the graphics, which lie over the video, so an opaque red hides the
    // blue at this spot.
    host.changeCompositor([](auto &settings) { settings.display[0].framebuffer.backgroundColor = red; });
    EXPECT_TRUE(tv::waitForPixel(150, 10, QColor(red)));
}

TEST_F(Picture, PaintingShowsOnlyWhenHandedOver)
{
    // The whole surface is painted red but not handed over. The later show hands over its own 5 by
    // 5 pixels, 10 to 14, so pixel 15 must still show the video and not the red.
    interface.fill(interface.all, red);
    showVideo({0, 0, 1280, 720}, blue);
    interface.show({10, 10, 5, 5}, green);
    settle();
    EXPECT_EQ(tv::pixel(14, 14), QColor(green));
    EXPECT_EQ(tv::pixel(15, 14), QColor(blue));

    NEXUS_SurfaceClient_Clear(interface.client);
    EXPECT_TRUE(tv::waitForPixel(14, 14, QColor(blue)));
}

TEST_F(Picture, VideoMovesHidesAndGivesItsBuffersBack)
{
    // Of this picture only pixels 0 to 49 are on the display, so (49, 49) is its last visible
    // corner. The second one is cut off at the opposite corner in the same way.
    const auto first = showVideo({-50, -50, 100, 100}, red);
    EXPECT_TRUE(tv::waitForPixel(49, 49, QColor(red)));
    const auto second = showVideo({1200, 700, 100, 100}, green);
    EXPECT_TRUE(tv::waitForPixel(1279, 719, QColor(green)));
    EXPECT_EQ(tv::pixel(49, 49), QColor(Qt::black));
    EXPECT_TRUE(waitUntil([&] { return first.expired(); }));

    NEXUS_VideoWindowSettings settings;
    NEXUS_VideoWindow_GetSettings(host.window, &settings);
    // No new picture is given here: after being hidden, the window has to bring back the one it
    // had.
    for (const bool visible : {false, true}) {
        settings.visible = visible;
        NEXUS_VideoWindow_SetSettings(host.window, &settings);
        EXPECT_TRUE(tv::waitForPixel(1279, 719, visible ? QColor(green) : Qt::black));
    }

    nexus::Board::instance()->screen.hideVideo();
    // Checked without waiting: the buffer must be free by the time hideVideo returns, whereas a
    // replaced picture may be let go a little later.
    EXPECT_TRUE(second.expired());
    EXPECT_TRUE(tv::waitForPixel(1279, 719, Qt::black));
}

TEST_F(Picture, FollowsTheModeAndTellsTheClient)
{
    interface.setSettings({{}, onNews, {}});
    interface.show({640, 360, 640, 360}, green);
    // The last entry returns to 720p, which the check after the refused modes relies on.
    const std::pair<NEXUS_VideoFormat, QSize> modes[] = {{NEXUS_VideoFormat_e1080p, {1920, 1080}},
                                                         {NEXUS_VideoFormat_e480p, {720, 480}},
                                                         {NEXUS_VideoFormat_e720p, {1280, 720}}};
    for (const auto &[format, size] : modes) {
        const int told = onNews.calls();
        ASSERT_EQ(host.setFormat(format), NEXUS_SUCCESS);
        ASSERT_TRUE(waitUntil([&] { return onNews.calls() > told; }));
        EXPECT_EQ(QSize(interface.status().width, interface.status().height), size);
        // The green quarter starts in the middle of the surface and so in the middle of any mode,
        // for example at (960, 540) in 1080p. Two pixels of distance keep the samples clear of the
        // blurred edge that scaling may leave.
        EXPECT_TRUE(tv::waitForPixel(size.width() / 2 + 2, size.height() / 2 + 2, QColor(green)));
        EXPECT_EQ(tv::pixel(size.width() / 2 - 2, size.height() / 2 + 2), QColor(Qt::black));
        EXPECT_EQ(tv::screenshot().size(), size);
        EXPECT_EQ(tv::state("window.position.2").asInt(), size.width());
    }

    tv::command("display refuse 1080p");
    EXPECT_NE(host.setFormat(NEXUS_VideoFormat_e1080p), NEXUS_SUCCESS);
    EXPECT_NE(host.setFormat(NEXUS_VideoFormat_e1080i), NEXUS_SUCCESS);
    EXPECT_EQ(tv::state("mode").asQString(), "720p");
}

TEST_F(Picture, BothHalvesShowTheGraphicsIn3D)
{
    // With oneEye the surface fills one half unscaled, so x 210 appears again at 640 + 210 = 850.
    // Without it the whole surface is squeezed into both halves: 210 / 2 = 105 and 640 + 105 =
    // 745, or vertically 110 / 2 = 55 and 360 + 55 = 415.
    const struct {
        NEXUS_VideoOrientation orientation;
        bool oneEye;
        QPoint first, second;
    } cases[] = {
        {NEXUS_VideoOrientation_e3D_LeftRight, true, {210, 110}, {850, 110}},
        {NEXUS_VideoOrientation_e3D_OverUnder, true, {210, 110}, {210, 470}},
        {NEXUS_VideoOrientation_e3D_LeftRight, false, {105, 110}, {745, 110}},
        {NEXUS_VideoOrientation_e3D_OverUnder, false, {210, 55}, {210, 415}},
    };
    for (const auto &each : cases) {
        oneEye = each.oneEye;
        host.setOrientation(each.orientation);
        interface.show({200, 100, 20, 20}, green);
        settle();
        EXPECT_EQ(interface.status().orientation, each.orientation);
        for (const QPoint &point : {each.first, each.second}) {
            EXPECT_EQ(tv::pixel(point.x(), point.y()), QColor(green));
            EXPECT_EQ(tv::pixel(point.x() + 15, point.y()), QColor(Qt::black));
        }
    }
}

TEST_F(Picture, ManySmallUpdatesGiveTheSamePictureAsOneWhole)
{
    const struct {
        NEXUS_VideoFormat format;
        NEXUS_VideoOrientation orientation;
    } cases[] = {{NEXUS_VideoFormat_e720p, NEXUS_VideoOrientation_e2D},
                 {NEXUS_VideoFormat_e1080p, NEXUS_VideoOrientation_e2D},
                 {NEXUS_VideoFormat_e480p, NEXUS_VideoOrientation_e3D_LeftRight}};
    // A fixed seed gives the same rectangles and colours on each run, so a failure can be
    // repeated.
    std::mt19937 random(1);
    // Two of the four entries are fully transparent, so about half of the fills erase and let the
    // video show through.
    const uint32_t colours[] = {0, 0, red, 0x80004080};
    showVideo({100, 100, 600, 300}, blue);

    for (const auto &each : cases) {
        host.setFormat(each.format);
        host.setOrientation(each.orientation);
        settle();
        std::vector<NEXUS_Rect> rects;
        while (rects.size() < 80) { // more than one message holds
            // The largest values still fit the surface: 1179 + 100 = 1279 and 619 + 100 = 719.
            // Width or height can be 0, so empty rectangles are covered too.
            rects.push_back({int16_t(random() % 1180), int16_t(random() % 620), uint16_t(random() % 101),
                             uint16_t(random() % 101)});
            interface.fill(rects.back(), colours[random() % 4]);
        }
        NEXUS_SurfaceClient_UpdateSurface(interface.client, rects.data(), rects.size());
        for (int i = 0; i < 20; ++i)
            interface.show(rects[i], colours[random() % 4]);
        settle();
        // This picture grew from overlapping partial updates, some of them scaled to another mode.
        // Handing over the entire surface afterwards must not change a pixel, or partial updates
        // round their edges differently or miss some.
        const QImage piecewise = tv::screenshot();

        NEXUS_SurfaceClient_UpdateSurface(interface.client, &interface.all, 1);
        settle();
        EXPECT_TRUE(piecewise == tv::screenshot()) << "format " << each.format;
    }
}

TEST_F(Picture, APlaneCanBePlacedPartlyOffTheDisplay)
{
    interface.show(interface.all, green);
    // The virtual display of 640 by 360 is doubled to fill 1280 by 720. The plane thus spans x
    // -200 to 199 and y 600 to 999, and its visible corner point is (199, 600).
    host.changePlane(0, [](auto &settings) {
        settings.virtualDisplay = {640, 360};
        settings.position = {-100, 300, 200, 200};
    });
    settle();
    EXPECT_EQ(tv::pixel(199, 600), QColor(green));
    EXPECT_EQ(tv::pixel(200, 600), QColor(Qt::black));
    EXPECT_EQ(tv::pixel(199, 599), QColor(Qt::black));
}

TEST_F(Picture, IsBlackWhileItDoesNotReachTheTelevision)
{
    const auto connector = NEXUS_HdmiOutput_GetVideoConnector(host.hdmi);
    const std::pair<const char *, std::function<void(bool)>> obstacles[] = {
        {"cable", [](bool on) { tv::command(on ? "hdmi off" : "hdmi on"); }},
        {"standby", [](bool on) { tv::command(on ? "hdmi standby" : "hdmi on"); }},
        {"mode", [](bool on) { tv::command(on ? "hdmi modes 480p" : "hdmi modes 720p"); }},
        {"mute", [&](bool on) { NEXUS_HdmiOutput_SetAVMute(host.hdmi, on); }},
        {"output",
         [&](bool on) {
             (on ? NEXUS_Display_RemoveOutput : NEXUS_Display_AddOutput)(host.display, connector);
         }},
        {"compositor",
         [&](bool on) { host.changeCompositor([&](auto &settings) { settings.enabled = !on; }); }},
    };
    uint32_t colour = green;
    for (const auto &[name, setObstacle] : obstacles) {
        SCOPED_TRACE(name);
        setObstacle(true);
        // Painting goes on while the screen is black, in a new colour per obstacle, so the picture
        // seen afterwards must be the one handed over meanwhile. Six steps of 20 reach 120 and
        // stay within the blue channel.
        interface.show(interface.all, colour += 20);
        settle();
        EXPECT_EQ(tv::pixel(5, 5), QColor(Qt::black));
        setObstacle(false);
        EXPECT_TRUE(tv::waitForPixel(5, 5, QColor(colour)));
    }
}

TEST_F(Picture, IsComposedAtMostOnceAFrameAndNotAtAllWhileNothingChanges)
{
    settle();
    const int before = compositions();
    const uint64_t firstFrame = interface.status().frame;
    for (int i = 0; i < 500; ++i)
        interface.show({0, 0, 64, 64}, green + i);
    settle();
    const int after = compositions();
    EXPECT_GT(after, before);
    // Counting both the first and the last frame, a span of n frames touches n + 1 of them, hence
    // the extra one.
    EXPECT_LE(after - before, int(interface.status().frame - firstFrame + 1));

    interface.setSettings({{}, {}, onNews});
    // Ten frame callbacks show that the clock is running, yet the number of compositions must stay
    // as it was.
    ASSERT_TRUE(waitUntil([&] { return onNews.calls() >= 10; }));
    EXPECT_EQ(compositions(), after);

    interface.setSettings({});
    interface.show({0, 0, 1, 1}, red); // returns when the board has heard both
    // Compares the frame number across 300 ms. It is polled because the clock may run on briefly
    // after the last update.
    const auto frameClockStands = [&] {
        const uint64_t lastFrame = interface.status().frame;
        runFor(300ms);
        return interface.status().frame == lastFrame;
    };
    EXPECT_TRUE(waitUntil(frameClockStands));
}

} // namespace
