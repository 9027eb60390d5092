#pragma once

/// Going into the background while whoever started `server` is held until it is ready.

namespace velmo {

/// Returns in the daemon only. The launching process ends with 0 at `releaseLauncher`, and with 1 when the
/// daemon ends before that. A child of process 1 stays as it is.
void daemonize();
void releaseLauncher();

} // namespace velmo
