/*
 * Configures the tuner chip through the MxLWare603 library, tunes it and measures the power it
 * receives. init() has to succeed first, because it looks up m_address and sets m_readyAt, the
 * moment before which later calls don't touch the chip. Access follows one pattern: take m_mutex,
 * open a Bus for the I2C channel, talk to the chip, and let the destructors undo both in reverse
 * order. m_lastFrequency ties a power reading to the channel it was taken on.
 */
#include "tvtunermxl603.h"

#include "mxl603api.h"

#include <basekit/logger.h>

#include <thread>

namespace velmo {

namespace {

constexpr uint16_t settlingMs = 15;
constexpr std::chrono::milliseconds startingTime{50};
constexpr float weakestSignal = -90;

/// Holds a tuner's I2C channel open, once the chip is ready.
class Bus {
public:
    // The default time point is the clock's epoch, so init() doesn't wait, while the other calls
    // pass m_readyAt and sleep off whatever is left of the starting time. The sleep comes before
    // the acquire, so the channel isn't held meanwhile.
    explicit Bus(int tunerId, std::chrono::steady_clock::time_point readyAt = {}) : m_index(uint8_t(tunerId))
    {
        std::this_thread::sleep_until(readyAt);
        m_status = MxLWare603_AcquireI2c(m_index);
    }
    ~Bus()
    {
        // A failed acquire leaves nothing to give back.
        if (isOpen())
            MxLWare603_ReleaseI2c(m_index);
    }
    // A copy would release the same channel twice.
    Q_DISABLE_COPY(Bus)

    bool isOpen() const { return m_status == 0; }
    bool isOpenOrLog() const
    {
        if (!isOpen())
            logError() << "ERROR - failed to start I2C, error" << unsigned(m_status);
        return isOpen();
    }

private:
    const uint8_t m_index;
    int m_status;
};

// Shared by the IF output step and the tuner mode step, so that both give the chip the same level.
constexpr uint8_t ifGainLevel = 9;

// init() runs these from top to bottom and stops at the first failure; the name is there for its
// log. The reset leads, so that it can't undo the settings that follow. The lambdas capture
// nothing, which lets them convert to plain function pointers.
constexpr struct {
    const char *name;
    MxL603Status (*run)(uint8_t address);
} initSteps[] = {
    {"MxLWare603_API_CfgDevSoftReset", MxLWare603_API_CfgDevSoftReset},
    {"MxLWare603_API_CfgDevOverwriteDefaults",
     [](uint8_t address) { return MxLWare603_API_CfgDevOverwriteDefaults(address, 0); }},
    {"MxLWare603_API_CfgDevXtal",
     [](uint8_t address) {
         MxL603XtalSettings crystal{};
         crystal.trim = 9;
         crystal.register1Bit7 = 1;
         return MxLWare603_API_CfgDevXtal(address, crystal);
     }},
    {"MxLWare603_API_CfgTunerIFOutParam",
     [](uint8_t address) {
         MxL603IfOutSettings output{};
         output.frequencyIndex = 2;
         output.gainLevel = ifGainLevel;
         return MxLWare603_API_CfgTunerIFOutParam(address, output);
     }},
    {"MxLWare603_API_CfgTunerAGC",
     [](uint8_t address) {
         return MxLWare603_API_CfgTunerAGC(address, {0x42, 0, 0});
     }},
    {"MxLWare603_API_CfgTunerMode",
     [](uint8_t address) {
         return MxLWare603_API_CfgTunerMode(address, {MxL603ModeAtsc, 0, 4100, ifGainLevel});
     }},
};

/// What the chip doesn't know gets a value that the driver refuses.
MxL603ChanTuneSettings tuneSettings(TvTunerMxl603::Modulation modulation, unsigned frequency,
                                    unsigned bandwidth)
{
    // All low eight bits are set, so OR-ing in the terrestrial flag below can't turn it into one
    // of the codes 0 to 2.
    constexpr uint32_t invalid = 0xFF;
    const bool vsb = modulation == TvTunerMxl603::Vsb;
    // Only exact values in Hz match: 7'000'000 gives 1, but 7 or 7'000'001 gives the invalid code.
    const uint32_t width = bandwidth == 6'000'000   ? 0
                           : bandwidth == 7'000'000 ? 1
                           : bandwidth == 8'000'000 ? 2
                                                    : invalid;

    MxL603ChanTuneSettings settings{};
    settings.frequency = frequency;
    settings.start = 1;
    settings.bandwidthCode = (vsb ? MxL603TerrestrialBandwidth : 0) | width;
    settings.signalMode = vsb ? MxL603ModeAtsc : modulation == TvTunerMxl603::Qam ? MxL603ModeQam : invalid;
    return settings;
}

} // namespace

bool TvTunerMxl603::init()
{
    const std::lock_guard lock(m_mutex);
    // The cast turns a negative id into a huge number, so one comparison covers both ends of the
    // range.
    if (size_t(m_tunerId) >= std::size(MxL603Addresses)) {
        logError() << "ERRROR - invalid tuner id" << m_tunerId;
        return false;
    }
    m_address = MxL603Addresses[m_tunerId];
    const Bus bus(m_tunerId);
    if (!bus.isOpenOrLog())
        return false;

    MxL603VersionInfo version{};
    if (MxLWare603_API_ReqDevVersionInfo(m_address, &version) != MxL603Success) {
        logError() << "Error! MxLWare603_API_ReqDevVersionInfo";
        return false;
    }
    logInfo() << "TUNER: chip id" << int(version.chipId) << "chip version" << int(version.chipVersion);

    for (const auto &step : initSteps) {
        if (step.run(m_address) != MxL603Success) {
            logError() << "Error!" << step.name << "failed";
            return false;
        }
    }
    // Counted from the end of the last step, and set only when all of them succeeded.
    m_readyAt = std::chrono::steady_clock::now() + startingTime;
    return true;
}

bool TvTunerMxl603::tune(Modulation modulation, unsigned frequency, unsigned bandwidth)
{
    // Held until tuned() has answered, so no other thread can retune in between. tuned() locks it
    // again, which is why the mutex is recursive.
    const std::lock_guard lock(m_mutex);
    if (!startTune(modulation, frequency, bandwidth))
        return false;
    // startTune() has closed its Bus by now, so the I2C channel is free during this wait.
    MxLWare603_OEM_Sleep(settlingMs);
    return tuned(frequency);
}

bool TvTunerMxl603::startTune(Modulation modulation, unsigned frequency, unsigned bandwidth)
{
    const Bus bus(m_tunerId, m_readyAt);
    if (!bus.isOpenOrLog())
        return false;
    const MxL603ChanTuneSettings settings = tuneSettings(modulation, frequency, bandwidth);
    if (const unsigned status = MxLWare603_API_CfgTunerChanTune(m_address, settings)) {
        logError() << "ERROR - failed MxLWare603_API_CfgTunerChanTune, error" << status;
        return false;
    }
    // Recorded once the driver has accepted the settings, and before the power check in tuned(),
    // which compares against it.
    m_lastFrequency = frequency;
    MxLWare603_OEM_Sleep(settlingMs);

    // The flags decide nothing: the demodulator is the judge of a lock.
    uint32_t flags[2];
    // A failed read of the AGC flag ends the tune, but the status of the lock request after it is
    // ignored.
    if (const unsigned status = MxLWare603_API_ReqTunerAGCLock(m_address, &flags[0])) {
        logError() << "ERROR - failed MxLWare603_API_ReqTunerAGCLock, error" << status;
        return false;
    }
    MxLWare603_API_ReqTunerLockStatus(m_address, &flags[0], &flags[1]);
    return true;
}

bool TvTunerMxl603::tuned(unsigned frequency)
{
    // The atomic is read without the mutex, so a question about another frequency gets its answer
    // without waiting for a tune in progress.
    if (frequency != m_lastFrequency)
        return false;
    const std::lock_guard lock(m_mutex);
    // A tune may have come first.
    if (frequency != m_lastFrequency)
        return false;
    const Bus bus(m_tunerId, m_readyAt);
    if (!bus.isOpenOrLog())
        return false;
    float power = 0;
    if (MxLWare603_API_ReqTunerRxPower(m_address, &power) != MxL603Success) {
        logError() << Q_FUNC_INFO << "MxLWare603_API_ReqTunerRxPower failed";
        return false;
    }
    // The limit itself is not enough: -90 gives false, -89.5 gives true.
    return power > weakestSignal;
}

void TvTunerMxl603::monitor()
{
    const std::lock_guard lock(m_mutex);
    // Cleared first, so that each failure below leaves 0. rxPower() takes no lock, so a reader can
    // also see this 0 while a measurement runs.
    m_rxPower = 0;
    const Bus bus(m_tunerId, m_readyAt);
    if (!bus.isOpen()) {
        logDebug() << Q_FUNC_INFO << "MxLWare603_AcquireI2c failed for tuner" << m_tunerId;
        return;
    }
    MxLWare603_OEM_Sleep(settlingMs);
    if (float power = 0; MxLWare603_API_ReqTunerRxPower(m_address, &power) == MxL603Success)
        m_rxPower = power;
    MxLWare603_OEM_Sleep(settlingMs);
}

} // namespace velmo
