#pragma once

#include <chrono>
#include <optional>

namespace velmo::browser {

/// Monotonic, since `client` sets the time of day.
using Clock = std::chrono::steady_clock;

/// A stopwatch.
class DLTimer {
public:
    void start(Clock::time_point now) { m_start = now; }
    void stop() { m_start.reset(); }
    bool isRunning() const { return m_start.has_value(); }
    Clock::duration value(Clock::time_point now) const { return now - m_start.value_or(now); }

private:
    std::optional<Clock::time_point> m_start;
};

/// Measures how long pages take to load. Redirects and frames start and finish again, so a load is over
/// only when it has been followed by two quiet seconds.
class LoadingTimer {
public:
    void loadingStarted(Clock::time_point now = Clock::now());
    void loadingFinished(Clock::time_point now = Clock::now());
    /// Prints the time of a load that is over, once.
    void showResult(Clock::time_point now = Clock::now());

private:
    DLTimer m_load;
    DLTimer m_settle;
};

} // namespace velmo::browser
