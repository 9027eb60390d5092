#pragma once

/// The host's side of the surface compositor, which lays its clients' planes over the video.

#include <nexus/display.h>

using NEXUS_SurfaceCompositorHandle = struct NEXUS_SurfaceCompositor *;
using NEXUS_SurfaceCompositorClientHandle = struct NEXUS_SurfaceCompositorClient *;

struct NEXUS_SurfaceCompositorDisplaySettings {
    /// Graphics are shown when this is set and a display is named.
    bool enabled = true;
    NEXUS_DisplayHandle display = nullptr;
    NEXUS_GraphicsSettings graphicsSettings;
    struct {
        unsigned number = 2;
        unsigned width = 0;
        unsigned height = 0;
        /// ARGB; lies over the video and under all clients.
        uint32_t backgroundColor = 0;
        NEXUS_HeapHandle heap = nullptr;
    } framebuffer;
    struct {
        bool overrideOrientation = false;
        NEXUS_VideoOrientation orientation = NEXUS_VideoOrientation_e2D;
    } display3DSettings;
};

struct NEXUS_SurfaceCompositorSettings {
    /// Clearing it takes the graphics off the display; inactiveCallback follows.
    bool enabled = true;
    NEXUS_SurfaceCompositorDisplaySettings display[1];
    NEXUS_CallbackDesc inactiveCallback;
};

NEXUS_SurfaceCompositorHandle NEXUS_SurfaceCompositor_Create(unsigned index);
void NEXUS_SurfaceCompositor_Destroy(NEXUS_SurfaceCompositorHandle compositor);
void NEXUS_SurfaceCompositor_GetSettings(NEXUS_SurfaceCompositorHandle compositor,
                                         NEXUS_SurfaceCompositorSettings *settings);
NEXUS_Error NEXUS_SurfaceCompositor_SetSettings(NEXUS_SurfaceCompositorHandle compositor,
                                                const NEXUS_SurfaceCompositorSettings *settings);

enum NEXUS_BlendFactor : int {
    NEXUS_BlendFactor_eZero = 0,
    NEXUS_BlendFactor_eOne = 2,
    NEXUS_BlendFactor_eSourceColor = 3,
    NEXUS_BlendFactor_eSourceAlpha = 5,
    NEXUS_BlendFactor_eInverseSourceAlpha = 6,
    NEXUS_BlendFactor_eDestinationColor = 7,
    NEXUS_BlendFactor_eDestinationAlpha = 9,
    NEXUS_BlendFactor_eInverseDestinationAlpha = 10
};

/// a × b ± c × d ± e. Recorded only: planes are premultiplied and always laid over each other.
struct NEXUS_BlendEquation {
    NEXUS_BlendFactor a = NEXUS_BlendFactor_eZero;
    NEXUS_BlendFactor b = NEXUS_BlendFactor_eZero;
    bool subtractCD = false;
    NEXUS_BlendFactor c = NEXUS_BlendFactor_eZero;
    NEXUS_BlendFactor d = NEXUS_BlendFactor_eZero;
    bool subtractE = false;
    NEXUS_BlendFactor e = NEXUS_BlendFactor_eZero;
};

struct NEXUS_SurfaceCompositorClientSettings {
    /// The frame that position refers to. While it is empty the client fills the display.
    struct {
        unsigned width = 0;
        unsigned height = 0;
    } virtualDisplay;
    /// The client's surface is scaled to this.
    NEXUS_Rect position;
    /// The higher one lies on top; of equals, the lower id.
    unsigned zorder = 0;
    bool visible = true;
    /// Recorded only.
    bool colorMatrixEnabled = false;
    NEXUS_BlendEquation colorBlend;
    NEXUS_BlendEquation alphaBlend;
    /// Recorded only.
    bool colorKeyEnabled = false;
};

/// Makes the plane that NEXUS_SurfaceClient_Acquire(id) draws into.
NEXUS_SurfaceCompositorClientHandle
NEXUS_SurfaceCompositor_CreateClient(NEXUS_SurfaceCompositorHandle compositor, unsigned id);
void NEXUS_SurfaceCompositor_DestroyClient(NEXUS_SurfaceCompositorClientHandle client);
void NEXUS_SurfaceCompositor_GetClientSettings(NEXUS_SurfaceCompositorHandle compositor,
                                               NEXUS_SurfaceCompositorClientHandle client,
                                               NEXUS_SurfaceCompositorClientSettings *settings);
NEXUS_Error NEXUS_SurfaceCompositor_SetClientSettings(NEXUS_SurfaceCompositorHandle compositor,
                                                      NEXUS_SurfaceCompositorClientHandle client,
                                                      const NEXUS_SurfaceCompositorClientSettings *settings);
