#include "hotplug.h"

#include "audio.h"
#include "compositor.h"
#include "display.h"
#include "displaymode.h"
#include "events.h"
#include "log.h"
#include "platform.h"
#include "sinkreport.h"

#include <mutex>

namespace velmo {

namespace {

/// Guards the three below: the start-up handles a hot-plug on the main thread too.
std::mutex hotplugMutex;
bool lastHdmiConnectedStatus = false;
bool lastHdmiRxPoweredStatus = false;
/// Until a television comes that can be read and takes HDMI.
bool muted = false;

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

    if (sink.connected == lastHdmiConnectedStatus && sink.rxPowered == lastHdmiRxPoweredStatus) {
        wqLog(LOG_TRACE, "Nothing changed in HDMI state. Taking a detour.");
    } else if (sink.connected) {
        logSink(hdmi, sink);
        configureHdmiAudio();
    }
    lastHdmiConnectedStatus = sink.connected;
    lastHdmiRxPoweredStatus = sink.rxPowered;

    setResolution(std::nullopt, std::nullopt);
    BKNI_SetEvent(g_HdmiGraceEvent);
}

} // namespace velmo
