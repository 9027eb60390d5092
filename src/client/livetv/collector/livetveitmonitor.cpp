#include "livetveitmonitor.h"

#include "livetv/control/servicelist.h"
#include "livetv/tuner/tvtuner.h"
#include "stationvisit.h"

#include <basekit/logger.h>
#include <basekit/wallclock.h>

namespace velmo {

using namespace std::chrono_literals;

namespace {

constexpr std::chrono::minutes visitPatience{5};

} // namespace

LiveTVEITMonitor::LiveTVEITMonitor(TVTuner *tuner, const ServiceList &services, QObject *parent)
    : QThread(parent), m_tuner(tuner), m_services(services)
{
    setObjectName("guide collector");
}

LiveTVEITMonitor::~LiveTVEITMonitor()
{
    close();
}

void LiveTVEITMonitor::startScanning()
{
    const std::lock_guard lock(m_mutex);
    logDebug() << "scanning" << m_scanning.load();
    if (!m_scanning.exchange(true))
        m_passes = 0;
    m_changed.notify_all();
}

void LiveTVEITMonitor::stopScanning()
{
    std::unique_lock lock(m_mutex);
    m_scanning = false;
    if (m_visit)
        m_visit->cancel();
    m_changed.wait(lock, [this] { return !m_inPass || m_scanning; });
    logDebug() << "scanner stopped";
}

void LiveTVEITMonitor::close()
{
    stopScanning();
    {
        const std::lock_guard lock(m_mutex);
        m_closing = true;
        m_changed.notify_all();
    }
    wait();
}

void LiveTVEITMonitor::run()
{
    std::unique_lock lock(m_mutex);
    for (;;) {
        m_changed.wait(lock, [this] { return m_scanning || m_closing; });
        if (m_closing)
            return;
        const uint number = m_passes++;
        m_inPass = true;
        lock.unlock();
        doScan(number);
        lock.lock();
        m_inPass = false;
        m_changed.notify_all();
        m_changed.wait_for(lock, 1s, [this] { return m_closing || m_passes == 0; });
    }
}

// All day long a pass begins every few seconds. What each has to say would push all else out of the log.
void LiveTVEITMonitor::doScan(uint number)
{
    if (!m_tuner) {
        logError() << "invalid tuner";
        return;
    }
    const QVector<quint32> frequencies = m_services.frequencies();
    if (frequencies.isEmpty() || !isTunerFree() || !tuneTo(frequencies[int(number % frequencies.size())]))
        return;
    StationVisit visit(*m_tuner, m_services, visitPatience);
    if (!visit.begin())
        return;
    setVisit(&visit);
    if (m_scanning)
        collect(visit);
    setVisit(nullptr);
}

bool LiveTVEITMonitor::isTunerFree() const
{
    return m_scanning && !m_tuner->playing() && !m_tuner->recording();
}

bool LiveTVEITMonitor::tuneTo(quint32 frequency)
{
    logTrace() << "scanning freq" << frequency;
    m_tuner->setVirtualId({});
    m_tuner->tune(frequency);
    m_tuner->waitForLock();
    const bool locked = m_tuner->locked(frequency);
    if (!locked)
        logError() << "lock to freq" << frequency << "failed";
    return locked;
}

void LiveTVEITMonitor::collect(StationVisit &visit)
{
    const std::optional<StationTime> stationTime = visit.readTime();
    if (!stationTime)
        return;
    const QDateTime time = QDateTime::fromSecsSinceEpoch(stationTime->utc());
    if (WallClock::isLost() && !WallClock::isOlderThanThisProgram(time)) {
        logInfo() << "the clock is lost, taking the station's time" << time.toString(Qt::ISODate);
        WallClock::set(time);
    }
    visit.readChannels();
    for (const Service &channel : visit.channels()) {
        if (visit.readPrograms(channel))
            emit programsAdded();
    }
}

void LiveTVEITMonitor::setVisit(StationVisit *visit)
{
    const std::lock_guard lock(m_mutex);
    m_visit = visit;
}

} // namespace velmo

#include "moc_livetveitmonitor.cpp"
