#pragma once

/// Starting the chip, its frontends, and the server through which the other programs share it.

#include "options.h"

#include <nexus/platform.h>

namespace velmo {

/// Filled by `startPlatform`, and constant from then on.
inline NEXUS_PlatformConfiguration platformConfig;

inline NEXUS_HdmiOutputHandle hdmiOutput()
{
    return platformConfig.outputs.hdmi[0];
}

/// Also arms the watchdog.
bool startPlatform(const Options &options);
void joinFrontendThread();

} // namespace velmo
