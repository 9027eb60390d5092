#pragma once

/// The remote control: its infrared codes, and the keys that phones press, go into the input router, from
/// which the other programs read them. Main thread only.

#include <cstdint>

namespace velmo {

bool openRemote();
void closeRemote();

/// Forwards one infrared code and blinks the LED; false when none was waiting.
bool forwardIrEvent();
/// Sends a key's code as a new press of that key.
void injectKey(uint32_t code);

} // namespace velmo
