/*
 * Brings up a board for a test in the order in which its parts need each other: platform, display
 * with its HDMI output and video window, compositor with two planes, then input. Remote codes run
 * from the infrared input through forwardCodes() into the router. The server starts last, when the
 * handles are set, and the destructor takes the platform down with a single call.
 */
#include "host.h"

#include <nexus/platform.h>

#include <stdexcept>

namespace velmo::test {

namespace {

void forwardCodes(void *context, int)
{
    const Host &host = *static_cast<Host *>(context);
    NEXUS_IrInputEvent event;
    size_t count = 0;
    bool overflow = false;
    // Reads on until there is no event left or a read fails, so that events which piled up before
    // the callback ran are not left behind.
    while (NEXUS_IrInput_GetEvents(host.infrared, &event, 1, &count, &overflow) == NEXUS_SUCCESS && count) {
        const NEXUS_InputRouterCode code = {1, NEXUS_InputRouterDevice_eIrInput, 0, event.code, event.repeat};
        NEXUS_InputRouter_SendCode(host.router, &code);
    }
}

} // namespace

Host::Host(NEXUS_VideoFormat format)
{
    if (NEXUS_Platform_Init(nullptr) != NEXUS_SUCCESS)
        throw std::runtime_error("no board");
    NEXUS_PlatformConfiguration configuration;
    NEXUS_Platform_GetConfiguration(&configuration);
    hdmi = configuration.outputs.hdmi[0];

    const NEXUS_DisplaySettings displaySettings = {format};
    display = NEXUS_Display_Open(0, &displaySettings);
    NEXUS_Display_AddOutput(display, NEXUS_HdmiOutput_GetVideoConnector(hdmi));
    window = NEXUS_VideoWindow_Open(display, 0);

    compositor = NEXUS_SurfaceCompositor_Create(0);
    changeCompositor([this](auto &settings) { settings.display[0].display = display; });
    for (const unsigned id : {0, 1})
        planes[id] = NEXUS_SurfaceCompositor_CreateClient(compositor, id);

    router = NEXUS_InputRouter_Create(0);
    routerClient = NEXUS_InputRouter_CreateClient(router, 0);
    const NEXUS_IrInputSettings irSettings = {NEXUS_IrInputMode_eRc6, {forwardCodes, this}};
    // Opened after the router exists, because its callback sends there.
    infrared = NEXUS_IrInput_Open(0, &irSettings);

    NEXUS_PlatformStartServerSettings serverSettings;
    serverSettings.allowUnauthenticatedClients = true;
    NEXUS_Platform_StartServer(&serverSettings);
}

Host::~Host()
{
    NEXUS_Platform_Uninit();
}

NEXUS_Error Host::setFormat(NEXUS_VideoFormat format) const
{
    const NEXUS_DisplaySettings settings = {format};
    return NEXUS_Display_SetSettings(display, &settings);
}

void Host::setOrientation(NEXUS_VideoOrientation orientation) const
{
    // changeCompositor() reads the settings before it writes them, so the display set by the
    // constructor stays in place.
    changeCompositor([&](auto &settings) { settings.display[0].display3DSettings = {true, orientation}; });
}

} // namespace velmo::test
