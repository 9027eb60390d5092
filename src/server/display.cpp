/*
 * Opens and closes display 0, attaches its picture to the HDMI output and supplies the lock for
 * such changes. DisplayLock::create must have run before openDisplay, which already takes the lock
 * for its first attach. connectVideoOutput makes no platform call when the remembered state
 * already fits, and setPowerSave goes through it too.
 */
#include "display.h"

#include "log.h"
#include "platform.h"
#include "watchdog.h"

#include <nexus/bkni.h>
#include <nexus/hdmioutput.h>
#include <nexus/led.h>

namespace velmo {

namespace {

BKNI_MutexHandle mh_SurfaceCompositor;
// Follows only a change that the platform has accepted, so a failed attach or detach is tried
// again at the next call.
bool g_videoOutputConnected = false;

} // namespace

DisplayLock::DisplayLock()
{
    BKNI_AcquireMutex(mh_SurfaceCompositor);
    // The last holder may have taken 5 of the watchdog's 10 seconds, and this one may need as many.
    rearmWatchdog();
}

DisplayLock::~DisplayLock()
{
    BKNI_ReleaseMutex(mh_SurfaceCompositor);
}

void DisplayLock::create()
{
    BKNI_CreateMutex(&mh_SurfaceCompositor);
}

void DisplayLock::destroy()
{
    wqLog(LOG_DEBUG, " -> DestroyMutex(mh_SurfaceCompositor=0x%x)", logId(mh_SurfaceCompositor));
    BKNI_DestroyMutex(mh_SurfaceCompositor);
}

void openDisplay(NEXUS_VideoFormat format)
{
    NEXUS_DisplaySettings settings;
    NEXUS_Display_GetDefaultSettings(&settings);
    settings.format = format;
    g_display = NEXUS_Display_Open(0, &settings);

    const DisplayLock lock;
    connectVideoOutput(true);
}

void closeDisplay()
{
    wqLog(LOG_DEBUG, " -> Display_Close(g_display[0]=0x%x)", logId(g_display));
    NEXUS_Display_Close(g_display);
}

bool connectVideoOutput(bool connect)
{
    if (connect == g_videoOutputConnected)
        return true;
    const auto change = connect ? NEXUS_Display_AddOutput : NEXUS_Display_RemoveOutput;
    if (const NEXUS_Error error = change(g_display, NEXUS_HdmiOutput_GetVideoConnector(hdmiOutput()))) {
        wqLog(LOG_ERR, "NEXUS_Display_%sOutput failed: %d", connect ? "Add" : "Remove", error);
        return false;
    }
    g_videoOutputConnected = connect;
    return true;
}

// Takes the DisplayLock itself, so the caller must not hold it. The LED level changes first,
// whatever becomes of the picture.
bool setPowerSave(bool enabled)
{
    NEXUS_LedCtrlGreen(enabled ? 25 : 100, 0);
    const DisplayLock lock;
    return connectVideoOutput(!enabled);
}

} // namespace velmo
