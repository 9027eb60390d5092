#pragma once

/// What happens when a television is plugged in, pulled out or switched on.

namespace velmo {

/// From now on each hot-plug is handled on a thread of the platform.
void watchHotplug();

/// Sets HDMI audio and the display's format to what the television takes. The context is the HDMI output.
void hdmiHotplugCallback(void *context, int param);

} // namespace velmo
