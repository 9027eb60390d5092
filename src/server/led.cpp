/*
 * Runs a worker thread that sleeps until blinkLed sets its event and then makes the LED calls, so
 * the caller never waits for them.
 */
#include "led.h"

#include "log.h"
#include "workerthread.h"

#include <nexus/bkni.h>
#include <nexus/led.h>

#include <atomic>

namespace velmo {

namespace {

BKNI_EventHandle g_LedOnIrEvent;
std::atomic<bool> g_serverShutdown = false;
WorkerThread blinker;

void *vinker(void *)
{
    while (BKNI_WaitForEvent(g_LedOnIrEvent, BKNI_INFINITE) == BERR_SUCCESS && !g_serverShutdown) {
        NEXUS_LedCtrlGreen(75, 0);
        NEXUS_LedCtrlGreen(100, 0);
    }
    return nullptr;
}

} // namespace

void startLedThread()
{
    BKNI_CreateEvent(&g_LedOnIrEvent);
    if (const int error = blinker.start("vinker", vinker))
        wqLog(LOG_ERR, "Failed to thread LED blinker: %d", error);
}

void stopLedThread()
{
    if (!blinker.isStarted())
        return;
    wqLog(LOG_DEBUG, " -> pthread_join for vinker thread");
    // The flag must be set before the event: woken the other way round, the thread could miss it,
    // wait again without end and block the join.
    g_serverShutdown = true;
    BKNI_SetEvent(g_LedOnIrEvent);
    blinker.join();
}

void blinkLed()
{
    BKNI_SetEvent(g_LedOnIrEvent);
}

} // namespace velmo
