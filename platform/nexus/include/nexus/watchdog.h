#pragma once

/// The hardware watchdog. On a PC its end is logged and ends the host process with status 70, where the
/// box would reset. Host process only.

#include <nexus/types.h>

/// Holds from the next start of the timer.
NEXUS_Error NEXUS_Watchdog_SetTimeout(unsigned seconds);
/// Starts the countdown, or starts it anew.
NEXUS_Error NEXUS_Watchdog_StartTimer();
NEXUS_Error NEXUS_Watchdog_StopTimer();
