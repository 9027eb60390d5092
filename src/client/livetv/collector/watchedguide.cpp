#include "watchedguide.h"

#include "livetv/control/servicelist.h"
#include "livetv/tuner/tvtuner.h"
#include "stationvisit.h"

#include <algorithm>
#include <utility>

namespace velmo {

namespace {

/// The picture waits for it.
constexpr std::chrono::seconds patience{10};

/// So long after it has told of a change, a station may still send the old tables.
constexpr std::chrono::seconds settlingTime{5};

} // namespace

void WatchedGuide::read(const TVTuner &tuner)
{
    const std::lock_guard lock(m_mutex);
    m_settled = Clock::now() + settlingTime;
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
    const Clock::time_point begun = Clock::now();
    const bool canRead = visit.begin();
    bool tellsTime = false;
    if (canRead) {
        // The channels first, since the picture may already be another's.
        visit.readChannels();
        if (!visit.movedChannels().isEmpty())
            emit channelsMoved(frequency, visit.movedChannels());
        const std::optional<StationTime> time = visit.readTime();
        tellsTime = time && time->isPossible();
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
                emit answered(channel.virtualChannelId, tellsTime);
        }
    }
    const std::lock_guard lock(m_mutex);
    m_visit = nullptr;
    if (visit.isCancelled())
        return;
    if (canRead && begun < m_settled)
        beginVisit(tuner, frequency);
    else
        m_frequency = 0;
}

} // namespace velmo

#include "moc_watchedguide.cpp"
