#pragma once

/// Where decoded video appears on the display, below all graphics. Host process only.

#include <nexus/types.h>

enum NEXUS_VideoWindowContentMode : int {
    /// The picture keeps its shape, between black bars.
    NEXUS_VideoWindowContentMode_eBox = 1,
    /// The picture is stretched to the window.
    NEXUS_VideoWindowContentMode_eFull = 3
};

struct NEXUS_VideoWindowSettings {
    /// In display pixels. A new window fills the display, and goes on doing so in every format until it is
    /// placed.
    NEXUS_Rect position;
    /// The picture is mapped onto clipBase, and clipRect of that is shown; all of it when either is empty.
    NEXUS_Rect clipRect;
    NEXUS_Rect clipBase;
    bool visible = true;
    NEXUS_VideoWindowContentMode contentMode = NEXUS_VideoWindowContentMode_eBox;
    // The tuning of the chip's capture buffers, which has no effect on a PC.
    bool allocateFullScreen = false;
    unsigned minimumSourceWidth = 0;
    unsigned minimumSourceHeight = 0;
    unsigned captureBitsPerPixel = 0;
};

/// Recorded only.
struct NEXUS_VideoWindowScalerSettings {
    unsigned bandwidthBias = 0;
    unsigned bandwidthDelta = 0;
};

/// The motion-adaptive deinterlacer.
struct NEXUS_VideoWindowMadSettings {
    bool deinterlace = true;
};

NEXUS_VideoWindowHandle NEXUS_VideoWindow_Open(NEXUS_DisplayHandle display, unsigned index);
void NEXUS_VideoWindow_Close(NEXUS_VideoWindowHandle window);
void NEXUS_VideoWindow_GetSettings(NEXUS_VideoWindowHandle window, NEXUS_VideoWindowSettings *settings);
NEXUS_Error NEXUS_VideoWindow_SetSettings(NEXUS_VideoWindowHandle window,
                                          const NEXUS_VideoWindowSettings *settings);
void NEXUS_VideoWindow_GetScalerSettings(NEXUS_VideoWindowHandle window,
                                         NEXUS_VideoWindowScalerSettings *settings);
NEXUS_Error NEXUS_VideoWindow_SetScalerSettings(NEXUS_VideoWindowHandle window,
                                                const NEXUS_VideoWindowScalerSettings *settings);
void NEXUS_VideoWindow_GetMadSettings(NEXUS_VideoWindowHandle window, NEXUS_VideoWindowMadSettings *settings);
NEXUS_Error NEXUS_VideoWindow_SetMadSettings(NEXUS_VideoWindowHandle window,
                                             const NEXUS_VideoWindowMadSettings *settings);
