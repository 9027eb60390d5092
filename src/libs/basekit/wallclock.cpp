/*
 * Tells the time either from the system or, once replaced, as the monotonic clock plus a fixed
 * lead. The lead is a single atomic number, so reading needs no mutex; setting and replacing hold
 * one, which keeps the time and the record of who set it in step. Both emit jumped() after
 * releasing it, so that a directly connected slot may set the clock again.
 */
#include "wallclock.h"

#include <QCoreApplication>
#include <QLocale>

#include <atomic>
#include <chrono>
#include <limits>
#include <mutex>
#include <sys/time.h>

namespace velmo {

namespace {

constexpr qint64 notReplaced = std::numeric_limits<qint64>::min();

qint64 monotonicMsecs()
{
    using namespace std::chrono;
    return duration_cast<milliseconds>(steady_clock::now().time_since_epoch()).count();
}

qint64 leadOf(const QDateTime &time)
{
    // Set to 1000000 when the monotonic clock shows 400000, the lead is 600000, and five seconds
    // later the time is 1005000. An invalid time means the system's clock, which is how restore()
    // works.
    return time.isValid() ? time.toMSecsSinceEpoch() - monotonicMsecs() : notReplaced;
}

/// How far the replacement is ahead of the monotonic clock.
std::atomic<qint64> &lead()
{
    static std::atomic lead(leadOf(QDateTime::fromString(qEnvironmentVariable("CLOCK_START"), Qt::ISODate)));
    return lead;
}

/// Changed with its mutex held.
struct {
    std::mutex mutex;
    std::atomic<WallClock::Source> source{WallClock::Source::Nobody};
} lastSet;

} // namespace

WallClock *WallClock::instance()
{
    static WallClock *const clock = [] {
        // Whichever thread asks first creates the object, so it is moved to the application's
        // thread.
        auto *clock = new WallClock;
        if (qApp)
            clock->moveToThread(qApp->thread());
        return clock;
    }();
    return clock;
}

QDateTime WallClock::now()
{
    return QDateTime::fromMSecsSinceEpoch(msecsSinceEpoch());
}

qint64 WallClock::msecsSinceEpoch()
{
    const qint64 ahead = lead();
    return ahead == notReplaced ? QDateTime::currentMSecsSinceEpoch() : monotonicMsecs() + ahead;
}

bool WallClock::isOlderThanThisProgram(const QDateTime &time)
{
    // By the clock of whoever built it, in whatever zone.
    static const QDate buildDay = QLocale::c().toDate(QString(__DATE__).simplified(), "MMM d yyyy");
    // The day of grace covers time zones that differ between builder and device.
    return time.date() < buildDay.addDays(-1);
}

WallClock::Source WallClock::setBy()
{
    return lastSet.source;
}

bool WallClock::set(const QDateTime &time, Source source)
{
    {
        const std::lock_guard lock(lastSet.mutex);
        const timeval value{time_t(time.toSecsSinceEpoch()), 0};
        // The same source may set the time again, but a Station can't overrule a Server.
        if (source < lastSet.source)
            return false;
        if (lead() != notReplaced)
            lead() = leadOf(time);
        else if (settimeofday(&value, nullptr) != 0)
            return false;
        lastSet.source = source;
    }
    emit instance()->jumped();
    return true;
}

void WallClock::replace(const QDateTime &time)
{
    {
        const std::lock_guard lock(lastSet.mutex);
        lead() = leadOf(time);
        lastSet.source = Source::Nobody;
    }
    emit instance()->jumped();
}

void WallClock::restore()
{
    replace({});
}

} // namespace velmo

#include "moc_wallclock.cpp"
