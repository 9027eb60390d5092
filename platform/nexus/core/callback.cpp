/*
 * Calls a caller's function on a separate thread, which the first fire() starts and which then
 * sleeps until a call is pending. Both sides share one State, whose mutex is released while the
 * function runs. Counting started and ended calls lets set(), cancel(), suspend() and close() wait
 * for the one in progress.
 */
#include "core/callback.h"

#include "core/handles.h"
#include "core/thread.h"

#include <condition_variable>
#include <mutex>
#include <utility>

namespace velmo::nexus {

struct Callback::State {
    using Lock = std::unique_lock<std::mutex>;

    void run()
    {
        Lock lock(mutex);
        for (;;) {
            changed.wait(lock, [this] { return closed || (pending && !suspended); });
            if (closed)
                return;
            // Cleared before the call, so that a fire() during it leads to one more.
            pending = false;
            const NEXUS_CallbackDesc call = description;
            ++started;
            lock.unlock();
            call.callback(call.context, call.param);
            lock.lock();
            ++ended;
            changed.notify_all();
        }
    }

    void waitForRunningCall(Lock &lock)
    {
        // On the callback's own thread this would wait for itself for ever. Elsewhere it waits
        // only for calls begun so far: with 5 started and 4 ended, until 5 have ended, even if a
        // sixth follows.
        if (std::this_thread::get_id() != threadId)
            changed.wait(lock, [this, running = started] { return ended >= running; });
    }

    std::mutex mutex;
    std::condition_variable changed;
    NEXUS_CallbackDesc description;
    std::thread thread;
    std::thread::id threadId;
    uint64_t started = 0;
    uint64_t ended = 0;
    bool pending = false;
    bool suspended = false;
    bool closed = false;
};

Callback::Callback(Object &owner) : m_state(std::make_shared<State>())
{
    owner.m_callbacks.push_back(this);
}

Callback::~Callback()
{
    close();
}

bool Callback::set(const NEXUS_CallbackDesc &description)
{
    State::Lock lock(m_state->mutex);
    const NEXUS_CallbackDesc old = std::exchange(m_state->description, description);
    if (old.callback == description.callback && old.context == description.context &&
        old.param == description.param)
        return false;
    // A call still pending would otherwise go to a null function.
    if (!description.callback)
        m_state->pending = false;
    m_state->waitForRunningCall(lock);
    return true;
}

NEXUS_CallbackDesc Callback::get() const
{
    const State::Lock lock(m_state->mutex);
    return m_state->description;
}

void Callback::fire()
{
    const State::Lock lock(m_state->mutex);
    if (m_state->closed || !m_state->description.callback)
        return;
    if (!m_state->thread.joinable()) {
        m_state->thread = startThread("nexus callback", [state = m_state] { state->run(); });
        // The new thread needs the mutex held here, so it cannot call anything before threadId is
        // known.
        m_state->threadId = m_state->thread.get_id();
    }
    m_state->pending = true;
    m_state->changed.notify_all();
}

void Callback::cancel()
{
    State::Lock lock(m_state->mutex);
    m_state->pending = false;
    m_state->waitForRunningCall(lock);
}

void Callback::suspend()
{
    State::Lock lock(m_state->mutex);
    m_state->suspended = true;
    m_state->waitForRunningCall(lock);
}

void Callback::resume()
{
    const State::Lock lock(m_state->mutex);
    m_state->suspended = false;
    m_state->changed.notify_all();
}

void Callback::close()
{
    State::Lock lock(m_state->mutex);
    m_state->closed = true;
    m_state->changed.notify_all();
    m_state->waitForRunningCall(lock);
    std::thread thread = std::move(m_state->thread);
    // The thread needs the mutex to see that it is closed, so joining it under the lock would
    // never end.
    lock.unlock();

    if (thread.get_id() == std::this_thread::get_id())
        thread.detach();
    else if (thread.joinable())
        thread.join();
}

} // namespace velmo::nexus
