#pragma once

#include <QMap>
#include <QVector>

#include <functional>
#include <optional>

namespace velmo {

/// Finds the time from the clocks of stations, of which any may be wrong. Times are in seconds since 1970.
/// Used by one thread.
class StationClocks {
public:
    /// To the minute.
    static bool isSameTime(qint64 a, qint64 b) { return qAbs(a - b) <= 60; }

    /// What the station says now; nothing when it told no time.
    void hear(quint32 frequency, std::optional<qint64> time);

    /// What most of these stations say; of several such times, the one at which more channels have a
    /// programme in the guide. Nothing until two agree, or all have been asked; and nothing where the guide
    /// can't decide, unless this has to.
    std::optional<qint64> now(const QVector<quint32> &frequencies,
                              const std::function<int(qint64 time)> &channelsOnAir, bool hasToDecide) const;

private:
    /// How far each is ahead of the monotonic clock.
    QMap<quint32, std::optional<qint64>> m_leads;
};

} // namespace velmo
