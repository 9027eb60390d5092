#pragma once

#include <cstdint>
#include <mutex>

namespace velmo::nexus {

/// The silicon tuner in front of a demodulator, as its I2C registers show it: it keeps what is written, and
/// answers power and lock from the air. There is one for each frontend, for any thread.
class Mxl603 {
public:
    /// Its stations count as absent at this level and below, in dBm.
    static constexpr double sensitivity = -90;

    static Mxl603 &of(unsigned frontend);
    /// Null when none has this I2C address.
    static Mxl603 *at(uint16_t address);

    void write(uint8_t subAddress, uint8_t value);
    /// The register that was last asked for.
    uint8_t read() const;

    /// Whether it runs and lets the channel with this centre, in Hz, through.
    bool passes(unsigned frequency) const;

private:
    /// Of the strongest station that passes, in dBm.
    double power() const;

    mutable std::mutex m_mutex;
    uint8_t m_pages[2][256] = {};
    uint8_t m_page = 0;
    uint8_t m_asked = 0;
};

/// Demodulators and tuner chips find a station whose centre is a little off.
inline bool isSameChannel(unsigned first, unsigned second)
{
    constexpr unsigned pullIn = 250000;
    return (first > second ? first - second : second - first) <= pullIn;
}

} // namespace velmo::nexus
