/*
 * Judges fill levels: a stall needs every FIFO in use to be empty, while playing on needs the
 * playpump, or else the fuller decoder, above a threshold that rises with quick stalls.
 */
#include "bufferingrule.h"

#include <basekit/logger.h>

namespace velmo {

bool BufferingRule::isStarved(const Fill &fill)
{
    // An empty optional ranks below 0, so with neither decoder in use the comparison fails and
    // nothing counts as starved.
    return qMax(fill.video, fill.audio) == 0u && fill.playpump.value_or(0) == 0;
}

bool BufferingRule::isFilled(const Fill &fill) const
{
    return fill.playpump.value_or(qMax(fill.video, fill.audio).value_or(100)) > m_threshold;
}

void BufferingRule::noteStall(Clock::time_point now)
{
    if (now - m_lastStall < std::chrono::seconds(1)) {
        // From 50 the steps are 65, 80, 95 and then 99; at 100 a full FIFO could no longer exceed
        // the threshold.
        m_threshold = qMin(m_threshold + 15, 99u);
        logDebug() << "Increasing threshold to" << m_threshold;
    }
    m_lastStall = now;
}

} // namespace velmo
