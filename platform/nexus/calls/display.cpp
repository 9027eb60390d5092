/// The display and its video window.

#include <nexus/display.h>
#include <nexus/videowindow.h>

#include "calls/fixtures.h"
#include "calls/hostobject.h"

using namespace velmo::nexus;

namespace {

// Closing also detaches the HDMI output, so it must be added again after the next open. The format
// stays in the registers.
struct Display : HostObject {
    void close() override
    {
        board->registers.update(
            [](Registers &registers) { registers.display.open = registers.display.hdmiAttached = false; });
    }
};

struct VideoWindow : HostObject {
    void close() override
    {
        // Resets everything, including the placement, scaler and MAD settings, so the next window
        // starts from the defaults and fills the display again.
        board->registers.update([](Registers &registers) { registers.window = {}; });
    }
};

// Refuses a format without an area, such as 1080i, and those refused through tvctl. The registers
// then keep the old format.
bool setFormat(Registers &registers, NEXUS_VideoFormat format)
{
    if (areaOf(format).isEmpty() || registers.display.refusedFormats.count(format))
        return false;
    registers.display.format = format;
    return true;
}

NEXUS_Error setAttached(NEXUS_DisplayHandle display, NEXUS_VideoOutputHandle output, bool attached)
{
    if (!isHdmiConnector(output))
        return NEXUS_INVALID_PARAMETER;
    return writeRegisters<Display>(display, [&](Registers &registers) {
        // False when nothing changes, so adding an output that is already attached, or removing
        // one that isn't, counts as a failure.
        return std::exchange(registers.display.hdmiAttached, attached) != attached;
    });
}

} // namespace

void NEXUS_Display_GetDefaultSettings(NEXUS_DisplaySettings *settings)
{
    *settings = {};
}

NEXUS_DisplayHandle NEXUS_Display_Open(unsigned index, const NEXUS_DisplaySettings *settings)
{
    // Null settings stand for the default ones.
    const NEXUS_VideoFormat format = (settings ? *settings : NEXUS_DisplaySettings()).format;
    return openWithRegisters<NEXUS_DisplayHandle>(std::make_shared<Display>(), [&](Registers &registers) {
        // setFormat() comes last because it writes: a wrong index or an already open display must
        // not change the format.
        if (index != 0 || registers.display.open || !setFormat(registers, format))
            return false;
        registers.display.open = true;
        return true;
    });
}

void NEXUS_Display_Close(NEXUS_DisplayHandle display)
{
    handles::close<Display>(display);
}

void NEXUS_Display_GetSettings(NEXUS_DisplayHandle display, NEXUS_DisplaySettings *settings)
{
    readRegisters<Display>(display, settings, [](const Registers &registers) {
        return NEXUS_DisplaySettings{registers.display.format};
    });
}

NEXUS_Error NEXUS_Display_SetSettings(NEXUS_DisplayHandle display, const NEXUS_DisplaySettings *settings)
{
    // A new format also changes the graphics area and the position of a window that isn't placed,
    // since both are derived from it.
    return writeRegisters<Display>(
        display, [&](Registers &registers) { return setFormat(registers, settings->format); });
}

void NEXUS_Display_GetGraphicsSettings(NEXUS_DisplayHandle display, NEXUS_GraphicsSettings *settings)
{
    readRegisters<Display>(display, settings, [](const Registers &registers) {
        // Follows the current format and can't be set: 720p gives 0, 0, 1280, 720.
        const Rect area = registers.displayArea();
        return NEXUS_GraphicsSettings{{0, 0, uint16_t(area.width), uint16_t(area.height)}};
    });
}

NEXUS_Error NEXUS_Display_AddOutput(NEXUS_DisplayHandle display, NEXUS_VideoOutputHandle output)
{
    return setAttached(display, output, true);
}

NEXUS_Error NEXUS_Display_RemoveOutput(NEXUS_DisplayHandle display, NEXUS_VideoOutputHandle output)
{
    return setAttached(display, output, false);
}

NEXUS_VideoWindowHandle NEXUS_VideoWindow_Open(NEXUS_DisplayHandle display, unsigned index)
{
    // The display must be open, though the window's registers keep no link to it.
    if (index != 0 || !handles::find<Display>(display))
        return nullptr;
    // The exchange marks the window as open and tells whether it was so before; a second open thus
    // fails and leaves the first window's registers as they were.
    return openWithRegisters<NEXUS_VideoWindowHandle>(
        std::make_shared<VideoWindow>(),
        [](Registers &registers) { return !std::exchange(registers.window.open, true); });
}

void NEXUS_VideoWindow_Close(NEXUS_VideoWindowHandle window)
{
    handles::close<VideoWindow>(window);
}

void NEXUS_VideoWindow_GetSettings(NEXUS_VideoWindowHandle window, NEXUS_VideoWindowSettings *settings)
{
    // Gives the position in effect, so a caller may read the settings, change one and write them
    // back without placing the window by accident.
    readRegisters<VideoWindow>(window, settings,
                               [](const Registers &registers) { return registers.windowSettings(); });
}

NEXUS_Error NEXUS_VideoWindow_SetSettings(NEXUS_VideoWindowHandle window,
                                          const NEXUS_VideoWindowSettings *settings)
{
    return writeRegisters<VideoWindow>(window, [&](Registers &registers) {
        // At 720p, writing 0, 0, 1280, 720 with an empty clipBase leaves the window unplaced, and
        // it grows to 1920 by 1080 when the format becomes 1080p. Any other position places it.
        // Because of |=, it then stays placed until it is closed, even if it is later set to the
        // full display.
        registers.window.placed |= Rect::from(settings->position) != registers.displayArea() ||
                                   !Rect::from(settings->clipBase).isEmpty();
        // Stored as given, after the comparison above. While the window isn't placed,
        // windowSettings() replaces the position in what it returns.
        registers.window.settings = *settings;
        return true;
    });
}

void NEXUS_VideoWindow_GetScalerSettings(NEXUS_VideoWindowHandle window,
                                         NEXUS_VideoWindowScalerSettings *settings)
{
    readRegisters<VideoWindow>(window, settings,
                               [](const Registers &registers) { return registers.window.scaler; });
}

NEXUS_Error NEXUS_VideoWindow_SetScalerSettings(NEXUS_VideoWindowHandle window,
                                                const NEXUS_VideoWindowScalerSettings *settings)
{
    return writeRegisters<VideoWindow>(window, [&](Registers &registers) {
        // Replaces all scaler settings at once without checking them, so a caller should start
        // from those it has read.
        registers.window.scaler = *settings;
        return true;
    });
}

void NEXUS_VideoWindow_GetMadSettings(NEXUS_VideoWindowHandle window, NEXUS_VideoWindowMadSettings *settings)
{
    readRegisters<VideoWindow>(window, settings,
                               [](const Registers &registers) { return registers.window.mad; });
}

NEXUS_Error NEXUS_VideoWindow_SetMadSettings(NEXUS_VideoWindowHandle window,
                                             const NEXUS_VideoWindowMadSettings *settings)
{
    return writeRegisters<VideoWindow>(window, [&](Registers &registers) {
        // Of these settings, deinterlace is shown in the console's state of the window.
        registers.window.mad = *settings;
        return true;
    });
}
