/*
 * Picks a mode that the connected television can show and puts it on the display. setResolution
 * takes the DisplayLock, lets formatForSink replace an unsupported format, and calls applyMode
 * only when the result differs from what was last sent. applyMode stops a running compositor,
 * switches the display while HDMI is muted, resizes the framebuffer and starts the compositor
 * again. setInitialResolution only fills in the starting values and takes no lock, so it must run
 * before hot-plugs are watched.
 */
#include "displaymode.h"

#include "compositor.h"
#include "display.h"
#include "log.h"
#include "platform.h"
#include "videoformats.h"

#include <nexus/bkni.h>

#include <algorithm>
#include <iterator>

namespace velmo {

namespace {

/// What was last sent to the display. No format at first, so that the first mode is always applied.
NEXUS_VideoFormat lastResolution = NEXUS_VideoFormat_eUnknown;
NEXUS_VideoOrientation lastOrientation = NEXUS_VideoOrientation_e2D;
/// What was last asked for. A television that can't show it leaves it to the next one.
NEXUS_VideoFormat chosenResolution = NEXUS_VideoFormat_e720p;

/// Nothing when the television shows none of the box's formats.
std::optional<NEXUS_VideoFormat> formatForSink(NEXUS_VideoFormat wanted)
{
    NEXUS_HdmiOutputStatus sink;
    // An unreadable status or a missing television lets the wanted format through unchecked, so a
    // mode can be set before one is plugged in.
    if (NEXUS_HdmiOutput_GetStatus(hdmiOutput(), &sink) || !sink.connected ||
        sink.videoFormatSupported[wanted])
        return wanted;

    wqLog(LOG_WARNING, "HDMI reports %s is not supported.", getResolutionStr(wanted));
    // The first entry that the television supports wins, so the order of the table is the order of
    // preference.
    for (const VideoFormat &candidate : VideoFormats) {
        if (sink.videoFormatSupported[candidate.format]) {
            wqLog(LOG_WARNING, "Automatically selected resolution %s.", candidate.name);
            return candidate.format;
        }
    }
    wqLog(LOG_ERR, "No supported resolution found!!!");
    return std::nullopt;
}

NEXUS_Error setDisplayFormat(NEXUS_VideoFormat format)
{
    NEXUS_DisplaySettings settings;
    NEXUS_Display_GetSettings(g_display, &settings);
    settings.format = format;
    return NEXUS_Display_SetSettings(g_display, &settings);
}

/// After a failure the display has its old format, or else 720p.
bool switchDisplay(NEXUS_VideoFormat format, NEXUS_VideoOrientation newOrientation)
{
    NEXUS_Error error = setDisplayFormat(format);
    if (!error) {
        resolution = lastResolution = format;
        orientation = lastOrientation = newOrientation;
        return true;
    }
    wqLog(LOG_ERR, "NEXUS_Display_SetSettings fails: %d, reverting to %s", error,
          getResolutionStr(resolution));
    // resolution has not been touched yet, so it still names the format to go back to.
    if ((error = setDisplayFormat(resolution))) {
        wqLog(LOG_ERR, "NEXUS_Display_SetSettings2 fails: %d, falling back to 720p", error);
        if (setDisplayFormat(NEXUS_VideoFormat_e720p) == NEXUS_SUCCESS)
            resolution = lastResolution = NEXUS_VideoFormat_e720p;
    }
    return false;
}

// Sleeps 50 ms after each change. applyMode mutes and unmutes, so a mode change takes at least 100
// ms.
void setAvMute(bool mute)
{
    constexpr unsigned SettleMs = 50;
    NEXUS_HdmiOutput_SetAVMute(hdmiOutput(), mute);
    BKNI_Sleep(SettleMs);
}

/// Tells the television how the two eyes' pictures are packed.
void announceOrientation()
{
    NEXUS_HdmiVendorSpecificInfoFrame frame;
    NEXUS_HdmiOutput_GetVendorSpecificInfoFrame(hdmiOutput(), &frame);
    if (orientation == NEXUS_VideoOrientation_e3D_LeftRight)
        frame = {NEXUS_HdmiVideoFormat_e3D, NEXUS_Hdmi3DStructure_eSideBySideHalf};
    else if (orientation == NEXUS_VideoOrientation_e3D_OverUnder)
        frame = {NEXUS_HdmiVideoFormat_e3D, NEXUS_Hdmi3DStructure_eTopAndBottom};
    else
        frame.hdmiVideoFormat = NEXUS_HdmiVideoFormat_eNone;
    if (const NEXUS_Error error = NEXUS_HdmiOutput_SetVendorSpecificInfoFrame(hdmiOutput(), &frame))
        wqLog(LOG_ERR, "NEXUS_HdmiOutput_SetVendorSpecificInfoFrame failed: %d", error);
}

// Needs the DisplayLock. If the compositor can't be stopped, nothing is touched. After a failed
// switch the remaining steps still run, so that the compositor is started again, but the result
// stays false.
bool applyMode(NEXUS_VideoFormat format, NEXUS_VideoOrientation newOrientation)
{
    wqLog(LOG_INFO, "Setting %s resolution, %s orientation.", getResolutionStr(format),
          getOrientationStr(newOrientation));
    const bool wasRunning = isCompositorRunning();
    if (wasRunning && !stopCompositor("setResolution", LOG_INFO)) {
        wqLog(LOG_WARNING, "Failure stopping surface compositor!");
        return false;
    }

    setAvMute(true);
    bool success = switchDisplay(format, newOrientation);
    // Takes resolution, not format: after a failed switch from 720p to 1080p the two differ, and
    // the framebuffer must fit what the display went back to.
    resizeFramebuffer(resolution);
    setAvMute(false);

    if (wasRunning) {
        setCompositorOrientation(orientation);
        announceOrientation();
        layOutPlanes(resolution);
        success &= startCompositor();
    }
    wqLog(LOG_DEBUG, "Set resolution complete.");
    return success;
}

} // namespace

void setInitialResolution(int resolutionCode, int mode3d)
{
    if (resolutionCode != -1) {
        wqLog(LOG_INFO, "Resolution set via command line.");
        g_settingsResolution = resolutionCode;
    }
    if (mode3d != -1) {
        wqLog(LOG_INFO, "3D Mode set via command line.");
        // 1 means over-under; any other value but -1 means left-right.
        orientation =
            mode3d == 1 ? NEXUS_VideoOrientation_e3D_OverUnder : NEXUS_VideoOrientation_e3D_LeftRight;
    }

    const auto *chosen =
        std::find_if(std::begin(VideoFormats), std::end(VideoFormats),
                     [](const VideoFormat &entry) { return entry.code == g_settingsResolution; });
    // A code that is not in the table leaves resolution at the 720p it was declared with.
    if (chosen != std::end(VideoFormats))
        resolution = chosen->format;
    else
        wqLog(LOG_WARNING, "Illegal resolution value: %d, using 720p resolution", g_settingsResolution);
    chosenResolution = resolution;
    wqLog(LOG_INFO, "Using initial resolution: %s", getResolutionStr(resolution));
}

bool setResolution(std::optional<NEXUS_VideoFormat> newFormat,
                   std::optional<NEXUS_VideoOrientation> newOrientation)
{
    wqLog(LOG_TRACE, "Setting resolution & orientation.");
    const DisplayLock lock;
    const NEXUS_VideoFormat asked = newFormat.value_or(chosenResolution);
    const std::optional<NEXUS_VideoFormat> format = formatForSink(asked);
    if (!format)
        return false;

    const NEXUS_VideoOrientation wanted = newOrientation.value_or(orientation);
    if (*format == lastResolution && wanted == lastOrientation)
        wqLog(LOG_TRACE, "No resolution/orientation change. Nothing to do here, move along.");
    else if (!applyMode(*format, wanted))
        return false;
    // Keeps what was asked for, not what was applied. If 1080p is asked of a television that takes
    // only 720p, the display gets 720p, but the next hot-plug passes no format and so tries 1080p
    // again. A failed change has returned before this and keeps the earlier choice.
    chosenResolution = asked;
    return true;
}

} // namespace velmo
