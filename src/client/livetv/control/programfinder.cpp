#include "programfinder.h"

#include "livetv/collector/watchedguide.h"
#include "servicelist.h"
#include "tunerset.h"

#include <basekit/logger.h>

#include <utility>

namespace velmo {

ProgramFinder::ProgramFinder(const TunerHost &host, const TunerSet &tuners, const ServiceList &services,
                             WatchedGuide &guide, QObject *parent)
    : QObject(parent), m_host(host), m_tuners(tuners), m_services(services), m_guide(guide)
{
}

void ProgramFinder::await(const TVTuner &tuner)
{
    if (tuner.playing())
        m_awaited = true;
}

void ProgramFinder::look(TVTuner &tuner)
{
    const auto channel = watchedChannel(tuner);
    const Transponder tuned = tuner.transponder();
    // A map from an earlier visit serves until it has been read anew.
    if (const Service *known = channel ? tuned.find(channel->programNumber) : nullptr;
        known && known->videoPid != 0)
        announce(tuner, known->programNumber, known->pmtScanned);
    tuner.follow(m_services.programsOn(tuned.frequency));
    if (channel)
        m_guide.read(tuner);
}

void ProgramFinder::onTunerLocked(int tunerId, bool locked, uint frequency)
{
    // Reports that were on their way when a scan began still arrive, while its workers have the tuners.
    TVTuner *tuner = m_host.scanRunning() ? nullptr : m_tuners.require(tunerId);
    // Tuner 1 is the guide collector's for as long as it neither plays nor records.
    if (!tuner || (tunerId == 1 && !tuner->playing() && !tuner->recording()))
        return;
    // A station that was gone may come back with other maps of the same version.
    tuner->follow({});
    if (!locked)
        return;
    if (tuner->frequency() == frequency)
        look(*tuner);
    else
        logWarning() << "tuner" << tunerId << "frequency" << tuner->frequency()
                     << "is different then lock frequency" << frequency;
}

void ProgramFinder::onProgramScanned(int tunerId, uint program)
{
    TVTuner *tuner = m_tuners.require(tunerId);
    if (!tuner)
        return;
    tuner->record();
    const auto channel = watchedChannel(*tuner);
    const bool isWatched = channel && channel->programNumber == program;
    // With new maps, the station may have given this number to another channel.
    if (isWatched && !m_awaited)
        m_guide.read(*tuner);
    if (m_tuners.usesAdapter() ? tuner->playing() : isWatched)
        announce(*tuner, program, true);
}

void ProgramFinder::onProgramGone(int tunerId, uint program)
{
    const TVTuner *tuner = m_tuners.require(tunerId);
    const auto channel = tuner ? watchedChannel(*tuner) : nullptr;
    if (!channel || channel->programNumber != program)
        return;
    m_guide.read(*tuner);
    m_awaited = true;
    emit channelLost(tuner->virtualId());
}

void ProgramFinder::onGuideChanged(int tunerId)
{
    const TVTuner *tuner = m_tuners.require(tunerId);
    if (tuner && watchedChannel(*tuner))
        m_guide.read(*tuner);
}

std::shared_ptr<const Service> ProgramFinder::watchedChannel(const TVTuner &tuner) const
{
    const auto channel = tuner.playing() ? m_services.find(tuner.virtualId()) : nullptr;
    return channel && channel->frequency == tuner.frequency() ? channel : nullptr;
}

void ProgramFinder::announce(const TVTuner &tuner, uint program, bool found)
{
    emit playingProgramChanged(tuner.getID(), program);
    if (found && (std::exchange(m_awaited, false) || m_tuners.usesAdapter()))
        emit channelFound(tuner.virtualId());
}

} // namespace velmo

#include "moc_programfinder.cpp"
