#include "watchedguide.h"

#include "broadcasttime.h"
#include "livetv/control/servicelist.h"
#include "livetv/tuner/tvtuner.h"
#include "stationvisit.h"

#include <basekit/wallclock.h>

#include <algorithm>
#include <utility>

namespace velmo {

namespace {

/// The picture waits for it.
constexpr std::chrono::seconds patience{10};

/// Whether the stations' tables may have moved up since, not all at the very second.
bool haveTablesMoved(qint64 since)
{
    constexpr qint64 margin = 10;
    return (since - margin) / secondsPerTable != (WallClock::secsSinceEpoch() + margin) / secondsPerTable;
}

} // namespace

void WatchedGuide::read(const TVTuner &tuner)
{
    const std::lock_guard lock(m_mutex);
    const uint frequency = tuner.frequency();
    if (std::exchange(m_frequency, frequency) == frequency)
        return;
    if (m_visit)
        m_visit->cancel();
    beginVisit(tuner, frequency);
}

void WatchedGuide::beginVisit(const TVTuner &tuner, uint frequency)
{
    m_worker.runNewest("visit", [this, &tuner, frequency] { visit(tuner, frequency); });
}

void WatchedGuide::stop()
{
    {
        const std::lock_guard lock(m_mutex);
        m_frequency = 0;
        if (m_visit)
            m_visit->cancel();
    }
    m_worker.waitUntilIdle();
}

void WatchedGuide::visit(const TVTuner &tuner, uint frequency)
{
    StationVisit visit(tuner, frequency, m_services, patience);
    {
        const std::lock_guard lock(m_mutex);
        if (m_frequency != frequency)
            return;
        m_visit = &visit;
    }
    const qint64 begun = WallClock::secsSinceEpoch();
    const bool canRead = visit.begin();
    if (canRead) {
        // The channels first, since the picture may already be another's.
        visit.readChannels();
        if (!visit.movedChannels().isEmpty())
            emit channelsMoved(frequency, visit.movedChannels());
        visit.readTime();
    }
    std::vector<Service> channels = visit.channels();
    std::stable_partition(channels.begin(), channels.end(), [&](const Service &channel) {
        return channel.virtualChannelId == tuner.virtualId();
    });
    // The second table is for those who watch on when the tables move up.
    for (const unsigned tables : {1, 2}) {
        for (const Service &channel : channels) {
            if (visit.readFirstPrograms(channel, tables))
                emit programsAdded();
            if (tables == 1 && !visit.isCancelled() && tuner.locked(frequency))
                emit answered(channel.virtualChannelId);
        }
    }
    const std::lock_guard lock(m_mutex);
    m_visit = nullptr;
    if (visit.isCancelled())
        return;
    // The first table may have been the old one, and the second already the one after the next.
    if (canRead && haveTablesMoved(begun))
        beginVisit(tuner, frequency);
    else
        m_frequency = 0;
}

} // namespace velmo

#include "moc_watchedguide.cpp"
