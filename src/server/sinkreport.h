#pragma once

#include <nexus/hdmioutput.h>

namespace velmo {

/// Logs all that the television says of itself.
void logSink(NEXUS_HdmiOutputHandle hdmi, const NEXUS_HdmiOutputStatus &sink);

} // namespace velmo
