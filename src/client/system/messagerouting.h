#pragma once

namespace velmo {

/// Sends what Qt has to say to the logger, and what the allocator has to say to standard error and syslog.
void routeLibraryMessages();

} // namespace velmo
