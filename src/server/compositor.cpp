/*
 * Runs the surface compositor, which draws two client planes into the framebuffer of the display.
 * Changes follow one pattern: fetch the current settings, alter some fields and write the whole
 * structure back. createCompositor() has to come first, since the helpers use the global handles
 * it fills, and it needs g_display and g_InactiveEvent to exist already. Stopping is asynchronous:
 * the compositor's inactive callback sets g_InactiveEvent, on which stopCompositor() waits.
 */
#include "compositor.h"

#include "display.h"
#include "events.h"
#include "log.h"
#include "videoformats.h"

#include <nexus/platform.h>
#include <nexus/surfacecompositor.h>

#include <cstdlib>
#include <utility>

namespace velmo {

namespace {

constexpr unsigned ClientCount = 2;
constexpr int StopTimeoutMs = 5000;
constexpr uint32_t OpaqueRed = 0xFFFF0000;

// Source times source alpha plus destination times the inverse of it. At a source alpha of 0.25, a
// pixel becomes a quarter source and three quarters destination, so clients should deliver colours
// that aren't premultiplied.
constexpr NEXUS_BlendEquation ColorBlend = {NEXUS_BlendFactor_eSourceColor, NEXUS_BlendFactor_eSourceAlpha,
                                            false, NEXUS_BlendFactor_eDestinationColor,
                                            NEXUS_BlendFactor_eInverseSourceAlpha};
constexpr NEXUS_BlendEquation AlphaBlend = {NEXUS_BlendFactor_eDestinationAlpha, NEXUS_BlendFactor_eOne,
                                            false, NEXUS_BlendFactor_eSourceAlpha,
                                            NEXUS_BlendFactor_eInverseDestinationAlpha};

NEXUS_SurfaceCompositorHandle g_surfaceCompositor;
NEXUS_SurfaceCompositorClientHandle g_blitClient[ClientCount];

// A copy: changes to it take effect only when it is written back.
NEXUS_SurfaceCompositorSettings compositorSettings()
{
    NEXUS_SurfaceCompositorSettings settings;
    NEXUS_SurfaceCompositor_GetSettings(g_surfaceCompositor, &settings);
    return settings;
}

// For callers that can do nothing about a failure. startCompositor() and stopCompositor() make the
// call themselves because they report the result.
void store(const NEXUS_SurfaceCompositorSettings &settings)
{
    if (const NEXUS_Error error = NEXUS_SurfaceCompositor_SetSettings(g_surfaceCompositor, &settings))
        wqLog(LOG_ERR, "NEXUS_SurfaceCompositor_SetSettings failed: %d", error);
}

NEXUS_SurfaceCompositorClientSettings clientSettings(unsigned id)
{
    NEXUS_SurfaceCompositorClientSettings settings;
    NEXUS_SurfaceCompositor_GetClientSettings(g_surfaceCompositor, g_blitClient[id], &settings);
    return settings;
}

NEXUS_Error storeClient(unsigned id, const NEXUS_SurfaceCompositorClientSettings &settings)
{
    return NEXUS_SurfaceCompositor_SetClientSettings(g_surfaceCompositor, g_blitClient[id], &settings);
}

// Changes only the caller's copy, which still has to be stored.
void fitFramebuffer(NEXUS_SurfaceCompositorDisplaySettings &display, NEXUS_VideoFormat format)
{
    const NEXUS_Rect geometry = getResolutionGeometry(format);
    // The graphics settings come fresh from the display, so that storing the structure doesn't put
    // older ones back.
    NEXUS_Display_GetGraphicsSettings(g_display, &display.graphicsSettings);
    display.framebuffer.width = geometry.width;
    display.framebuffer.height = geometry.height;
    // Zero alpha: where no plane draws, the framebuffer is transparent.
    display.framebuffer.backgroundColor = 0;
}

} // namespace

void createCompositor(NEXUS_VideoFormat format)
{
    // Assigned before anything else, since compositorSettings() reads this global.
    g_surfaceCompositor = NEXUS_SurfaceCompositor_Create(0);
    NEXUS_SurfaceCompositorSettings settings = compositorSettings();
    NEXUS_SurfaceCompositorDisplaySettings &display = settings.display[0];
    display.enabled = true;
    display.display = g_display;
    // Two buffers, so that one can be shown while the next picture is drawn into the other.
    display.framebuffer.number = 2;
    display.framebuffer.heap = NEXUS_Platform_GetFramebufferHeap(0);
    fitFramebuffer(display, format);
    // Without this callback, stopCompositor() would wait out its full timeout.
    settings.inactiveCallback = {setEventCallback, g_InactiveEvent, 2256};
    store(settings);

    for (unsigned id = 0; id < ClientCount; ++id)
        g_blitClient[id] = NEXUS_SurfaceCompositor_CreateClient(g_surfaceCompositor, id);
}

void destroyCompositor()
{
    // The clients go before the compositor they belong to. std::exchange empties each global
    // before the destroy call runs, so no stale handle remains.
    for (unsigned id = 0; id < ClientCount; ++id) {
        wqLog(LOG_DEBUG, " -> SurfaceCompositor_DestroyClient(g_blitClient[%d]=0x%x)", id,
              logId(g_blitClient[id]));
        NEXUS_SurfaceCompositor_DestroyClient(std::exchange(g_blitClient[id], nullptr));
    }
    wqLog(LOG_DEBUG, " -> SurfaceCompositor_Destroy(g_surfaceCompositor=0x%x)", logId(g_surfaceCompositor));
    NEXUS_SurfaceCompositor_Destroy(std::exchange(g_surfaceCompositor, nullptr));
}

bool isCompositorRunning()
{
    // The handle is tested first because the settings can't be fetched without a compositor; after
    // destroyCompositor() the answer is simply false.
    return g_surfaceCompositor && compositorSettings().enabled;
}

bool stopCompositor(const char *caller, int logLevel)
{
    // Reset before the stop is requested: a signal left from an earlier stop would end the wait at
    // once, and a reset after the request could wipe out the one awaited.
    BKNI_ResetEvent(g_InactiveEvent);
    NEXUS_SurfaceCompositorSettings settings = compositorSettings();
    settings.enabled = false;
    if (const NEXUS_Error error = NEXUS_SurfaceCompositor_SetSettings(g_surfaceCompositor, &settings)) {
        wqLog(logLevel, "NEXUS_SurfaceCompositor_SetSettings fails: %d", error);
        return false;
    }
    // A timeout is only logged; the return value comes from the settings read afterwards.
    if (BKNI_WaitForEvent(g_InactiveEvent, StopTimeoutMs) != BERR_SUCCESS)
        wqLog(LOG_INFO, "BKNI_WaitForEvent(%s, %d) in %s:%d timedout.", "g_InactiveEvent", StopTimeoutMs,
              caller, __LINE__);
    return !isCompositorRunning();
}

bool startCompositor()
{
    NEXUS_SurfaceCompositorSettings settings = compositorSettings();
    settings.enabled = true;
    const NEXUS_Error error = NEXUS_SurfaceCompositor_SetSettings(g_surfaceCompositor, &settings);
    if (error)
        wqLog(LOG_ERR, "NEXUS_SurfaceCompositor_SetSettings2 failed: %d", error);
    return !error;
}

// The planes keep their old rectangles until layOutPlanes() is called.
void resizeFramebuffer(NEXUS_VideoFormat format)
{
    NEXUS_SurfaceCompositorSettings settings = compositorSettings();
    fitFramebuffer(settings.display[0], format);
    store(settings);
}

void setCompositorOrientation(NEXUS_VideoOrientation orientation)
{
    NEXUS_SurfaceCompositorSettings settings = compositorSettings();
    // The first member is false for 2D and true for every other orientation.
    settings.display[0].display3DSettings = {orientation != NEXUS_VideoOrientation_e2D, orientation};
    store(settings);
}

void tellClient()
{
    // If no such process runs, pidof prints nothing and kill fails; both its message and its
    // status are dropped. The call blocks until the shell has ended.
    [[maybe_unused]] const int status = std::system("kill -HUP $(pidof client) >/dev/null 2>&1");
}

void layOutPlanes(NEXUS_VideoFormat format)
{
    const NEXUS_Rect geometry = getResolutionGeometry(format);
    for (unsigned id = 0; id < ClientCount; ++id) {
        NEXUS_SurfaceCompositorClientSettings settings = clientSettings(id);
        // The client's coordinate space has the same size as its rectangle on the display, so its
        // surfaces are not scaled.
        settings.virtualDisplay = {geometry.width, geometry.height};
        settings.position = geometry;
        // The higher number lies on top, so client 0 covers client 1.
        settings.zorder = id == 0 ? 1 : 0;
        settings.visible = true;
        settings.colorMatrixEnabled = false;
        settings.colorKeyEnabled = false;
        settings.colorBlend = ColorBlend;
        settings.alphaBlend = AlphaBlend;
        if (const NEXUS_Error error = storeClient(id, settings)) {
            wqLog(LOG_ERR, "NEXUS_SurfaceCompositor_SetClientSettings failed on client %d(%dx%d): %d", id,
                  geometry.width, geometry.height, error);
        }
        tellClient();
    }
}

void muteGraphics(bool mute)
{
    // The calls below would otherwise hand a null compositor to Nexus.
    if (!g_surfaceCompositor) {
        wqLog(LOG_ERR, "NO SC? %x", 0);
        return;
    }
    // Stopped first, so that the changes to both planes and the background appear together. If the
    // stop fails, the changes are made all the same.
    if (isCompositorRunning() && !stopCompositor("hdmiMute", LOG_ERR))
        wqLog(LOG_ERR, "Failed to stop surface compositor.");

    for (unsigned id = 0; id < ClientCount; ++id) {
        NEXUS_SurfaceCompositorClientSettings settings = clientSettings(id);
        settings.visible = !mute;
        wqLog(LOG_DEBUG, "Setting Surface Compositor client %d to %s", id, mute ? "invisible" : "visible");
        if (const NEXUS_Error error = storeClient(id, settings))
            wqLog(LOG_ERR, "Failed NEXUS_SurfaceCompositor_SetClientSettings client: %d %d", id, error);
    }

    NEXUS_SurfaceCompositorSettings settings = compositorSettings();
    // With both planes invisible, the background is all that is left to see. It is written
    // together with the enabling, so the first picture already has the right colour. This also
    // starts a compositor that wasn't running before.
    settings.display[0].framebuffer.backgroundColor = mute ? OpaqueRed : 0;
    settings.enabled = true;
    if (const NEXUS_Error error = NEXUS_SurfaceCompositor_SetSettings(g_surfaceCompositor, &settings))
        wqLog(LOG_ERR, "NEXUS_SurfaceCompositor_SetSettings fails: %d", error);
}

} // namespace velmo
