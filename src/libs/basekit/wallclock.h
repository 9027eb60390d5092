#pragma once

#include <QDateTime>
#include <QObject>

namespace velmo {

/// The time of day, for everything that depends on it; QML knows it as "WallClock". It is the system's clock
/// unless it has been replaced. Any thread may call. Time spans use a monotonic clock instead.
class WallClock : public QObject {
    Q_OBJECT
    Q_PROPERTY(bool lost READ isLost NOTIFY jumped)

public:
    /// Who may tell the time: each is believed more than those before it.
    enum class Source { Nobody, Station, Server };

    static WallClock *instance();

    /// In the local time zone.
    Q_INVOKABLE static QDateTime now();
    static qint64 msecsSinceEpoch();
    static qint64 secsSinceEpoch() { return msecsSinceEpoch() / 1000; }

    /// It has stood still, as in a power cut, and nobody has set it since.
    static bool isLost() { return isOlderThanThisProgram(now()); }
    /// Then the time has passed for sure.
    static bool isOlderThanThisProgram(const QDateTime &time);

    /// False when the system refuses, or somebody who is believed more has set it.
    static bool set(const QDateTime &time, Source source);
    /// Who has set it since this program started.
    static Source setBy();
    /// Puts a clock of this process's own in the system's place, which runs on from that time and can always
    /// be set. CLOCK_START=2031-03-09T06:59:00Z in the environment does so from the start.
    static void replace(const QDateTime &time);
    /// Goes back to the system's clock.
    static void restore();

signals:
    /// The clock has been set or replaced: timers that wait for a time of day must be started anew.
    void jumped();

private:
    WallClock() = default;
};

} // namespace velmo
