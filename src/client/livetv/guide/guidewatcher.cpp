/*
 * Gathers the events that can make the guide out of date into one signal, and offers a timer for
 * times of day. New rows pass through a short timer first, the other causes are told at once.
 */
#include "guidewatcher.h"

#include "application.h"
#include "livetv/channels/livetvchannelsdata.h"
#include "livetv/livetv.h"
#include "livetvservercomm.h"

#include <basekit/wallclock.h>

namespace velmo {

GuideWatcher::GuideWatcher(QObject *parent) : QObject(parent)
{
    const Application *app = Application::instance();
    m_burst.setSingleShot(true);
    m_burst.setInterval(250);
    connect(&m_burst, &QTimer::timeout, this, &GuideWatcher::changed);
    connect(app->liveTvServerCommAgent(), &LiveTvServerComm::newData, this, [this] {
        // A running timer isn't restarted, so that an unending burst is still told every 250 ms.
        if (!m_burst.isActive())
            m_burst.start();
    });
    // The parental lock opens with the answer, so that can't wait.
    connect(app->liveTV(), &LiveTV::guideAnswered, this, &GuideWatcher::changed);
    connect(app->liveTVChannels(), &LiveTvChannelsData::dataChanged, this, &GuideWatcher::changed);
    connect(WallClock::instance(), &WallClock::jumped, this, [this] {
        emit clockChanged();
        emit changed();
    });
}

Alarm::Alarm()
{
    setSingleShot(true);
    setTimerType(Qt::PreciseTimer);
}

void Alarm::ringAt(qint64 time)
{
    const qint64 wait = time * 1000 - WallClock::msecsSinceEpoch();
    // A timer takes an int of milliseconds, just under 25 days; a longer wait is cut to that.
    start(wait > 0 ? int(qMin<qint64>(wait, INT_MAX)) : 200);
}

} // namespace velmo

#include "moc_guidewatcher.cpp"
