#include "remote.h"

#include "events.h"
#include "led.h"
#include "log.h"

#include <nexus/inputrouter.h>
#include <nexus/irinput.h>

#include <cstdio>

namespace velmo {

namespace {

constexpr unsigned ClientCount = 2;
constexpr unsigned RemoteGroup = 1;
/// The remote flips this bit at each new press; that is how a reader tells a press from a held key.
constexpr uint32_t ToggleBit = 0x8000;

NEXUS_IrInputHandle irInput;
NEXUS_InputRouterHandle g_inputRouter;
NEXUS_InputRouterClientHandle irClient[ClientCount];
uint32_t lastIrCode = 0;
/// How that code went out, and so how its repeats do.
uint32_t lastIrCodeAsSent = 0;
/// Infrared or injected.
uint32_t lastSentCode = 0;

/// The remote knows nothing of injected keys, so its own flipping is not enough.
uint32_t asNewPress(uint32_t code)
{
    return code == lastSentCode ? code ^ ToggleBit : code;
}

void sendCode(uint32_t code, bool repeat)
{
    NEXUS_InputRouterCode routed;
    NEXUS_InputRouter_GetDefaultCode(&routed);
    routed.group = RemoteGroup;
    routed.deviceType = NEXUS_InputRouterDevice_eIrInput;
    routed.index = 0;
    routed.code = code;
    routed.repeat = repeat;
    NEXUS_InputRouter_SendCode(g_inputRouter, &routed);
    lastSentCode = code;
}

} // namespace

bool openRemote()
{
    NEXUS_IrInputSettings irSettings;
    NEXUS_IrInput_GetDefaultSettings(&irSettings);
    irSettings.mode = NEXUS_IrInputMode_eRc6;
    irSettings.dataReady = {setEventCallback, irEventHandle, 0};
    irInput = NEXUS_IrInput_Open(0, &irSettings);
    if (!irInput) {
        wqLog(LOG_ERR, "Cannot open IR input.");
        return false;
    }

    g_inputRouter = NEXUS_InputRouter_Create(0);
    for (unsigned id = 0; id < ClientCount; ++id) {
        irClient[id] = NEXUS_InputRouter_CreateClient(g_inputRouter, id);
        NEXUS_InputRouterClientSettings settings;
        NEXUS_InputRouter_GetClientSettings(irClient[id], &settings);
        settings.acceptedGroups = 1 << RemoteGroup;
        NEXUS_InputRouter_SetClientSettings(irClient[id], &settings);
    }
    return true;
}

void closeRemote()
{
    for (unsigned id = 0; id < ClientCount; ++id) {
        wqLog(LOG_DEBUG, " -> InputRouter_DestroyClient(irClient[%d]=0x%x)", id, logId(irClient[id]));
        NEXUS_InputRouter_DestroyClient(irClient[id]);
    }
    wqLog(LOG_DEBUG, " -> InputRouter_Destroy(router=0x%x)", logId(g_inputRouter));
    NEXUS_InputRouter_Destroy(g_inputRouter);
    wqLog(LOG_DEBUG, " -> IrInput_Close(irInput=0x%x)", logId(irInput));
    NEXUS_IrInput_Close(irInput);
}

bool forwardIrEvent()
{
    NEXUS_IrInputEvent event;
    size_t count = 0;
    bool overflow = false;
    if (NEXUS_IrInput_GetEvents(irInput, &event, 1, &count, &overflow) || count == 0)
        return false;

    const bool repeat = event.repeat || event.code == lastIrCode;
    std::printf("GOT CODE: %x %d\n", event.code, repeat);
    if (event.code != lastIrCode)
        lastIrCodeAsSent = asNewPress(event.code);
    sendCode(lastIrCodeAsSent, repeat);
    lastIrCode = event.code;
    blinkLed();
    return true;
}

void injectKey(uint32_t code)
{
    sendCode(asNewPress(code), false);
}

} // namespace velmo
