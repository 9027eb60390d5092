/*
 * Turns the state changes of recordings into tuning requests and warnings. When a recording
 * starts, the tuner that reported it is sent to the recording's channel through TuneControl;
 * before that, a viewer who would lose the picture is warned by a signal. Ending works the other
 * way round: the playing tuner's request is cancelled and the end reported. Nothing is remembered
 * here, as each call asks the tuners anew.
 */
#include "recordingcontrol.h"

#include "tunecontrol.h"
#include "tunerset.h"

#include <basekit/logger.h>
#include <basekit/wallclock.h>

namespace velmo {

namespace {

/// With fewer seconds to go, a warning would come too late to act on.
constexpr qint64 shortestWarning = 10;

} // namespace

RecordingControl::RecordingControl(const TunerSet &tuners, TuneControl &tuning, QObject *parent)
    : QObject(parent), m_tuners(tuners), m_tuning(tuning)
{
    for (const TVTuner *tuner : tuners.all())
        connect(tuner, &TVTuner::recordStateChanged, this, &RecordingControl::recordStateChanged);
}

bool RecordingControl::isRecordConflict(const QString &channelId) const
{
    if (m_tuners.usesAdapter()) {
        logError() << "edta tuner, not handling recordings at the moment";
        return false;
    }
    // A missing tuner counts as free. If the tuners record channels A and B, asking for C is a
    // conflict, but asking for B is not.
    const auto busy = [&](const TVTuner *tuner) {
        return tuner && tuner->recording() && tuner->virtualId() != channelId;
    };
    return busy(m_tuners.find(0)) && busy(m_tuners.find(1));
}

void RecordingControl::endRecording(bool future)
{
    TVTuner *tuner = m_tuners.playing();
    if (!tuner) {
        logError() << "invalid playing tuner";
        return;
    }
    const QString recordId = (future ? tuner->futureRequest() : tuner->currentRequest()).recordId;
    if (recordId.isEmpty()) {
        logError() << "record request on tuner" << tuner->getID() << "is empty";
        return;
    }
    tuner->cancelRecording(recordId);
    // A future recording is reported with end time 0, a current one with the present second.
    emit reportEndRecording(recordId, future ? 0 : int(WallClock::secsSinceEpoch()));
}

void RecordingControl::recordStateChanged(int tunerId, const QString &recordId, int state)
{
    const TVTuner *tuner = m_tuners.require(tunerId);
    if (!tuner || state == RecordRequest::Ended)
        return;
    const RecordRequest recording = tuner->getRecordRequest(recordId);
    if (recording.recordId.isEmpty())
        logError() << "invalid record request id" << recordId;
    // Without a channel there is nothing to tune to or to compare with, so the change ends here.
    if (recording.virtualChannelId.isEmpty()) {
        logError() << "invalid virtual id channel";
        return;
    }

    if (state == RecordRequest::Started) {
        TuneRequest request{recording.virtualChannelId, tunerId};
        request.external = request.forRecording = true;
        m_tuning.pushTunerRequest(request);
        return;
    }
    const qint64 timeToStart = recording.start - WallClock::secsSinceEpoch();
    // Warns only if the tuner is playing another channel. With 60 seconds to go the signal carries
    // 60; with exactly 10 it isn't sent.
    if (timeToStart > shortestWarning && tuner->playing() && tuner->virtualId() != recording.virtualChannelId)
        emit recordPending(recordId, int(timeToStart));
}

} // namespace velmo

#include "moc_recordingcontrol.cpp"
