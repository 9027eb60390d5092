/*
 * Adapts audio, picture and 3D to the television whenever the HDMI output reports a hot-plug.
 * hdmiHotplugCallback reads the new state, lifts a mute, sets up audio if the connection changed,
 * settles the mode and then tells the client. It runs on a platform thread once watchHotplug has
 * registered it, and once on the main thread at start-up. It takes hotplugMutex first and the
 * DisplayLock inside it, so no caller may hold the DisplayLock.
 */
#include "hotplug.h"

#include "audio.h"
#include "compositor.h"
#include "display.h"
#include "displaymode.h"
#include "events.h"
#include "log.h"
#include "platform.h"
#include "sinkreport.h"
#include "videoformats.h"

#include <mutex>
#include <utility>

namespace velmo {

namespace {

/// Guards the three below: the start-up handles a hot-plug on the main thread too.
std::mutex hotplugMutex;
NEXUS_HdmiOutputStatus lastSink;
/// Until a television comes that can be read and takes HDMI.
bool muted = false;
bool unplugged = false;

bool shows3d(const NEXUS_HdmiOutputStatus &sink)
{
    return supports3d(sink, resolution,
                      orientation == NEXUS_VideoOrientation_e3D_LeftRight
                          ? NEXUS_Hdmi3DStructure_eSideBySideHalf
                          : NEXUS_Hdmi3DStructure_eTopAndBottom);
}

void hdmiMute(NEXUS_HdmiOutputHandle hdmi, bool mute)
{
    muted = mute;
    muteHdmiAudio(mute);

    const DisplayLock lock;
    NEXUS_HdmiOutputStatus sink;
    if (const NEXUS_Error error = NEXUS_HdmiOutput_GetStatus(hdmi, &sink)) {
        wqLog(LOG_ERR, "NEXUS_HdmiOutput_GetStatus failed: %d", error);
    } else {
        if (!sink.hdmiDevice) {
            for (const int level : {LOG_INFO, LOG_WARNING, LOG_ERR})
                wqLog(level, "DVI output detected, DVI is NOT supported.");
        }
        connectVideoOutput(sink.hdmiDevice);
        // A DVI device counts as muted even when unmuting was asked for, so the next hot-plug with
        // something connected checks again and can attach the picture.
        muted |= !sink.hdmiDevice;
    }
    muteGraphics(mute);
    wqLog(LOG_INFO, "HDMI Output %s", mute ? "Disabled" : "Enabled");
}

} // namespace

void watchHotplug()
{
    NEXUS_HdmiOutputSettings settings;
    NEXUS_HdmiOutput_GetSettings(hdmiOutput(), &settings);
    settings.hotplugCallback = {hdmiHotplugCallback, hdmiOutput(), 0};
    NEXUS_HdmiOutput_SetSettings(hdmiOutput(), &settings);
}

void hdmiHotplugCallback(void *context, int)
{
    const std::lock_guard lock(hotplugMutex);
    const auto hdmi = static_cast<NEXUS_HdmiOutputHandle>(context);
    NEXUS_HdmiOutputStatus sink;
    if (NEXUS_HdmiOutput_GetStatus(hdmi, &sink)) {
        wqLog(LOG_ERR, "Failure getting HDMI status!");
        hdmiMute(hdmi, true);
        return;
    }
    wqLog(LOG_INFO, "HDMI hotplug event: connected %s, rxPowered %s", yesNo(sink.connected),
          yesNo(sink.rxPowered));
    if (muted && sink.connected)
        hdmiMute(hdmi, false);

    const NEXUS_HdmiOutputStatus last = std::exchange(lastSink, sink);
    if (sink.connected == last.connected && sink.rxPowered == last.rxPowered) {
        wqLog(LOG_TRACE, "Nothing changed in HDMI state. Taking a detour.");
    } else if (sink.connected) {
        logSink(hdmi, sink);
        configureHdmiAudio();
    }

    // Runs even when nothing seems to have changed, since only two fields were compared. If the
    // mode is already in force, it does nothing.
    setResolution(std::nullopt, std::nullopt);
    // The 3D was meant for the last television. A receiver switches to another without unplugging the box.
    const bool another = std::exchange(unplugged, !sink.connected) || shows3d(last);
    // When a receiver moves from a television that shows the 3D format to one that doesn't,
    // shows3d is true for last and false for sink, so the display returns to 2D.
    if (another && sink.connected && !shows3d(sink))
        setResolution(std::nullopt, NEXUS_VideoOrientation_e2D);
    tellClient();
    // becomeReady waits up to 1500 ms for this event; an unreadable status returns earlier and
    // lets that wait run out.
    BKNI_SetEvent(g_HdmiGraceEvent);
}

} // namespace velmo
