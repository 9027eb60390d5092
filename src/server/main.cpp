// The display server: owns display, HDMI, remote control and watchdog, and answers the other programs'
// requests.

#include "audio.h"
#include "compositor.h"
#include "controlsocket.h"
#include "daemon.h"
#include "display.h"
#include "displaymode.h"
#include "events.h"
#include "hotplug.h"
#include "led.h"
#include "log.h"
#include "platform.h"
#include "remote.h"
#include "settingsfile.h"
#include "videoformats.h"
#include "videowindow.h"
#include "watchdog.h"

#include <crash/stacktrace.h>

#include <cstdlib>

using namespace velmo;

namespace {

constexpr int HdmiGraceMs = 1500;
constexpr int IdlePassMs = 200;

bool start(const Options &options)
{
    wqLog(LOG_INFO, "Velmo Server starting.");
    if (!startPlatform(options))
        return false;
    createEvents();
    DisplayLock::create();

    setInitialResolution(options.resolution, options.mode3d);
    wqLog(LOG_INFO, "Resolution initialized to %s.", getResolutionStr(resolution));
    openDisplay(resolution);
    openVideoWindow();
    openAudio();
    startLedThread();
    if (!openRemote() || !openControlSocket(irEventHandle))
        return false;

    // These come last: a client that is already running joins as soon as its plane exists, and sends requests
    // as soon as the first mode is set.
    createCompositor(resolution);
    watchHotplug();
    return true;
}

void becomeReady()
{
    rearmWatchdog();
    const bool hdmiReady = BKNI_WaitForEvent(g_HdmiGraceEvent, HdmiGraceMs) == BERR_SUCCESS;
    hdmiHotplugCallback(hdmiOutput(), 0);

    if (g_Daemonize) {
        wqLog(LOG_INFO, "Server ready, releasing parent process (%s).",
              hdmiReady ? "HDMI ready" : "HDMI not ready");
        releaseLauncher();
    } else {
        wqLog(LOG_INFO, "Server ready, client may be started.");
    }
}

void serve()
{
    for (;;) {
        // Reset before looking, so that whatever comes in between still ends the wait.
        BKNI_ResetEvent(irEventHandle);
        if (!forwardIrEvent() && !isRequestWaiting())
            BKNI_WaitForEvent(irEventHandle, IdlePassMs);
        if (isExitRequested())
            return;
        rearmWatchdog();
        serveRequest();
    }
}

void shutDown()
{
    wqLog(LOG_DEBUG, "Server going down");
    // A hot-plug uses the compositor, the lock and the events, so it must be over before they go.
    NEXUS_StopCallbacks(hdmiOutput());
    joinFrontendThread();
    stopLedThread();
    closeControlSocket();
    wqLog(LOG_DEBUG, " -> Platform_StopServer()");
    NEXUS_Platform_StopServer();
    closeRemote();
    destroyCompositor();
    DisplayLock::destroy();
    destroyEvents();
    closeVideoWindow();
    wqLog(LOG_DEBUG, " -> StopCallbacks(platformConfig.outputs.hdmi[0]=0x%x)", logId(hdmiOutput()));
    closeDisplay();
    stopWatchdog();
    wqLog(LOG_DEBUG, " -> Platform_Uninit()");
    NEXUS_Platform_Uninit();
    wqLog(LOG_INFO, "Velmo Server stopped.");
    closelog();
}

} // namespace

int main(int argc, char **argv)
{
    openLog();
    StackTrace::installCrashHandler();
    loadSettingsFile();

    const Options options = parseOptions(argc, argv);
    if (options.help) {
        printUsage();
        return EXIT_SUCCESS;
    }
    g_watchdogEnabled &= !options.noWatchdog;
    g_Daemonize = !options.foreground;
    if (g_Daemonize)
        daemonize();

    // No destructors on this way out: the platform's threads are still running.
    if (!start(options))
        std::quick_exit(EXIT_FAILURE);
    installExitHandler();
    becomeReady();
    serve();
    shutDown();
    return EXIT_SUCCESS;
}
