#pragma once

#include <QString>

#include <chrono>
#include <optional>

namespace velmo {

/// Thins out the codes that a remote repeats while a key is held. Used by one thread at a time.
class RepeatFilter {
public:
    using Clock = std::chrono::steady_clock;
    enum Verdict { Dropped, NewPress, Repeat };

    /// Reads "repeat-rate=MS" and "repeat-delay=MS" from options that are separated by colons.
    explicit RepeatFilter(const QString &options);

    Verdict filter(quint32 code, Clock::time_point now);

private:
    const std::chrono::milliseconds m_repeatRate;
    const std::chrono::milliseconds m_repeatDelay;
    std::optional<quint32> m_lastCode;
    /// When a code last passed.
    Clock::time_point m_lastTime;
    int m_passCount = 0;
};

} // namespace velmo
