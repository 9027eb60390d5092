/*
 * Keeps one deadline, which start() sets or moves and stop() removes, while a thread of its own
 * waits for it and ends the process once it has passed. The mutex guards the timeout, the deadline
 * and the counter that the console's state shows.
 */
#include "board/watchdog.h"

#include "board/console.h"
#include "core/log.h"
#include "core/thread.h"

#include <json/value.h>

#include <sysexits.h>
#include <unistd.h>

namespace velmo::nexus {

Watchdog::Watchdog(Console &console)
{
    console.addState([this](Json::Value &state) {
        const std::lock_guard lock(m_mutex);
        state["watchdog"]["running"] = m_deadline.has_value();
        state["watchdog"]["timeout"] = int(m_timeout.count());
        state["watchdog"]["starts"] = m_starts;
    });
    m_thread = startThread("nexus watchdog", [this] { watch(); });
}

Watchdog::~Watchdog()
{
    {
        const std::lock_guard lock(m_mutex);
        m_ending = true;
    }
    m_changed.notify_one();
    m_thread.join();
}

void Watchdog::setTimeout(std::chrono::seconds timeout)
{
    const std::lock_guard lock(m_mutex);
    // Takes effect at the next start(); a running deadline stays.
    m_timeout = timeout;
}

bool Watchdog::start()
{
    const std::lock_guard lock(m_mutex);
    if (m_timeout.count() == 0)
        return false;
    const Clock::time_point deadline = Clock::now() + m_timeout;
    // A later deadline is seen when the earlier one comes.
    if (!m_deadline || deadline < *m_deadline)
        m_changed.notify_one();
    m_deadline = deadline;
    ++m_starts;
    return true;
}

void Watchdog::stop()
{
    const std::lock_guard lock(m_mutex);
    // The thread isn't woken: at the old deadline it finds none and goes back to waiting.
    m_deadline.reset();
}

void Watchdog::watch()
{
    std::unique_lock lock(m_mutex);
    while (!m_ending) {
        if (!m_deadline) {
            m_changed.wait(lock);
        } else if (const Clock::time_point deadline = *m_deadline; Clock::now() < deadline) {
            // Waits on a local copy, as start() and stop() may change the member meanwhile.
            m_changed.wait_until(lock, deadline);
        } else {
            logFailure("the watchdog ran out after " + std::to_string(m_timeout.count()) +
                       " s: the box would reset now");
            // Ends the process at once, without running destructors or exit handlers.
            _exit(EX_SOFTWARE);
        }
    }
}

} // namespace velmo::nexus
