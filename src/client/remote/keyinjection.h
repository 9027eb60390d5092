#pragma once

namespace velmo {

/// Has `server` inject a key of the remote control, such as "Up". Returns at once; keys arrive in order,
/// and those that come faster than the interface could follow are dropped. On the GUI thread.
void pressKey(const char *key);

} // namespace velmo
