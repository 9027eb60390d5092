/*
 * Creates and destroys the main thread's events from one table, and turns exit signals into an
 * event. The signal handler only sets a flag; isExitRequested, which the main loop polls, passes
 * it on to g_ExitMainLoopEvent and then tests that event without waiting.
 */
#include "events.h"

#include "log.h"

#include <atomic>
#include <csignal>

namespace velmo {

namespace {

const struct {
    const char *name;
    // A reference, so that createEvents fills in the global handle itself.
    BKNI_EventHandle &handle;
} Events[] = {
    {"irEventHandle", irEventHandle},
    {"g_InactiveEvent", g_InactiveEvent},
    {"g_ExitMainLoopEvent", g_ExitMainLoopEvent},
    {"g_HdmiGraceEvent", g_HdmiGraceEvent},
};

std::atomic<bool> exitSignalled = false;

/// The log and the events take locks, so both are left to the main loop.
void exitHandler(int)
{
    exitSignalled = true;
}

} // namespace

void createEvents()
{
    for (const auto &event : Events)
        BKNI_CreateEvent(&event.handle);
}

void destroyEvents()
{
    for (const auto &event : Events) {
        wqLog(LOG_DEBUG, " -> DestroyEvent(%s=0x%x)", event.name, logId(event.handle));
        BKNI_DestroyEvent(event.handle);
    }
}

void setEventCallback(void *context, int param)
{
    wqLog(LOG_TRACE, "callback with data 0x%x, param %d", logId(context), param);
    BKNI_SetEvent(static_cast<BKNI_EventHandle>(context));
}

void installExitHandler()
{
    std::signal(SIGTERM, exitHandler);
    std::signal(SIGINT, exitHandler);
}

bool isExitRequested()
{
    // Reading the flag also clears it, so signals that arrive between two calls count as one.
    if (exitSignalled.exchange(false)) {
        wqLog(LOG_NOTICE, "Velmo Server received exit signal.");
        BKNI_SetEvent(g_ExitMainLoopEvent);
    }
    return BKNI_WaitForEvent(g_ExitMainLoopEvent, 0) == 0;
}

} // namespace velmo
