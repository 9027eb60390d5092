#pragma once

#include <atomic>
#include <chrono>
#include <cstdint>
#include <mutex>

namespace velmo {

/// The MxL603 silicon tuner in front of one frontend. Owned by that tuner's service. Any thread may call;
/// calls take their turn, and hold the I2C channel only while they run. Frequencies are in Hz.
class TvTunerMxl603 {
public:
    enum Modulation { Qam, Vsb };

    /// Tuner 0 or 1.
    explicit TvTunerMxl603(int tunerId) : m_tunerId(tunerId) {}
    virtual ~TvTunerMxl603() = default;

    /// From reset to the standing configuration. The chip then needs 50 ms, which only the next call waits
    /// for.
    bool init();
    /// Takes 45 ms and answers as tuned() does. The bandwidth is 6, 7 or 8 MHz.
    bool tune(Modulation modulation, unsigned frequency, unsigned bandwidth);
    /// It is on this frequency and receives more than -90 dBm.
    bool tuned(unsigned frequency);

    /// Measures rxPower(), in 30 ms.
    void monitor();
    /// In dBm; 0 when the last measurement failed.
    float rxPower() const { return m_rxPower; }

private:
    bool startTune(Modulation modulation, unsigned frequency, unsigned bandwidth);

    const int m_tunerId;
    std::recursive_mutex m_mutex;
    uint8_t m_address = 0;
    std::chrono::steady_clock::time_point m_readyAt;
    std::atomic<unsigned> m_lastFrequency{0};
    std::atomic<float> m_rxPower{0};
};

} // namespace velmo
