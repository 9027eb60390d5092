#include "platform.h"

#include "log.h"
#include "watchdog.h"
#include "workerthread.h"

#include <nexus/frontend.h>
#include <nexus/memory.h>

#include <algorithm>

namespace velmo {

namespace {

WorkerThread frontendOpener;

void logFrontendCapabilities()
{
    NEXUS_PlatformConfiguration configuration;
    NEXUS_Platform_GetConfiguration(&configuration);
    for (unsigned i = 0; i < NEXUS_MAX_FRONTENDS; ++i) {
        if (!configuration.frontend[i]) {
            wqLog(LOG_WARNING, "Frontend %d NOT found...", i);
            continue;
        }
        NEXUS_FrontendCapabilities can;
        NEXUS_Frontend_GetCapabilities(configuration.frontend[i], &can);
        wqLog(LOG_INFO, "Frontend %d found: VSB %s, QAM %s, OFDM %s, Analog %s, Satellite %s.", i,
              yesNo(can.vsb), yesNo(can.qam), yesNo(can.ofdm), yesNo(can.analog), yesNo(can.satellite));
    }
}

void *frontendThread(void *)
{
    if (const NEXUS_Error error = NEXUS_Platform_InitFrontend())
        wqLog(LOG_WARNING, "Failed to init frontend: %d", error);
    else
        logFrontendCapabilities();
    return nullptr;
}

bool initPlatform(bool openFrontends)
{
    NEXUS_PlatformSettings settings;
    NEXUS_Platform_GetDefaultSettings(&settings);
    if (openFrontends)
        wqLog(LOG_DEBUG, "Frontend init in main thread");
    else
        settings.openFrontend = false;
    settings.videoBufferCount = 7;
    settings.transportInputCount = 4;
    settings.maxParserRate = 40000000;
    settings.maxPlaybackRate = 40000000;

    const NEXUS_Error error = NEXUS_Platform_Init(&settings);
    if (error)
        wqLog(LOG_CRIT, "NEXUS_Platform_Init failed: %d. Is another server running?", error);
    return !error;
}

void logHeaps(const char *title, const NEXUS_HeapHandle (&heaps)[NEXUS_MAX_HEAPS])
{
    wqLog(LOG_DEBUG, "%s", title);
    for (unsigned i = 0; i < NEXUS_MAX_HEAPS; ++i) {
        NEXUS_MemoryStatus status;
        if (!heaps[i] || NEXUS_Heap_GetStatus(heaps[i], &status))
            continue;
        wqLog(LOG_DEBUG, "Heap[%d]: handle=%p, memcIndex=%d, range=<%p-%p>, size=%d, offset=0x%08x, type=%d",
              i, heaps[i], status.memcIndex, status.addr, static_cast<char *>(status.addr) + status.size - 1,
              status.size, status.offset, status.memoryType);
    }
}

bool startPlatformServer(NEXUS_ClientMode mode)
{
    NEXUS_PlatformStartServerSettings settings;
    NEXUS_Platform_GetDefaultStartServerSettings(&settings);
    settings.allowUnauthenticatedClients = true;
    NEXUS_ClientConfiguration &clients = settings.unauthenticatedConfiguration;
    clients.mode = mode;
    std::copy_n(platformConfig.heap, NEXUS_MAX_HEAPS, clients.heap);
    logHeaps("Platform config:", platformConfig.heap);
    logHeaps("Client config:", clients.heap);

    const NEXUS_Error error = NEXUS_Platform_StartServer(&settings);
    if (error)
        wqLog(LOG_CRIT, "Failed to start server.");
    return !error;
}

} // namespace

bool startPlatform(const Options &options)
{
    if (!initPlatform(options.slow && !options.noFrontends))
        return false;
    startWatchdog();
    if (options.slow)
        logFrontendCapabilities();

    NEXUS_Platform_GetConfiguration(&platformConfig);
    if (!startPlatformServer(options.unprotected ? NEXUS_ClientMode_eUnprotected
                                                 : NEXUS_ClientMode_eProtected))
        return false;

    if (options.slow)
        return true;
    if (options.noFrontends)
        wqLog(LOG_WARNING, "Frontends disabled by command line.");
    else if (const int error = frontendOpener.start("frontends", frontendThread))
        wqLog(LOG_ERR, "Failed to thread frontend init, %d", error);
    return true;
}

void joinFrontendThread()
{
    if (!frontendOpener.isStarted())
        return;
    wqLog(LOG_DEBUG, " -> pthread_join for frontend thread");
    frontendOpener.join();
}

} // namespace velmo
