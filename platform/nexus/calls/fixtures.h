#pragma once

/// The handles that nobody opens, because the platform's configuration holds them.

#include <nexus/types.h>

namespace velmo::nexus {

/// Null for an empty slot.
NEXUS_HeapHandle makeHeap(unsigned slot);
NEXUS_FrontendHandle makeFrontend(unsigned index);
/// Only in the host process.
NEXUS_HdmiOutputHandle makeHdmiOutput();

/// Whether this came from NEXUS_HdmiOutput_GetVideoConnector.
bool isHdmiConnector(NEXUS_VideoOutputHandle output);

} // namespace velmo::nexus
