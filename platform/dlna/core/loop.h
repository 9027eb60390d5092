#pragma once

/// The kit's thread, with a GLib context of its own. Everything of GUPnP and libsoup is made, used and freed
/// there. It starts with the first task and lasts as long as the process.

#include <functional>

namespace velmo::bdlna::loop {

using Task = std::function<void()>;

/// Tasks run in the order given.
void post(Task task);
/// Returns when the task has run.
void call(const Task &task);
bool isCurrent();

} // namespace velmo::bdlna::loop
