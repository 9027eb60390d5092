#pragma once

/// Display 0, and whether its picture goes to the HDMI output.

#include <nexus/display.h>

namespace velmo {

inline NEXUS_DisplayHandle g_display;

/// Serialises the changes of display, compositor and HDMI output, which requests make on the main thread and
/// hot-plugs on theirs.
class DisplayLock {
public:
    DisplayLock();
    ~DisplayLock();
    DisplayLock(const DisplayLock &) = delete;
    DisplayLock &operator=(const DisplayLock &) = delete;

    static void create();
    static void destroy();
};

void openDisplay(NEXUS_VideoFormat format);
void closeDisplay();

/// Attaches or detaches the HDMI picture, unless it is so already. Needs the DisplayLock.
bool connectVideoOutput(bool connect);

/// Switches the picture off and dims the front LED, or back.
bool setPowerSave(bool enabled);

} // namespace velmo
