/*
 * Goes round the stations on its own thread and gathers their times and programmes while the tuner
 * neither plays nor records. run() waits for startScanning() and then makes one pass after
 * another, each for one frequency: tune, read the time, then the channels and their programmes. A
 * station's visits are brief until one succeeds, so that the guide soon has something for each.
 * The mutex guards the current visit and the flags by which other threads start, stop and close
 * the work. The times heard go to m_clocks, whose verdict may set the wall clock.
 */
#include "livetveitmonitor.h"

#include "broadcasttime.h"
#include "livetv/control/servicelist.h"
#include "livetv/guide/livetvdatabase.h"
#include "livetv/tuner/tvtuner.h"
#include "stationvisit.h"

#include <basekit/logger.h>
#include <basekit/wallclock.h>

#include <utility>

namespace velmo {

using namespace std::chrono_literals;

namespace {

constexpr std::chrono::minutes visitPatience{5};

/// The present one, and the next where that becomes the present before the station's turn comes again.
unsigned tablesInBrief(const StationTime &time)
{
    constexpr qint64 longestRound = 10 * 60;
    // At 02:55 UTC, (10500 + 600) % 10800 is 300, so the next table is read too. At 01:00 it is
    // 4200, and one table will do.
    return (time.utc() + longestRound) % secondsPerTable < longestRound ? 2 : 1;
}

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
    // Only a start from rest begins a new round; a repeated call leaves the present one alone.
    if (!m_scanning.exchange(true))
        m_begins = true;
    m_changed.notify_all();
}

void LiveTVEITMonitor::stopScanning()
{
    std::unique_lock lock(m_mutex);
    m_scanning = false;
    // The visit is a local of doScan(), which must take this mutex to withdraw the pointer, so it
    // cannot vanish during the call.
    if (m_visit)
        m_visit->cancel();
    // Returns once the pass has ended, or when another thread has started the scanning again, as
    // the pass may then go on.
    m_changed.wait(lock, [this] { return !m_inPass || m_scanning; });
    logDebug() << "scanner stopped";
}

void LiveTVEITMonitor::close()
{
    stopScanning();
    {
        const std::lock_guard lock(m_mutex);
        // Set under the mutex, so that run() cannot miss it between testing its condition and
        // falling asleep.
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
        // The request is used up here, on the collector's thread, so the turn and the known
        // stations need no lock.
        if (std::exchange(m_begins, false)) {
            m_turn = 0;
            m_known.clear();
        }
        m_inPass = true;
        // A pass can take minutes, and stopScanning() needs the mutex to cut it short.
        lock.unlock();
        const auto pause = doScan() ? 100ms : 1000ms;
        lock.lock();
        m_inPass = false;
        m_changed.notify_all();
        m_changed.wait_for(lock, pause, [this] { return m_closing || m_begins; });
    }
}

// All day long a pass begins every few seconds. What each has to say would push all else out of the log.
bool LiveTVEITMonitor::doScan()
{
    if (!m_tuner) {
        logError() << "invalid tuner";
        return false;
    }
    const QVector<quint32> frequencies = m_services.frequencies();
    // The turn is not wrapped: with five frequencies it is 5 only after the first round. A busy
    // tuner leaves it there, and the signal then repeats.
    if (m_turn == uint(frequencies.size()))
        emit allAskedForTime();
    if (frequencies.isEmpty() || !isTunerFree())
        return false;
    const quint32 frequency = frequencies[int(m_turn++ % frequencies.size())];
    if (!tuneTo(frequency)) {
        // A failed lock still counts as an answer, or the hurry for the time might never end.
        hearTime(frequency, {});
        return isInHurry();
    }
    StationVisit visit(*m_tuner, frequency, m_services, visitPatience);
    if (!visit.begin())
        return false;
    // Published before m_scanning is tested: a stop that came too early to find the visit has
    // already cleared that flag.
    setVisit(&visit);
    const bool isBrief = !m_known.contains(frequency);
    // Unless another request has taken the tuner meanwhile.
    if (m_scanning && collect(visit, isBrief) && m_tuner->locked(frequency))
        m_known.insert(frequency);
    setVisit(nullptr);
    return isBrief;
}

bool LiveTVEITMonitor::isTunerFree() const
{
    return m_scanning && !m_tuner->playing() && !m_tuner->recording();
}

bool LiveTVEITMonitor::tuneTo(quint32 frequency)
{
    logTrace() << "scanning freq" << frequency;
    m_tuner->setVirtualId({});
    if (m_tuner->locked(frequency))
        return true;
    m_tuner->tune(frequency);
    m_tuner->waitForLock();
    const bool locked = m_tuner->locked(frequency);
    if (!locked)
        logError() << "lock to freq" << frequency << "failed";
    return locked;
}

bool LiveTVEITMonitor::collect(StationVisit &visit, bool isBrief)
{
    const std::optional<StationTime> time = visit.readTime();
    if (!m_scanning)
        return false;
    // An impossible time is passed on as none, but does not end the visit.
    hearTime(m_tuner->frequency(), time && time->isPossible() ? std::optional(time->utc()) : std::nullopt);
    // While the time is urgent, programmes wait and the next station is asked.
    if (!time || isInHurry())
        return false;
    visit.readChannels();
    if (!visit.movedChannels().isEmpty())
        emit channelsMoved(m_tuner->frequency(), visit.movedChannels());
    for (const Service &channel : visit.channels()) {
        if (isBrief ? visit.readFirstPrograms(channel, tablesInBrief(*time)) : visit.readPrograms(channel))
            emit programsAdded();
    }
    return true;
}

/// Without a clock, viewers wait for the stations' time; but not for ever where there is none.
bool LiveTVEITMonitor::isInHurry() const
{
    // With five frequencies the hurry ends after 20 answers, failed ones included.
    return WallClock::isLost() && m_timesHeard < 4 * m_services.frequencies().size();
}

/// A lost clock follows the stations, also when they think better of it, until a server tells the time.
void LiveTVEITMonitor::hearTime(quint32 frequency, std::optional<qint64> time)
{
    m_clocks.hear(frequency, time);
    // The station's time is recorded even when the clock was set by another source, which it must
    // not override.
    if (!WallClock::isLost() && WallClock::setBy() != WallClock::Source::Station)
        return;
    const QVector<quint32> frequencies = m_services.frequencies();
    const auto channelsOnAir = [](qint64 time) { return LiveTvDatabase::instance()->channelsOnAir(time); };
    ++m_timesHeard;
    // Meanwhile the tuner that shows a channel brings programmes into an empty guide.
    const bool hasToDecide = WallClock::isLost() && !isInHurry();
    const std::optional<qint64> agreed = m_clocks.now(frequencies, channelsOnAir, hasToDecide);
    if (!agreed || StationClocks::isSameTime(*agreed, WallClock::secsSinceEpoch()))
        return;
    const QDateTime now = QDateTime::fromSecsSinceEpoch(*agreed);
    logInfo() << "taking the stations' time" << now.toString(Qt::ISODate);
    WallClock::set(now, WallClock::Source::Station);
}

void LiveTVEITMonitor::setVisit(StationVisit *visit)
{
    const std::lock_guard lock(m_mutex);
    m_visit = visit;
}

} // namespace velmo

#include "moc_livetveitmonitor.cpp"
