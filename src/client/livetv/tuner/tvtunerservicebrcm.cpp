/*
 * Runs one tuner on the Nexus platform: tuner chip and demodulator receive, a parser band takes in
 * the stream, and a record pump feeds the ZuvadAR recorder. init() must succeed before start(),
 * which opens the band and the pump that scans and recordings need. Tuning swaps the programme
 * list for the one remembered for the new frequency. From that list record() picks programmes and
 * routes their PIDs to the pump.
 */
#include "tvtunerservicebrcm.h"

#include "settings/localsettings.h"
#include "tvtuner.h"

#include <basekit/logger.h>
#include <nexus/parserband.h>
#include <nexus/platform.h>

namespace velmo {

// The condition given to m_zuvadAR holds references to host and settings, so both must outlive
// this object.
TVTunerServiceBrcm::TVTunerServiceBrcm(int tunerId, const TunerHost &host, const LocalSettings &settings)
    : FilteringTunerService(tunerId, host), m_tuner(tunerId), m_zuvadAR([&host, &settings] {
          return host.zuvadARStarted() && !host.scanRunning() && settings.zuvadAREnabled();
      })
{
}

TVTunerServiceBrcm::~TVTunerServiceBrcm()
{
    stop();
}

bool TVTunerServiceBrcm::hasFrontendInterface()
{
    NEXUS_PlatformConfiguration configuration;
    NEXUS_Platform_GetConfiguration(&configuration);
    return configuration.frontend[0];
}

bool TVTunerServiceBrcm::init()
{
    logInfo() << "Module" << getID();
    if (getID() >= 3) {
        logError() << "invalid frontend id" << getID();
        return false;
    }
    if (!m_tuner.init()) {
        logError() << Q_FUNC_INFO << "init failed";
        return false;
    }
    if (!m_demodulator.acquire(uint(getID()))) {
        logError() << "frontend" << getID() << "is NULL";
        return false;
    }
    m_tunerType = TVTuner::TypeATSC;
    return true;
}

// May be called again, as it opens only what is not open yet. A missing record pump is no failure:
// the tuner still starts.
bool TVTunerServiceBrcm::start()
{
    if (!m_demodulator.acquired()) {
        logDebug() << Q_FUNC_INFO << "invalid frontend";
        return false;
    }
    if (m_parseband == -1 && !openParserBand())
        return false;
    if (!m_recpump)
        openRecordPump();
    logInfo() << "Tuner" << getID() << "started";
    return true;
}

bool TVTunerServiceBrcm::openParserBand()
{
    // Gives each tuner an even band number: tuner 0 gets 2, tuner 1 gets 4 and tuner 2 gets 6.
    const uint index = 2 * uint(getID() + 1);
    const NEXUS_ParserBand band = NEXUS_ParserBand_Open(index);
    if (band == NEXUS_ParserBand_eInvalid) {
        logError() << Q_FUNC_INFO << "failed to open play parser band " << index;
        return false;
    }
    NEXUS_ParserBandSettings settings;
    NEXUS_ParserBand_GetSettings(band, &settings);
    settings.sourceType = NEXUS_ParserBandSourceType_eInputBand;
    settings.inputBand = m_demodulator.inputBand();
    settings.transportType = NEXUS_TransportType_eTs;
    settings.allPass = false;
    settings.acceptNullPackets = true;
    settings.continuityCountEnabled = true;
    NEXUS_ParserBand_SetSettings(band, &settings);
    // Published only after the settings are applied, since other methods take any value but -1 for
    // a band that is ready.
    m_parseband = int(band);
    return true;
}

void TVTunerServiceBrcm::openRecordPump()
{
    NEXUS_RecpumpOpenSettings settings;
    NEXUS_Recpump_GetDefaultOpenSettings(&settings);
    settings.data.bufferSize *= 2;
    settings.index.bufferSize *= 2;
    settings.data.dataReadyThreshold = 200 * settings.data.atomSize;
    m_recpump = NEXUS_Recpump_Open(NEXUS_ANY_ID, &settings);
    if (!m_recpump)
        logWarning() << Q_FUNC_INFO << "m_recpump is null on tuner" << getID();
}

// Users go before what they use: the recorder before the pump it was given, the maps and the scan
// session before the parser band their PID channels are opened on. Handles are swapped for null or
// -1 as they are closed, so a second call, such as the destructor's, does not close them twice.
bool TVTunerServiceBrcm::stop()
{
    m_demodulator.release();
    m_zuvadAR.stop();
    m_maps.reset();
    removeScanSession();
    if (m_recpump)
        NEXUS_Recpump_Close(std::exchange(m_recpump, nullptr));
    if (const int band = m_parseband.exchange(-1); band != -1)
        NEXUS_ParserBand_Close(NEXUS_ParserBand(band));
    return true;
}

bool TVTunerServiceBrcm::stopTune()
{
    logDebug() << Q_FUNC_INFO;
    return true;
}

void TVTunerServiceBrcm::tune(uint frequency)
{
    logTrace() << "tuner" << getID() << "to freq" << frequency;
    if (frequency == 0)
        logError() << Q_FUNC_INFO << "invalid freq - 0";
    else if (!retune(frequency))
        setTunerLocked(false, frequency);
}

bool TVTunerServiceBrcm::retune(uint frequency)
{
    const std::lock_guard lock(m_tuneMutex);
    // Leaves the programmes and the lock report as they are, so waiting for a lock that was
    // already reported returns at once.
    if (frontendTuned(frequency)) {
        logInfo() << "Tuner" << getID() << "frontend already tuned to freq" << frequency;
        return true;
    }
    const Transponder before = currentTransponder();
    // Programmes survive a change of frequency and are restored on return; a first visit starts
    // with an empty list. Their maps may have changed meanwhile, so pmtScanned is cleared and
    // record() passes them over until it is set again.
    m_remembered[before.frequency] = before.services;
    std::vector<Service> &services = m_remembered[frequency];
    for (Service &service : services)
        service.pmtScanned = false;
    resetTransponder(frequency, services);
    m_zuvadAR.stopRecording();

    const TVTunerModulation::Modulation wanted = modulation();
    const bool vsb = wanted == TVTunerModulation::ModulationVSB;
    logDebug() << (vsb ? "VSB" : "QAM") << "Tuning on tuner" << getID() << "to freq" << frequency;
    // The chip is set to QAM for anything but VSB, an unknown modulation included, while the
    // demodulator is given the modulation as it is.
    m_tuner.tune(vsb ? TvTunerMxl603::Vsb : TvTunerMxl603::Qam, frequency, 6'000'000);
    return m_demodulator.tune(wanted, frequency, lockCallback, this) && m_tuner.tuned(frequency);
}

// The context is the service that retune() passed. The lock is read afresh from the hardware, so a
// call for a frequency that has been left reports false.
void TVTunerServiceBrcm::lockCallback(void *context, int frequency)
{
    auto &service = *static_cast<TVTunerServiceBrcm *>(context);
    const bool locked = service.frontendLocked(uint(frequency));
    service.setTunerLocked(locked, uint(frequency));
    if (service.m_host.scanRunning())
        logDebug() << "lock" << locked << "received on tuner" << service.getID() << "on frequency"
                   << frequency;
}

uint TVTunerServiceBrcm::frequency()
{
    const auto status = m_demodulator.status(modulation());
    return status ? status->frequency : 0;
}

bool TVTunerServiceBrcm::frontendTuned(uint frequency)
{
    // The parameter hides the method of the same name, hence the explicit this.
    return this->frequency() == frequency && tunerTuned(frequency);
}

bool TVTunerServiceBrcm::frontendLocked(uint frequency)
{
    const auto status = m_demodulator.status(modulation());
    return status && status->fecLock && status->frequency == frequency && tunerTuned(frequency);
}

void TVTunerServiceBrcm::updateStatus()
{
    m_tuner.monitor();
    const TVTunerModulation::Modulation current = modulation();
    QString text;
    if (current == TVTunerModulation::ModulationQAM || current == TVTunerModulation::ModulationVSB) {
        const auto status = m_demodulator.status(current);
        // Without a status, the level and the text of the last measurement stay.
        if (!status)
            return;
        m_signalLevel = status->fecLock && tunerTuned(currentTransponder().frequency) ? 100 : 0;
        text = QString("rx %1 snr %2 fAgc %3 fecC %4 fecUn %5 intAgc %6 reacquired %7")
                   .arg(double(m_tuner.rxPower()))
                   .arg(status->snrEstimate / 100.0)
                   .arg(status->ifAgcLevel)
                   .arg(status->fecCorrected)
                   .arg(status->fecUncorrected)
                   .arg(status->intAgcLevel)
                   .arg(status->reacquireCount);
    }
    setStatusString(
        text + QString("\nZuvadAR: %1 Data: %2").arg(int(m_zuvadAR.recording())).arg(m_zuvadAR.bytesRead()));
}

// The caller owns the channel and gives it back through closePidChannel(). The parser band must be
// open, which createScanSession() checks for scans.
NEXUS_PidChannelHandle TVTunerServiceBrcm::getPidChannel(int pid)
{
    return NEXUS_PidChannel_Open(NEXUS_ParserBand(m_parseband.load()), uint16_t(pid), nullptr);
}

void TVTunerServiceBrcm::closePidChannel(NEXUS_PidChannelHandle channel)
{
    NEXUS_PidChannel_Close(channel);
}

bool TVTunerServiceBrcm::createScanSession(std::chrono::milliseconds timeout)
{
    if (!m_demodulator.acquired() || m_parseband == -1) {
        logError() << (m_demodulator.acquired() ? "No parserband" : "No frontend");
        return false;
    }
    return FilteringTunerService::createScanSession(timeout);
}

// Asking again for the same programmes in the same order changes nothing; {3, 5} after {5, 3}
// starts afresh. The scan settings double as the record of what is followed, which readMaps()
// checks against the current frequency.
void TVTunerServiceBrcm::follow(const QVector<uint> &programs)
{
    const uint frequency = currentTransponder().frequency;
    if (m_maps && m_scanSettings.frequency == frequency && m_scanSettings.programs == programs)
        return;
    m_maps.reset();
    removeAllFilters();
    if (programs.isEmpty())
        return;
    m_scanSettings = {frequency, programs, false, false};
    // Only passes the news on, because the maps belong to the thread that calls readMaps(). It
    // captures nothing, as Nexus takes a plain function pointer, and gets the service as its
    // context.
    const auto announce = [](void *service, int) {
        emit static_cast<TVTunerServiceBrcm *>(service)->mapsArrived();
    };
    m_maps.emplace(*this, NEXUS_CallbackDesc{announce, this});
}

void TVTunerServiceBrcm::readMaps()
{
    // A retune may come from any thread and so leaves m_maps alone; maps of the old frequency are
    // dropped here, on their own thread.
    if (m_maps && m_scanSettings.frequency != currentTransponder().frequency)
        m_maps.reset();
    if (m_maps)
        m_maps->read();
}

// Hands over the record pump, so start() has to come first. False only lowers the flag that
// record() checks.
bool TVTunerServiceBrcm::startZuvadAR(bool start)
{
    logDebug() << "tuner:" << getID() << "using cloud tv:" << start;
    m_zuvadARStarted = start;
    if (start && !m_zuvadAR.init(getID(), m_recpump)) {
        logError() << Q_FUNC_INFO << "starting cloud tv for tuner" << getID() << "failed";
        return false;
    }
    return true;
}

void TVTunerServiceBrcm::record()
{
    if (!m_zuvadARStarted || m_host.scanRunning())
        return;
    const Transponder tuned = currentTransponder();
    for (const Service &service : tuned.services) {
        // Without a scanned map the PIDs to record are not known yet.
        if (service.pmtScanned && m_host.recordable(tuned.frequency, service.programNumber))
            recordProgram(service.programNumber);
    }
}

void TVTunerServiceBrcm::recordProgram(uint programNumber)
{
    const Transponder tuned = currentTransponder();
    if (tuned.services.empty()) {
        logError() << Q_FUNC_INFO << "no services available";
        return;
    }
    // The list may have changed since the caller took its copy, so the programme is looked up
    // again.
    const std::optional<Service> service = getService(programNumber);
    if (!service) {
        logError() << Q_FUNC_INFO << "invalid program id" << programNumber;
        return;
    }
    logDebug() << "recording program" << programNumber << "on freq" << service->frequency;

    const auto route = [this](FilterType type, uint program, uint pid) {
        addFilter(type, program, pid, true, false);
    };
    route(FilterVideo, programNumber, service->videoPid);
    if (service->audioChannels.empty())
        logError() << "No audio channels!!!";
    else
        route(FilterAudio, programNumber, uint(service->audioChannels.begin()->first));
    // The tables go to the pump along with the streams, so that the recording describes its own
    // programmes. PAT and PSIP belong to the whole frequency and therefore carry programme 0.
    route(FilterPMT, programNumber, service->pmtPid);
    route(FilterPAT, 0, patPid);
    route(FilterPSIP, 0, psipPid);
    // Comes last, when the filters for the programme have been requested.
    m_zuvadAR.startRecording(tuned.frequency);
}

} // namespace velmo
