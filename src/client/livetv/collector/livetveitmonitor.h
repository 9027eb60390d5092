#pragma once

#include "stationclocks.h"

#include <QSet>
#include <QThread>
#include <QVariantMap>

#include <atomic>
#include <condition_variable>
#include <mutex>

namespace velmo {

class ServiceList;
class StationVisit;
class TVTuner;

/// The guide collector: takes the second tuner from station to station, one in each pass, and stores what
/// they announce in the guide database: what is on now at the first visit, which is brief, and the next
/// twelve hours at all later ones. Owned by the live-TV controller. The passes run on its own thread, once
/// that is started; any other thread may steer it.
class LiveTVEITMonitor : public QThread {
    Q_OBJECT

public:
    /// The tuner is null where the box has no second one.
    LiveTVEITMonitor(TVTuner *tuner, const ServiceList &services, QObject *parent = nullptr);
    ~LiveTVEITMonitor() override;

    /// Begins with the first frequency, unless it is collecting already.
    void startScanning();
    /// Returns when the tuner is free.
    void stopScanning();
    /// Stops, and ends the thread.
    void close();

signals:
    // Emitted on the collector's thread.
    /// A channel has new programmes.
    void programsAdded();
    /// A station has given these channels other programme numbers.
    void channelsMoved(uint frequency, const QVariantMap &programs);
    /// Every station has been asked for the time since it was last started. A clock that is still lost may
    /// stay so.
    void allAskedForTime();

private:
    void run() override;
    /// Tells whether the next station is to follow at once.
    bool doScan();
    bool isTunerFree() const;
    bool tuneTo(quint32 frequency);
    /// Tells whether it got as far as the programmes.
    bool collect(StationVisit &visit, bool isBrief);
    bool isInHurry() const;
    void hearTime(quint32 frequency, std::optional<qint64> time);
    void setVisit(StationVisit *visit);

    TVTuner *const m_tuner;
    const ServiceList &m_services;
    StationClocks m_clocks;
    int m_timesHeard = 0;
    /// Counts the stations since it was last started.
    uint m_turn = 0;
    /// Those whose present has been read since then.
    QSet<quint32> m_known;

    std::mutex m_mutex;
    std::condition_variable m_changed;
    /// Changed with the mutex held.
    std::atomic<bool> m_scanning{false};
    bool m_closing = false;
    bool m_begins = false;
    bool m_inPass = false;
    StationVisit *m_visit = nullptr;
};

} // namespace velmo
