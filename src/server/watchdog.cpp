/*
 * Arms, rearms and disarms a hardware timer, and does nothing while g_watchdogEnabled is false.
 * Starting sets the timeout before the timer runs, then leaves an empty hint file; stopping halts
 * the timer first and then removes the file. Trouble with the file is only logged, since the timer
 * does not depend on it.
 */
#include "watchdog.h"

#include "log.h"

#include <nexus/watchdog.h>

#include <cerrno>
#include <cstdio>
#include <cstring>

namespace velmo {

namespace {

constexpr int TimeoutSeconds = 10;
constexpr char HintFile[] = "/.velmo/watchdog_hint";

} // namespace

void startWatchdog()
{
    if (!g_watchdogEnabled) {
        wqLog(LOG_INFO, "Watchdog disabled.");
        return;
    }
    wqLog(LOG_INFO, "Starting watchdog.");
    NEXUS_Watchdog_SetTimeout(TimeoutSeconds);
    NEXUS_Watchdog_StartTimer();
    wqLog(LOG_DEBUG, "Watchdog started with a timer of %d seconds.", TimeoutSeconds);

    if (FILE *hint = std::fopen(HintFile, "w"))
        std::fclose(hint);
    else
        wqLog(LOG_WARNING, "Failed creating watchdog hint file, %s", std::strerror(errno));
}

void rearmWatchdog()
{
    if (g_watchdogEnabled)
        NEXUS_Watchdog_StartTimer();
}

void stopWatchdog()
{
    if (!g_watchdogEnabled)
        return;
    wqLog(LOG_DEBUG, " -> stop watchdog");
    NEXUS_Watchdog_StopTimer();
    if (std::remove(HintFile) != 0)
        wqLog(LOG_WARNING, "Failed to remove watchdog hint, %s", std::strerror(errno));
}

} // namespace velmo
