#pragma once

/// From a source (playback, playpump or parser band) packets go through a Channel to a Decoder, which
/// shows or plays them by a Clock.
///
/// One mutex guards all of these objects in a process, and their members are called with it held unless
/// they say otherwise. Whatever takes time (reading, decoding, scaling, waiting for the board or for a
/// callback) is done without it, by the one thread that owns the means. Starts, stops and seeks begin a
/// new numbered "run", and a thread that comes back with the work of an earlier run throws it away; so no
/// call has to wait for a decoder.

#include "core/handles.h"

#include <chrono>
#include <condition_variable>
#include <mutex>
#include <optional>
#include <utility>

namespace velmo::nexus {

using namespace std::chrono_literals;

/// A place in the film, or a length.
using Micros = std::chrono::microseconds;
using Instant = std::chrono::steady_clock::time_point;
/// How far a stream may carry one of its tracks ahead of another.
constexpr Micros trackSkew = 3s;
using Ticks45k = std::chrono::duration<int64_t, std::ratio<1, 45000>>;

inline Instant present()
{
    return std::chrono::steady_clock::now();
}

/// As the chip tells time: 32 bits that wrap, and 0 for none.
inline uint32_t toPts(std::optional<Micros> time)
{
    return time ? std::max(uint32_t(std::chrono::floor<Ticks45k>(*time).count()), 1u) : 0;
}

using Lock = std::unique_lock<std::mutex>;

inline Lock lockPipeline()
{
    // Never destroyed: the layer's threads may still run while the process exits.
    static std::mutex &mutex = *new std::mutex;
    return Lock(mutex);
}

/// Gives the lock up for the length of a scope.
class Unlocked {
public:
    explicit Unlocked(Lock &lock) : m_lock(lock) { lock.unlock(); }
    Unlocked(const Unlocked &) = delete;
    ~Unlocked() { m_lock.lock(); }

private:
    Lock &m_lock;
};

/// The body of a call of the chip's interface: runs action(Kind &), which may answer an error, with the
/// mutex held.
template <class Kind, class Action>
NEXUS_Error with(const void *handle, Action action)
{
    const std::shared_ptr<Kind> object = handles::find<Kind>(handle);
    const Lock lock = lockPipeline();
    if (!object || object->isClosed())
        return NEXUS_INVALID_PARAMETER;
    if constexpr (std::is_void_v<decltype(action(*object))>) {
        action(*object);
        return NEXUS_SUCCESS;
    } else {
        return action(*object);
    }
}

/// An object of the pipeline. Its close() is called without the mutex.
class Part : public Object {
public:
    bool isClosed() const { return m_closed; }

protected:
    bool m_closed = false;
};

} // namespace velmo::nexus
