/*
 * Lets the first code of a press through, the next after the repeat delay and later ones at the
 * repeat rate.
 */
#include "repeatfilter.h"

#include <QRegExp>
#include <QStringList>

namespace velmo {

namespace {

std::chrono::milliseconds option(const QString &options, const QString &name, int otherwise)
{
    // The whole option must match, so "repeat-rate=90x" is ignored and the default applies.
    QRegExp pattern(name + "=([0-9]+)", Qt::CaseInsensitive);
    const bool given = options.split(':', Qt::SkipEmptyParts).indexOf(pattern) >= 0;
    return std::chrono::milliseconds(given ? pattern.cap(1).toInt() : otherwise);
}

} // namespace

RepeatFilter::RepeatFilter(const QString &options)
    : m_repeatRate(option(options, "repeat-rate", 150)), m_repeatDelay(option(options, "repeat-delay", 250))
{
}

RepeatFilter::Verdict RepeatFilter::filter(quint32 code, Clock::time_point now)
{
    if (code != m_lastCode) {
        m_lastCode = code;
        // With the defaults, equal codes at 0, 100, 200, 300, 400 and 500 ms pass at 0, 300 and
        // 500.
        m_passCount = 0;
    } else if (now - m_lastTime < (m_passCount == 1 ? m_repeatDelay : m_repeatRate)) {
        return Dropped;
    }
    m_lastTime = now;
    return ++m_passCount == 1 ? NewPress : Repeat;
}

} // namespace velmo
