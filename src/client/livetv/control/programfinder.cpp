#include "programfinder.h"

#include "servicelist.h"
#include "tunerset.h"

#include <basekit/logger.h>

namespace velmo {

ProgramFinder::ProgramFinder(const TunerHost &host, const TunerSet &tuners, const ServiceList &services,
                             QObject *parent)
    : QObject(parent), m_host(host), m_tuners(tuners), m_services(services)
{
}

void ProgramFinder::await(const TVTuner &tuner)
{
    if (tuner.playing())
        m_awaited = true;
}

void ProgramFinder::announce(TVTuner &tuner, uint program)
{
    if (m_tuners.usesAdapter() || tuner.transponder().scanned(program))
        onProgramScanned(tuner.getID(), program);
    else
        readMaps(tuner);
}

void ProgramFinder::interrupt()
{
    const std::lock_guard lock(m_readingMutex);
    if (m_reading)
        m_reading->stopTransponderScan();
}

void ProgramFinder::onTunerLocked(int tunerId, bool locked, uint frequency)
{
    TVTuner *tuner = locked ? m_tuners.require(tunerId) : nullptr;
    // Tuner 1 is the guide collector's for as long as it neither plays nor records.
    if (!tuner || (tunerId == 1 && !tuner->playing() && !tuner->recording()))
        return;
    if (tuner->frequency() == frequency)
        readMaps(*tuner);
    else
        logWarning() << "tuner" << tunerId << "frequency" << tuner->frequency()
                     << "is different then lock frequency" << frequency;
}

void ProgramFinder::onProgramScanned(int tunerId, uint program)
{
    const TVTuner *tuner = m_tuners.require(tunerId);
    if (!tuner || !tuner->playing())
        return;
    const auto service = m_services.find(tuner->virtualId());
    if (m_tuners.usesAdapter() || (m_awaited && service && service->programNumber == program)) {
        m_awaited = false;
        emit playingProgramChanged(tunerId, program);
    }
}

void ProgramFinder::onSignalMeasured(int tunerId)
{
    TVTuner *tuner = m_tuners.find(tunerId);
    if (!m_awaited || m_tuners.usesAdapter() || !tuner || !tuner->playing())
        return;
    if (const auto service = m_services.find(tuner->virtualId());
        service && tuner->locked(service->frequency))
        announce(*tuner, service->programNumber);
}

void ProgramFinder::readMaps(TVTuner &tuner)
{
    // Reports that were on their way when a scan began still arrive, while its workers have the tuners.
    if (m_host.scanRunning())
        return;

    ScanSettings settings;
    settings.frequency = tuner.frequency();
    settings.scanVct = false;
    const Transponder known = tuner.transponder();
    for (const uint program : m_services.programsOn(settings.frequency)) {
        if (!known.scanned(program))
            settings.programs << program;
    }
    if (settings.programs.isEmpty())
        return;

    setReading(&tuner);
    tuner.scan(settings);
    setReading(nullptr);
    if (!tuner.transponder().services.empty())
        tuner.record();
}

void ProgramFinder::setReading(TVTuner *tuner)
{
    const std::lock_guard lock(m_readingMutex);
    m_reading = tuner;
}

} // namespace velmo
