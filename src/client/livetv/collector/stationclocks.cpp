/*
 * Keeps each station's clock as its lead over the monotonic clock, so that a time heard once goes
 * on running even if the system clock is set, and elects the present from these by the number of
 * stations that agree and then by the guide.
 */
#include "stationclocks.h"

#include <algorithm>
#include <chrono>

namespace velmo {

namespace {

qint64 monotonicSeconds()
{
    using namespace std::chrono;
    return duration_cast<seconds>(steady_clock::now().time_since_epoch()).count();
}

} // namespace

void StationClocks::hear(quint32 frequency, std::optional<qint64> time)
{
    // An empty lead is stored as well: it marks the station as asked, which now() needs to know.
    m_leads[frequency] = time ? std::optional(*time - monotonicSeconds()) : std::nullopt;
}

std::optional<qint64> StationClocks::now(const QVector<quint32> &frequencies,
                                         const std::function<int(qint64)> &channelsOnAir,
                                         bool hasToDecide) const
{
    QVector<qint64> times;
    bool allAsked = true;
    for (const quint32 frequency : frequencies) {
        if (const std::optional<qint64> lead = m_leads.value(frequency))
            times << *lead + monotonicSeconds();
        allAsked &= m_leads.contains(frequency);
    }

    std::optional<qint64> best;
    // The least that a time needs: one station, itself, when all have been asked, otherwise two.
    std::pair<qint64, int> mostSupport{allAsked ? 1 : 2, 0};
    bool isUndecided = false;
    for (const qint64 time : qAsConst(times)) {
        const qint64 stations =
            std::count_if(times.begin(), times.end(), [&](qint64 other) { return isSameTime(other, time); });
        const std::pair support(stations, channelsOnAir(time));
        if (support < mostSupport)
            continue;
        // A tie leaves things open only between times more than a minute apart. Later ties keep it
        // open, and greater support settles it.
        isUndecided = best && support == mostSupport && (isUndecided || !isSameTime(time, *best));
        if (!best || support > mostSupport)
            best = time;
        mostSupport = support;
    }
    return isUndecided && !hasToDecide ? std::nullopt : best;
}

} // namespace velmo
