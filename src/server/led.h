#pragma once

/// The thread that blinks the green front LED, so that a slow LED never delays a key.

namespace velmo {

void startLedThread();
void stopLedThread();
void blinkLed();

} // namespace velmo
