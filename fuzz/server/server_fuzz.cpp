// What the other programs ask of the display server, as it comes through each of its sockets.

#include <server/compositor.h>
#include <server/display.h>
#include <server/displaymode.h>
#include <server/events.h>
#include <server/platform.h>
#include <server/remote.h>
#include <server/requests.h>
#include <server/videoformats.h>
#include <server/videowindow.h>
#include <server/watchdog.h>

#include <cstdlib>

using namespace velmo;

namespace {

// Returns true or doesn't return: a platform that can't start ends the process, so no input runs
// against half a server.
bool startServer()
{
    g_watchdogEnabled = false;
    Options options;
    options.noFrontends = true;
    if (!startPlatform(options))
        std::abort();
    createEvents();
    DisplayLock::create();
    openDisplay(resolution);
    openVideoWindow();
    openRemote();
    createCompositor(resolution);
    return true;
}

} // namespace

extern "C" int LLVMFuzzerTestOneInput(const char *data, size_t size)
{
    // Set up once, at the first input. Later inputs meet whatever state the earlier ones left
    // behind.
    static const bool started = startServer();
    const std::string request(data, size);
    for (const Requester requester : {Requester::Program, Requester::Browser}) {
        // Each request must get some answer, even nonsense. A zero byte in the input ends the
        // request there, since it is passed as a C string.
        if (processRequest(request.c_str(), requester).empty())
            std::abort();
    }
    return !started;
}
