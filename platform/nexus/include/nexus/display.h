#pragma once

/// Display 0, which sends 60 frames a second to the outputs attached to it. Host process only.

#include <nexus/types.h>

struct NEXUS_DisplaySettings {
    /// 480p, 720p or 1080p.
    NEXUS_VideoFormat format = NEXUS_VideoFormat_e720p;
};

struct NEXUS_GraphicsSettings {
    /// The whole of the display in its present format.
    NEXUS_Rect position;
};

void NEXUS_Display_GetDefaultSettings(NEXUS_DisplaySettings *settings);
NEXUS_DisplayHandle NEXUS_Display_Open(unsigned index, const NEXUS_DisplaySettings *settings);
void NEXUS_Display_Close(NEXUS_DisplayHandle display);
void NEXUS_Display_GetSettings(NEXUS_DisplayHandle display, NEXUS_DisplaySettings *settings);
NEXUS_Error NEXUS_Display_SetSettings(NEXUS_DisplayHandle display, const NEXUS_DisplaySettings *settings);
void NEXUS_Display_GetGraphicsSettings(NEXUS_DisplayHandle display, NEXUS_GraphicsSettings *settings);
/// Fails for an output that is attached already.
NEXUS_Error NEXUS_Display_AddOutput(NEXUS_DisplayHandle display, NEXUS_VideoOutputHandle output);
/// Fails for an output that is not attached.
NEXUS_Error NEXUS_Display_RemoveOutput(NEXUS_DisplayHandle display, NEXUS_VideoOutputHandle output);
