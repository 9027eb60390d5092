/*
 * Moves a tuner's recording requests through their life by the wall clock. The current and the
 * future request share m_mutex: setRecordRequest() fills one of the two slots, and
 * scanRecordings() advances both, unless a channel scan is running. A future request moves into
 * the current slot once its start has passed. State changes are emitted after the mutex is
 * released, so receivers may call back into the request methods.
 */
#include "tvtuner.h"

#include <basekit/logger.h>
#include <basekit/wallclock.h>

namespace velmo {

namespace {

/// How many seconds before its start a recording is announced.
constexpr uint notice = 30;

uint secondsNow()
{
    return uint(WallClock::secsSinceEpoch());
}

} // namespace

void TVTuner::record()
{
    logDebug() << Q_FUNC_INFO;
    if (m_service)
        m_service->record();
}

void TVTuner::setRecording(bool recording)
{
    if (m_recording.exchange(recording) != recording)
        logDebug() << "tuner" << getID() << "recording" << recording;
}

// Sorts by time: at 1000, a request for 990 to 2000 becomes the current one, one that starts at
// 1000 or later the future one, and one that ends at 1000 is dropped. Nothing is announced here;
// that is left to scanRecordings().
void TVTuner::setRecordRequest(const RecordRequest &request)
{
    const uint now = secondsNow();
    const std::lock_guard lock(m_mutex);
    if (request.tunerId != getID()) {
        logError() << "request tuner id" << request.tunerId << "is different than tuner id" << getID();
    } else if (now >= request.end) {
        logDebug() << "record request has ended. now" << now << "show end" << request.end;
    } else if (request.start < now) {
        logDebug() << "set request as current";
        m_currentRequest = request;
    } else {
        logDebug() << "set request as future";
        m_futureRequest = request;
    }
}

RecordRequest TVTuner::getRecordRequest(const QString &recordId) const
{
    const std::lock_guard lock(m_mutex);
    if (m_currentRequest.recordId == recordId)
        return m_currentRequest;
    return m_futureRequest.recordId == recordId ? m_futureRequest : RecordRequest();
}

RecordRequest TVTuner::currentRequest() const
{
    const std::lock_guard lock(m_mutex);
    return m_currentRequest;
}

RecordRequest TVTuner::futureRequest() const
{
    const std::lock_guard lock(m_mutex);
    return m_futureRequest;
}

// Moves the end to now instead of emptying the slot, so that scanRecordings() can still report it.
// A current request cancelled at 1000 counts as ended from 1001 on, because its end must lie
// before now.
void TVTuner::cancelRecording(const QString &recordId)
{
    logDebug() << "tuner" << getID() << "cancel recording";
    const uint now = secondsNow();
    const std::lock_guard lock(m_mutex);
    if (m_currentRequest.recordId == recordId)
        m_currentRequest.end = now;
    else if (m_futureRequest.recordId == recordId)
        m_futureRequest.end = now;
    else
        logError() << "unknown recording id" << recordId;
}

void TVTuner::scanRecordings()
{
    if (m_host.scanRunning())
        return;
    const uint now = secondsNow();
    if (const auto report = advanceCurrentRequest(now)) {
        emit recordStateChanged(getID(), report->recordId, report->state);
        // Only now, since whoever hears of the end looks the request up.
        const std::lock_guard lock(m_mutex);
        // The mutex was free during the signal, so a new request may have taken the slot and must
        // not be wiped.
        if (report->state == RecordRequest::Ended && m_currentRequest.recordId == report->recordId)
            m_currentRequest = {};
    }
    if (const auto report = advanceFutureRequest(now))
        emit recordStateChanged(getID(), report->recordId, report->state);
}

std::optional<TVTuner::RecordReport> TVTuner::advanceCurrentRequest(uint now)
{
    const std::lock_guard lock(m_mutex);
    RecordRequest &request = m_currentRequest;
    if (request.recordId.isEmpty())
        return {};
    if (request.end < now) {
        logDebug() << "recording" << request.recordId << "has ended (end)" << request.end;
        setRecording(false);
        return RecordReport{request.recordId, RecordRequest::Ended};
    }
    if (now < request.start)
        return {};
    if (!m_recording)
        logDebug() << "recording" << request.recordId << "has started (start)" << request.start;
    setRecording(true);
    // The recording flag is raised on each pass, but Started is reported only on the first.
    if (std::exchange(request.startAnnounced, true))
        return {};
    return RecordReport{request.recordId, RecordRequest::Started};
}

std::optional<TVTuner::RecordReport> TVTuner::advanceFutureRequest(uint now)
{
    const std::lock_guard lock(m_mutex);
    RecordRequest &request = m_futureRequest;
    if (request.recordId.isEmpty())
        return {};
    // Tested first, as the unsigned subtraction below would wrap for a start in the past. With a
    // start of 1000, nothing happens at 969, AboutToStart is reported at 970 and the request moves
    // at 1001.
    if (request.start < now) {
        logDebug() << "recording " << request.recordId << "is starting (starting at)" << request.start;
        setRecording(true);
        // Started follows on a later pass, since this one has already dealt with the current slot.
        m_currentRequest = std::exchange(request, {});
    } else if (request.start - now <= notice) {
        if (!std::exchange(request.pendingAnnounced, true)) {
            logDebug() << "recording" << request.recordId << "is about to start (starting at)"
                       << request.start;
            return RecordReport{request.recordId, RecordRequest::AboutToStart};
        }
    } else if (now >= request.end) {
        logDebug() << "future recording was canceled. endtime" << request.end << "now" << now;
        request = {};
    }
    return {};
}

} // namespace velmo
