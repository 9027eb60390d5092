#pragma once

/// The plug-in's pointers and locks, under the names that the browser's kit has for them.

#include <memory>
#include <mutex>

namespace opera {

using std::enable_shared_from_this;
using std::shared_ptr;
using std::weak_ptr;
using Mutex = std::mutex;
using MutexScopedLock = std::lock_guard<Mutex>;

} // namespace opera
