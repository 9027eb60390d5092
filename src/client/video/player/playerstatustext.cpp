/*
 * Formats one reading of the chip as text for the debug display. Between calls it keeps only a
 * timer and the last byte counts, from which the data rates come, so the same object has to serve
 * successive calls. Parts that are absent from the reading get no line.
 */
#include "playerstatustext.h"

#include "mediaclock.h"

#include <basekit/timeutils.h>

namespace velmo {

namespace {

QString timeOf(uint32_t pts)
{
    return TimeUtils::msToHMS(pts / MediaClock::ticksPerMs);
}

} // namespace

void PlayerStatusText::ByteRate::measure(quint64 newCount, qint64 elapsedMs)
{
    // A decoder that was started again counts from 0.
    if (newCount > count)
        perSecond = (newCount - count) * 1000.0 / elapsedMs;
    count = newCount;
}

QString PlayerStatusText::describe(const ChipStatus &status, quint64 duration, quint64 position)
{
    if (!m_sinceMeasured.isValid()) {
        m_sinceMeasured.start();
    } else if (m_sinceMeasured.hasExpired(1000)) {
        // The real time since the last measurement is used, not a flat second: 500000 more bytes
        // in 1250 ms make 400000 per second, shown as 3.05 Mbs.
        const qint64 elapsed = m_sinceMeasured.restart();
        // An absent decoder counts as 0, which resets the base for when it returns.
        m_video.measure(status.video ? status.video->numBytesDecoded : 0, elapsed);
        m_audio.measure(status.audio ? status.audio->numBytesDecoded : 0, elapsed);
    }

    QString text =
        QString("Duration:%1 Position:%2\n").arg(TimeUtils::msToHMS(duration), TimeUtils::msToHMS(position));
    if (const auto &video = status.video) {
        text += QString("Video: %1x%2 (%3x%4) pts %5 fifo %6% %7 Mbs\n")
                    .arg(video->source.width)
                    .arg(video->source.height)
                    .arg(video->display.width)
                    .arg(video->display.height)
                    .arg(timeOf(video->pts))
                    .arg(fifoFill(*video, 0))
                    .arg(m_video.perSecond * 8 / (1024 * 1024), 0, 'f', 2);
    }
    if (const auto &audio = status.audio) {
        text += QString("Audio: %1Hz pts %2 fifo %3% %4 Kbs\n")
                    .arg(audio->sampleRate)
                    .arg(timeOf(audio->pts))
                    .arg(fifoFill(*audio, 0))
                    .arg(m_audio.perSecond * 8 / 1024, 0, 'f', 0);
    }
    if (const auto &pump = status.playpump)
        text += QString("Playpump: buffer depth/size: %1/%2\n").arg(pump->fifoDepth).arg(pump->fifoSize);
    return text + "STC: " + timeOf(status.stc) + '\n';
}

} // namespace velmo
