#pragma once

#include <chrono>
#include <optional>

namespace velmo {

/// When a stream has run dry, and how full the FIFOs must be before it plays on: the more often it
/// stalls in quick succession, the fuller.
class BufferingRule {
public:
    using Clock = std::chrono::steady_clock;

    /// In percent; nothing for a FIFO that is not in use.
    struct Fill {
        std::optional<unsigned> video;
        std::optional<unsigned> audio;
        std::optional<unsigned> playpump; ///< Only where the input fills it.
    };

    static constexpr unsigned afterProgramChange = 50;

    explicit BufferingRule(unsigned threshold = 0, Clock::time_point now = Clock::now())
        : m_threshold(threshold), m_lastStall(now)
    {
    }

    static bool isStarved(const Fill &fill);
    bool isFilled(const Fill &fill) const;
    void noteStall(Clock::time_point now = Clock::now());
    unsigned threshold() const { return m_threshold; }

private:
    unsigned m_threshold;
    Clock::time_point m_lastStall;
};

} // namespace velmo
