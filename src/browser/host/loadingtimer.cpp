/*
 * Times a load with two stopwatches, one for the whole and one for the quiet since the last
 * finish. A new start cancels only the quiet.
 */
#include "loadingtimer.h"

#include "log.h"

namespace velmo::browser {

using namespace std::chrono_literals;

void LoadingTimer::loadingStarted(Clock::time_point now)
{
    if (m_settle.isRunning())
        m_settle.stop();
    else
        m_load.start(now);
}

void LoadingTimer::loadingFinished(Clock::time_point now)
{
    if (m_load.isRunning())
        m_settle.start(now);
}

void LoadingTimer::showResult(Clock::time_point now)
{
    if (m_settle.value(now) < 2s)
        return;
    // With 5.3 s in all and 2.1 s of quiet, this prints 3.200.
    const long milliseconds = (m_load.value(now) - m_settle.value(now)) / 1ms;
    m_load.stop();
    m_settle.stop();
    LOG_RESULT("URL loaded in %ld.%03ld", milliseconds / 1000, milliseconds % 1000);
}

} // namespace velmo::browser
