#pragma once

/// The hardware watchdog, which resets the box when the main loop hangs for 10 seconds.
/// A hint file exists for as long as it is armed.

namespace velmo {

/// While false, the functions below leave the watchdog alone.
inline bool g_watchdogEnabled = true;

void startWatchdog();
/// Begins the 10 seconds anew; any thread may call it.
void rearmWatchdog();
void stopWatchdog();

} // namespace velmo
