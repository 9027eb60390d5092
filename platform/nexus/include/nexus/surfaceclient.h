#pragma once

/// A plane of the surface compositor, from any process: 0 is the interface, 1 the browser.
///
/// The compositor takes its own copy of what it is given before the call returns, so a surface can serve
/// as the only backing store: painting into it never shows until the next SetSurface or UpdateSurface.

#include <nexus/surface.h>

using NEXUS_SurfaceClientHandle = struct NEXUS_SurfaceClient *;

/// Null without a platform server, and while somebody else holds the plane. The handle outlives its
/// server: it joins the next one, where it shows its surface again, and displayChanged runs.
NEXUS_SurfaceClientHandle NEXUS_SurfaceClient_Acquire(unsigned id);
/// Empties the plane, as the end of the process does.
void NEXUS_SurfaceClient_Release(NEXUS_SurfaceClientHandle client);

struct NEXUS_SurfaceClientSettings {
    /// What was handed over last has reached the display.
    NEXUS_CallbackDesc displayed;
    /// The display's size or orientation is new: read the status.
    NEXUS_CallbackDesc displayChanged;
    /// The frame clock: runs at the start of each of the 60 frames of a second. Install it only while
    /// something moves, since it keeps the board awake.
    NEXUS_CallbackDesc frameStarted;
    /// In 3D both halves of the display show the same. When this is set they show the left (or top) half of
    /// the surface, into which the client has drawn everything; otherwise the whole surface, squeezed.
    bool drawsOneEye = false;
};

void NEXUS_SurfaceClient_GetSettings(NEXUS_SurfaceClientHandle client, NEXUS_SurfaceClientSettings *settings);
NEXUS_Error NEXUS_SurfaceClient_SetSettings(NEXUS_SurfaceClientHandle client,
                                            const NEXUS_SurfaceClientSettings *settings);

struct NEXUS_SurfaceClientStatus {
    /// The display's size; a surface of another size is scaled.
    unsigned width = 0;
    unsigned height = 0;
    NEXUS_VideoOrientation orientation = NEXUS_VideoOrientation_e2D;
    /// The frame of the board's latest news; frames are counted 60 to the second, shown or not.
    uint64_t frame = 0;
};

NEXUS_Error NEXUS_SurfaceClient_GetStatus(NEXUS_SurfaceClientHandle client,
                                          NEXUS_SurfaceClientStatus *status);

/// Shows all of a surface, by the start of the next frame.
NEXUS_Error NEXUS_SurfaceClient_SetSurface(NEXUS_SurfaceClientHandle client, NEXUS_SurfaceHandle surface);
/// Shows the changed rectangles of the surface that was set, all in the same frame.
NEXUS_Error NEXUS_SurfaceClient_UpdateSurface(NEXUS_SurfaceClientHandle client, const NEXUS_Rect *rects,
                                              size_t count);
/// Empties the plane until the next SetSurface.
void NEXUS_SurfaceClient_Clear(NEXUS_SurfaceClientHandle client);
