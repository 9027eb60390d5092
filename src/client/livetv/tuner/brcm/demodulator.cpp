/*
 * Tunes one frontend of the chip and reads its reception through NEXUS, hiding that 8-VSB and QAM
 * have separate settings, calls and status records. acquire() comes first and stores the handle
 * that the other calls use. tune() builds the settings for the modulation and starts the
 * acquisition, whose outcome is reported later through the lock callback. status() reads the
 * matching record and reduces it to what both modulations share.
 */
#include "demodulator.h"

#include <basekit/logger.h>

namespace velmo {

namespace {

// The symbol rates of ITU-T J.83 Annex B.
constexpr uint qam64Rate = 5'056'941;
constexpr uint qam256Rate = 5'360'537;

NEXUS_FrontendQamSettings qamSettings(uint frequency, const NEXUS_CallbackDesc &lockCallback)
{
    NEXUS_FrontendQamSettings settings;
    NEXUS_Frontend_GetDefaultQamSettings(&settings);
    settings.mode = NEXUS_FrontendQamMode_e256;
    settings.annex = NEXUS_FrontendQamAnnex_eB;
    settings.frequency = frequency;
    settings.ifFrequency = 49'900'000;
    settings.symbolRate = qam256Rate;
    settings.lockCallback = lockCallback;
    settings.autoAcquire = true;
    settings.bandwidth = 6'000'000;
    settings.enablePowerMeasurement = false;
    settings.spectrumMode = NEXUS_FrontendQamSpectrumMode_eAuto;
    settings.frequencyOffset = 250'000;
    settings.enableNullPackets = false;
    // In scan mode the frontend searches rather than insisting on the 256-QAM of Annex B set
    // above: symbol rates from 5,056,941 to 5,360,537, with 64-QAM or 256-QAM and Annex A or B. A
    // 64-QAM channel can thus lock without a second tune.
    settings.acquisitionMode = NEXUS_FrontendQamAcquisitionMode_eScan;
    settings.scan.upperBaudSearch = qam256Rate;
    settings.scan.lowerBaudSearch = qam64Rate;
    for (const auto annex : {NEXUS_FrontendQamAnnex_eA, NEXUS_FrontendQamAnnex_eB}) {
        for (const auto mode : {NEXUS_FrontendQamMode_e64, NEXUS_FrontendQamMode_e256})
            settings.scan.mode[annex][mode] = true;
    }
    return settings;
}

NEXUS_FrontendVsbSettings vsbSettings(uint frequency, const NEXUS_CallbackDesc &lockCallback)
{
    NEXUS_FrontendVsbSettings settings;
    NEXUS_Frontend_GetDefaultVsbSettings(&settings);
    settings.mode = NEXUS_FrontendVsbMode_e8;
    settings.frequency = frequency;
    settings.lockCallback = lockCallback;
    settings.autoAcquire = true;
    return settings;
}

bool accepted(NEXUS_Error error, const char *call)
{
    if (error != NEXUS_SUCCESS)
        logError() << call << "failed. rc" << error;
    return error == NEXUS_SUCCESS;
}

// Record is deduced from the read function, so one body serves both modulations.
// NEXUS_INVALID_PARAMETER counts as having no status yet and gives nothing without a log line,
// while other errors are logged as well.
template <typename Record>
std::optional<Demodulator::Status> readStatus(NEXUS_FrontendHandle frontend,
                                              NEXUS_Error (*read)(NEXUS_FrontendHandle, Record *),
                                              const char *call)
{
    Record record;
    const NEXUS_Error error = read(frontend, &record);
    const bool nothingYet = error == NEXUS_INVALID_PARAMETER;
    if (nothingYet || !accepted(error, call))
        return {};
    // The record fills the NEXUS_FrontendReception base of Status; its fields for one modulation
    // alone are dropped, except the tuned frequency, which is copied out of its settings.
    return Demodulator::Status{record, record.settings.frequency};
}

} // namespace

bool Demodulator::acquire(uint index)
{
    NEXUS_FrontendAcquireSettings settings;
    NEXUS_Frontend_GetDefaultAcquireSettings(&settings);
    settings.mode = NEXUS_FrontendAcquireMode_eByIndex;
    settings.index = index;
    m_frontend = NEXUS_Frontend_Acquire(&settings);
    return acquired();
}

void Demodulator::release()
{
    // The exchange gives the handle to one caller only, so two threads, or a call and then the
    // destructor, cannot release it twice.
    if (const NEXUS_FrontendHandle frontend = m_frontend.exchange(nullptr))
        NEXUS_Frontend_Release(frontend);
}

uint Demodulator::inputBand() const
{
    NEXUS_FrontendUserParameters parameters;
    NEXUS_Frontend_GetUserParameters(m_frontend, &parameters);
    return parameters.param1;
}

bool Demodulator::tune(Modulation modulation, uint frequency, NEXUS_Callback lockCallback, void *context)
{
    // The frequency travels with the callback, so the receiver can tell which tune a lock belongs
    // to. A channel at 573,000,000 Hz fits an int easily.
    const NEXUS_CallbackDesc callback{lockCallback, context, int(frequency)};
    if (modulation == TVTunerModulation::ModulationVSB) {
        const NEXUS_FrontendVsbSettings settings = vsbSettings(frequency, callback);
        return accepted(NEXUS_Frontend_TuneVsb(m_frontend, &settings), "NEXUS_Frontend_TuneVsb");
    }
    if (modulation == TVTunerModulation::ModulationQAM) {
        const NEXUS_FrontendQamSettings settings = qamSettings(frequency, callback);
        return accepted(NEXUS_Frontend_TuneQam(m_frontend, &settings), "NEXUS_Frontend_TuneQam");
    }
    logError() << "Unsupported modulation" << int(modulation);
    return false;
}

std::optional<Demodulator::Status> Demodulator::status(Modulation modulation) const
{
    if (modulation == TVTunerModulation::ModulationVSB)
        return readStatus(m_frontend, NEXUS_Frontend_GetVsbStatus, "NEXUS_Frontend_GetVsbStatus");
    if (modulation == TVTunerModulation::ModulationQAM)
        return readStatus(m_frontend, NEXUS_Frontend_GetQamStatus, "NEXUS_Frontend_GetQamStatus");
    return {};
}

} // namespace velmo
