// The way from the back buffer through DirectFB to the television, and from the remote back.

#include "notes.h"

#include <standalone/gogi_integration.h>
#include <television.h>

namespace velmo::test {
namespace {

using namespace browser;
using testing::ElementsAre;

HostSettings settingsFor(DFBSurfacePixelFormat format)
{
    // DirectFB has to be initialised before a Screen can be made, so the tests get their settings
    // through here.
    EXPECT_EQ(DirectFBInit(nullptr, nullptr), DFB_OK);
    HostSettings settings;
    settings.width = 1280;
    settings.height = 720;
    settings.dfb_format = format;
    return settings;
}

// Draws into the back buffer. Without the flush the pixels stay there, and the television must not
// show them.
void paint(Screen &screen, const GOGI_Rect &rect, const QColor &colour, bool flush = true)
{
    screen.bsurface->SetColor(screen.bsurface, colour.red(), colour.green(), colour.blue(), colour.alpha());
    screen.bsurface->FillRectangle(screen.bsurface, rect.x, rect.y, rect.width, rect.height);
    if (flush)
        screen.flush_buffer(&rect, 1);
}

class ScreenFormat : public testing::TestWithParam<DFBSurfacePixelFormat> {};

TEST_P(ScreenFormat, WhatIsFlushedShowsAndStays)
{
    // The server outlives the screen, so the black picture after the block is the work of the
    // screen's destructor.
    const Server server;
    {
        Screen screen(settingsFor(GetParam()));
        EXPECT_EQ(screen.dfb_format, GetParam());
        paint(screen, {0, 0, 1280, 720}, Qt::blue);
        // Never flushed: the pixel at 505, 505 must stay blue through the later flushes of other
        // areas.
        paint(screen, {500, 500, 10, 10}, Qt::white, false);
        paint(screen, {100, 100, 50, 50}, Qt::red);
        const GOGI_Rect lower = {100, 300, 50, 50};
        // The area takes its new content from 200 rows above. The red rows 100 to 149 land in rows
        // 300 to 349, though the area itself was blue.
        screen.scroll_buffer(&lower, 0, 200);
        paint(screen, {1270, 710, 10, 10}, Qt::green);

        // The corner was flushed last, so it is awaited first. The tolerance is for the narrow
        // formats: with four bits a channel, 255 may come back as 240.
        EXPECT_TRUE(tv::waitForPixel(1279, 719, Qt::green, 16));
        EXPECT_TRUE(tv::waitForPixel(149, 149, Qt::red, 16));
        EXPECT_TRUE(tv::waitForPixel(149, 349, Qt::red, 16));
        EXPECT_TRUE(tv::waitForPixel(505, 505, Qt::blue, 16));
        EXPECT_EQ(tv::state("planes.1.held"), json::Value(true));
    }
    EXPECT_TRUE(tv::waitForPixel(505, 505, Qt::black));
}

INSTANTIATE_TEST_SUITE_P(, ScreenFormat, testing::Values(DSPF_ARGB, DSPF_RGB16, DSPF_ARGB4444),
                         [](const auto &test) { return get_format(test.param); });

class Devices : public testing::Test {
protected:
    // Both values are filled in, and the flag decides which of them the input code reads.
    static DFBInputEvent motion(DFBInputDeviceAxisIdentifier axis, DFBInputEventFlags kind, int value)
    {
        DFBInputEvent event{};
        event.type = DIET_AXISMOTION;
        event.axis = axis;
        event.flags = kind;
        event.axisabs = event.axisrel = value;
        return event;
    }

    // The order matters: the screen needs the server, the input needs the screen, and they go in
    // reverse.
    const Server server;
    Screen screen{settingsFor(DSPF_ARGB)};
    // This calibration doubles both axes and adds 10 to y, so a touch at 200, 100 becomes 400,
    // 210.
    Input input{screen, nullptr, arrow, parseCalibration("2:0:0::0:2:10:99")};
};

TEST_F(Devices, TheRemoteReachesTheEngine)
{
    tv::press("Up Select Home");
    QStringList calls;
    // The presses travel through the server and may arrive in several rounds, so the calls are
    // gathered until all six are there.
    EXPECT_TRUE(waitUntil([&] { return input.read_input() && (calls += engineCalls()).size() >= 6; }));
    EXPECT_THAT(calls, ElementsAre("key 0 57385 0", "key 1 57385 0", "key 0 57399 0", "key 1 57399 0",
                                   "key 0 5 0", "key 1 5 0"));
}

TEST_F(Devices, ThePointerStaysOnTopAndLeavesNoTrace)
{
    paint(screen, {0, 0, 1280, 720}, Qt::blue);
    paint(screen, {90, 90, 50, 50}, Qt::red);
    EXPECT_TRUE(tv::waitForPixel(95, 95, Qt::red));
    // The arrow's tip is at 100, 100. It has a white edge and a black inside, and beyond its
    // outline the red below shows through.
    EXPECT_EQ(tv::pixel(102, 108), QColor(Qt::black));
    EXPECT_EQ(tv::pixel(100, 108), QColor(Qt::white));
    EXPECT_EQ(tv::pixel(110, 101), QColor(Qt::red));

    input.handle({motion(DIAI_X, DIEF_AXISABS, 200), motion(DIAI_Y, DIEF_AXISABS, 100)});
    EXPECT_TRUE(tv::waitForPixel(402, 218, Qt::black));
    // The place that the arrow left is restored from the picture, with no new paint from the
    // engine.
    EXPECT_EQ(tv::pixel(102, 108), QColor(Qt::red));

    // INT_MAX must not overflow when added to x, which stops at 1279, and y stops at 0. Moves
    // within one batch are joined into a single mouse call, but the wheel turned in between
    // already reports the new x with the old y.
    input.handle({motion(DIAI_X, DIEF_AXISREL, INT_MAX), motion(DIAI_Z, DIEF_AXISREL, 2),
                  motion(DIAI_Y, DIEF_AXISREL, -300)});
    EXPECT_TRUE(tv::waitForPixel(402, 218, Qt::blue));
    EXPECT_THAT(engineCalls(), ElementsAre("mouse 0 400 210 4 0", "wheel 1279 210 -1", "mouse 0 1279 0 4 0"));
}

TEST_F(Devices, QuickPressesOfOneButtonCountUpToThree)
{
    // Each pause is counted from the press before. 499 ms still continues a series and 500 ms does
    // not; a fourth press or another button begins again at 1.
    const std::tuple<DFBInputDeviceButtonIdentifier, std::chrono::milliseconds, int> presses[] = {
        {DIBI_LEFT, 0ms, 1},  {DIBI_LEFT, 499ms, 2}, {DIBI_LEFT, 499ms, 3},
        {DIBI_LEFT, 10ms, 1}, {DIBI_RIGHT, 10ms, 1}, {DIBI_RIGHT, 500ms, 1}};
    Clock::time_point now = Clock::now();
    for (const auto &[button, pause, clicks] : presses) {
        DFBInputEvent press{};
        press.type = DIET_BUTTONPRESS;
        press.button = button;
        input.handle({press}, now += pause);
        EXPECT_THAT(engineCalls(), ElementsAre(QString("mouse 1 100 100 %1 %2").arg(button + 1).arg(clicks)));
    }
}

TEST_F(Devices, ShortcutsAndThePowerKeyAreTheHosts)
{
    int runs = 0;
    input.register_shortcut(DIKI_G, DIMM_ALT, [&] { ++runs; });
    const auto key = [](DFBInputEventType type, int symbol, DFBInputDeviceKeyIdentifier id, int modifiers) {
        DFBInputEvent event{};
        event.type = type;
        event.key_symbol = DFBInputDeviceKeySymbol(symbol);
        event.key_id = id;
        event.modifiers = DFBInputDeviceModifierMask(modifiers);
        return event;
    };
    // The shortcut swallows its press, though the release still reaches the engine. With shift
    // added it is another combination and passes as a key. Hyper is unknown to the engine and
    // arrives as 0.
    EXPECT_TRUE(
        input.handle({key(DIET_KEYPRESS, 'g', DIKI_G, DIMM_ALT), key(DIET_KEYRELEASE, 'g', DIKI_G, DIMM_ALT),
                      key(DIET_KEYPRESS, 'G', DIKI_G, DIMM_ALT | DIMM_SHIFT),
                      key(DIET_KEYPRESS, DIKS_F12, DIKI_F12, DIMM_HYPER)}));
    // The power key makes handle() return false and is not passed on.
    EXPECT_FALSE(input.handle({key(DIET_KEYPRESS, DIKS_POWER, DIKI_UNKNOWN, 0)}));
    EXPECT_EQ(runs, 1);
    EXPECT_THAT(engineCalls(), ElementsAre("key 1 103 4", "key 0 71 6", "key 0 57356 0"));
}

} // namespace
} // namespace velmo::test
