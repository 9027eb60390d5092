#include <nexus/platform.h>

#include "calls/fixtures.h"
#include "calls/hostobject.h"
#include "link/connection.h"
#include "link/protocol.h"

using namespace velmo::nexus;

namespace {

constexpr unsigned framebufferHeap = 2;

std::mutex g_mutex;
/// Its slots are filled when they are first asked for.
NEXUS_PlatformConfiguration g_configuration;
/// The host sees no frontend before it has initialised them.
bool g_frontendsPending = false;

NEXUS_PlatformConfiguration configuration()
{
    const std::lock_guard lock(g_mutex);
    if (!g_configuration.heap[0])
        for (unsigned slot = 0; slot < NEXUS_MAX_HEAPS; ++slot)
            g_configuration.heap[slot] = makeHeap(slot);
    if (!g_configuration.frontend[0])
        for (unsigned index = 0; index < NEXUS_MAX_FRONTENDS; ++index)
            g_configuration.frontend[index] = makeFrontend(index);
    NEXUS_PlatformConfiguration visible = g_configuration;
    if (g_frontendsPending)
        std::fill_n(visible.frontend, NEXUS_MAX_FRONTENDS, nullptr);
    return visible;
}

} // namespace

void NEXUS_Platform_GetDefaultSettings(NEXUS_PlatformSettings *settings)
{
    *settings = {};
}

NEXUS_Error NEXUS_Platform_Init(const NEXUS_PlatformSettings *settings)
{
    if (!Board::powerOn())
        return NEXUS_NOT_AVAILABLE;
    const std::lock_guard lock(g_mutex);
    g_frontendsPending = settings && !settings->openFrontend;
    g_configuration.outputs.hdmi[0] = makeHdmiOutput();
    g_configuration.outputs.audioDacs[0] = handles::add<NEXUS_AudioDacHandle>(std::make_shared<Object>());
    return NEXUS_SUCCESS;
}

NEXUS_Error NEXUS_Platform_InitFrontend()
{
    if (!Board::instance())
        return NEXUS_NOT_INITIALIZED;
    const std::lock_guard lock(g_mutex);
    g_frontendsPending = false;
    return NEXUS_SUCCESS;
}

void NEXUS_Platform_Uninit()
{
    NEXUS_Platform_StopServer();
    handles::closeAll();
    Board::powerOff();
    const std::lock_guard lock(g_mutex);
    g_configuration = {};
    g_frontendsPending = false;
}

void NEXUS_Platform_GetConfiguration(NEXUS_PlatformConfiguration *result)
{
    *result = configuration();
}

NEXUS_HeapHandle NEXUS_Platform_GetFramebufferHeap(unsigned displayIndex)
{
    return displayIndex == 0 ? configuration().heap[framebufferHeap] : nullptr;
}

void NEXUS_Platform_GetDefaultStartServerSettings(NEXUS_PlatformStartServerSettings *settings)
{
    *settings = {};
}

NEXUS_Error NEXUS_Platform_StartServer(const NEXUS_PlatformStartServerSettings *settings)
{
    const auto board = Board::instance();
    if (!board)
        return NEXUS_NOT_INITIALIZED;
    if (!settings || !settings->allowUnauthenticatedClients)
        return NEXUS_NOT_SUPPORTED;
    return board->switchboard.start() ? NEXUS_SUCCESS : NEXUS_OS_ERROR;
}

void NEXUS_Platform_StopServer()
{
    if (const auto board = Board::instance())
        board->switchboard.stop();
}

NEXUS_Error NEXUS_Platform_AuthenticatedJoin(const NEXUS_ClientAuthenticationSettings *)
{
    // Each handle has a connection of its own, so there is nothing to keep.
    return Connection::open(console::service, 0) ? NEXUS_SUCCESS : NEXUS_NOT_AVAILABLE;
}

void NEXUS_Platform_GetClientConfiguration(NEXUS_ClientConfiguration *result)
{
    *result = {};
    const NEXUS_PlatformConfiguration platform = configuration();
    std::copy_n(platform.heap, NEXUS_MAX_HEAPS, result->heap);
}
