#pragma once

#include <nexus/types.h>

#include <memory>

namespace velmo::nexus {

class Object;

/// A caller's callback, as a member of the object that reports through it. It runs on a thread of its own,
/// started when it first fires, with no lock held.
///
/// set(), suspend() and close() wait for a running call, so hold no lock that the callback might need
/// while calling them. fire() never waits.
class Callback {
public:
    /// Follows the owner through NEXUS_StopCallbacks, NEXUS_StartCallbacks and the closing of its handle.
    explicit Callback(Object &owner);
    Callback(const Callback &) = delete;
    ~Callback();

    /// True when this changed anything.
    bool set(const NEXUS_CallbackDesc &description);
    NEXUS_CallbackDesc get() const;

    /// Asks for a call. Requests that come before it starts are merged; without a function it is dropped.
    void fire();

    /// Drops a call that was asked for, and waits for one that runs.
    void cancel();
    void suspend();
    void resume();
    /// For good.
    void close();

private:
    /// Shared with the thread, which outlives this object when a callback closes its own handle.
    struct State;
    std::shared_ptr<State> m_state;
};

} // namespace velmo::nexus
