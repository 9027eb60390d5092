/*
 * Plays a tuner chip's registers: writes are stored in one of two pages, and reads give what was
 * stored or values worked out from the stations on the air. Reading takes two steps, a write of
 * the register's number to AskForRegister and then read(). The demodulator asks passes(), so it
 * finds a station only when the chip has been set to that channel and started.
 */
#include "tuner/mxl603.h"

#include <air/station.h>
#include <nexus/platform.h>

#include <algorithm>
#include <cmath>
#include <cstring>

namespace velmo::nexus {

namespace {

// A frontend's index is the place of its chip's address in this table, which is how at() finds the
// chip.
constexpr uint16_t addresses[NEXUS_MAX_FRONTENDS] = {0x63, 0x60};
constexpr double noiseFloor = -106;

enum Register : uint8_t {
    Page = 0x00,
    FrequencyLow = 0x10,
    FrequencyHigh = 0x11,
    Start = 0x12,
    ChipId = 0x18,
    ChipVersion = 0x1A,
    PowerLow = 0x1D,
    PowerHigh = 0x1E,
    SynthesizerLocks = 0x2B,
    AgcLock = 0x2C,
    AskForRegister = 0xFB,
    Reset = 0xFF,
};

} // namespace

Mxl603 &Mxl603::of(unsigned frontend)
{
    // Never destroyed: frontends may still ask while the process exits.
    static Mxl603 *chips = new Mxl603[NEXUS_MAX_FRONTENDS];
    return chips[frontend];
}

Mxl603 *Mxl603::at(uint16_t address)
{
    const auto found = std::find(std::begin(addresses), std::end(addresses), address);
    return found != std::end(addresses) ? &of(found - std::begin(addresses)) : nullptr;
}

void Mxl603::write(uint8_t subAddress, uint8_t value)
{
    const std::lock_guard lock(m_mutex);
    if (subAddress == AskForRegister) {
        m_asked = value;
    } else if (subAddress == Page) {
        // Kept in both pages, so that it reads the same from either.
        m_page = m_pages[0][Page] = m_pages[1][Page] = value & 1;
    } else if (subAddress == Reset) {
        std::memset(m_pages, 0, sizeof m_pages);
        m_page = 0;
    } else {
        m_pages[m_page][subAddress] = value;
    }
}

uint8_t Mxl603::read() const
{
    // Worked out before the lock is taken, as passes() takes it for each station and the mutex
    // isn't recursive.
    const double level = power();
    // Quarters of a dBm, shown as 10 bits in two's complement: -90 becomes -360, which is 0x298,
    // so PowerLow gives 0x98 and PowerHigh 2.
    const int quarters = int(std::lround(std::min(level, 127.0) * 4));
    const std::lock_guard lock(m_mutex);
    if (m_page != 0)
        return m_pages[m_page][m_asked];
    switch (m_asked) {
    case ChipId:
        return 2;
    case ChipVersion:
        return 1;
    case PowerLow:
        return uint8_t(quarters);
    case PowerHigh:
        return quarters >> 8 & 3;
    case SynthesizerLocks:
        return m_pages[0][Start] ? 0x03 : 0;
    case AgcLock:
        return level > sensitivity ? 0x08 : 0;
    default:
        return m_pages[0][m_asked];
    }
}

bool Mxl603::passes(unsigned frequency) const
{
    constexpr unsigned step = 15625;
    const std::lock_guard lock(m_mutex);
    const uint8_t *registers = m_pages[0];
    // The two registers count steps of 15625 Hz: 0x85 and 0x40 make 34112 steps, which is 533 MHz.
    return registers[Start] &&
           isSameChannel((registers[FrequencyHigh] << 8 | registers[FrequencyLow]) * step, frequency);
}

double Mxl603::power() const
{
    // This lies below sensitivity, so AgcLock reads 0 when no station passes.
    double level = noiseFloor;
    const auto stations = air::stations();
    for (const air::Station &station : *stations)
        if (passes(station.frequency))
            level = std::max(level, station.level);
    return level;
}

} // namespace velmo::nexus
