#pragma once

#include <chrono>
#include <condition_variable>
#include <mutex>
#include <optional>
#include <thread>

namespace velmo::nexus {

class Console;

/// Ends the process when it is not restarted in time. Owned by the board; any thread may call it.
class Watchdog {
public:
    explicit Watchdog(Console &console);
    ~Watchdog();

    void setTimeout(std::chrono::seconds timeout);
    /// False before a timeout was set.
    bool start();
    void stop();

private:
    using Clock = std::chrono::steady_clock;

    void watch();

    std::mutex m_mutex;
    std::condition_variable m_changed;
    std::chrono::seconds m_timeout{0};
    std::optional<Clock::time_point> m_deadline;
    unsigned m_starts = 0;
    bool m_ending = false;
    std::thread m_thread;
};

} // namespace velmo::nexus
