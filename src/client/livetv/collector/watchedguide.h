#pragma once

#include <basekit/worker.h>

#include <QVariantMap>

namespace velmo {

class ServiceList;
class StationVisit;
class TVTuner;

/// Has the tuner that shows a channel read at once what is on there now and next, and again whenever that may
/// have changed: the collector may take minutes to come round, and the parental lock waits for the answer.
/// Owned by the live-TV controller; any thread may call.
class WatchedGuide : public QObject {
    Q_OBJECT

public:
    explicit WatchedGuide(const ServiceList &services) : m_services(services) {}
    ~WatchedGuide() override { stop(); }

    /// The tuner is locked on its channel's frequency. It reads until the station has had the time to send
    /// what it tells of now, also where it is reading already.
    void read(const TVTuner &tuner);
    /// Returns when no tuner is used any more.
    void stop();

signals:
    // Emitted on a thread of its own.
    void programsAdded();
    /// The station has given these channels other programme numbers.
    void channelsMoved(uint frequency, const QVariantMap &programs);
    /// What the channel's station tells of the present has been stored, or it tells nothing. One that doesn't
    /// tell the time either has no guide.
    void answered(const QString &channelId, bool tellsTime);

private:
    using Clock = std::chrono::steady_clock;

    void beginVisit(const TVTuner &tuner, uint frequency);
    void visit(const TVTuner &tuner, uint frequency);

    const ServiceList &m_services;
    std::mutex m_mutex;
    /// That is being read; 0 for none.
    uint m_frequency = 0;
    Clock::time_point m_settled;
    StationVisit *m_visit = nullptr;
    Worker m_worker;
};

} // namespace velmo
