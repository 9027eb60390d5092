/*
 * Runs the queries of the guide library and feeds it with table sections from the chip. query()
 * starts one under the mutex and sleeps on an event; meanwhile the library comes back through
 * psipCollectFunc() to open a PID channel, start the filter, fetch sections and stop again, while
 * the filter's own callback is passed on to the library. siDataReady() stores the result and sets
 * the event, which wakes query(). init() must succeed before the first query, since it makes the
 * event and the call settings.
 */
#include "psipsession.h"

#include <basekit/logger.h>

#include <cstring>
#include <utility>

namespace velmo {

namespace {

/// The chip's filter has no place for byte 2, which is part of a section's length.
void cpyFilter(NEXUS_MessageFilter &to, const B_PSIP_Filter &from)
{
    // Bytes 0 and 1 keep their places and the later ones move down by one, so that place 2 takes
    // byte 3. The chip's last place gets nothing here and keeps the default that
    // startMessageFilter() has fetched.
    for (size_t i = 0; i + 1 < NEXUS_MESSAGE_FILTER_SIZE; ++i) {
        const size_t source = i < 2 ? i : i + 1;
        to.mask[i] = from.mask[source];
        to.coefficient[i] = from.coefficient[source];
        to.exclusion[i] = from.exclusion[source];
    }
}

} // namespace

// What was made before a failure stays in the members, and clean() releases it when the session is
// destroyed.
bool PsipSession::init()
{
    B_PSIP_Settings settings;
    B_PSIP_GetDefaultSettings(&settings);
    settings.channelTableSlack = settings.guideTableSlack = 500;
    if (!(m_library = B_PSIP_Open(&settings, psipCollectFunc, this))) {
        logError() << "B_PSIP_Open failed";
        return false;
    }
    if (const B_Error error = B_PSIP_Start(m_library)) {
        logError() << "B_PSIP_Start failed. err code" << error;
        return false;
    }
    BKNI_CreateEvent(&m_dataReadyEvent);

    NEXUS_MessageSettings message;
    NEXUS_Message_GetDefaultSettings(&message);
    message.dataReady = {dataReady, this};
    if (!(m_message = NEXUS_Message_Open(&message))) {
        logDebug() << "invalid message handle";
        return false;
    }

    const std::lock_guard lock(m_mutex);
    B_PSIP_GetDefaultApiSettings(&m_callSettings);
    m_callSettings.handle = m_library;
    m_callSettings.message = m_message;
    m_callSettings.dataReady = siDataReady;
    m_callSettings.dataReadyContext = this;
    m_callSettings.timeout = 65000;
    return true;
}

void PsipSession::clean()
{
    // The library is stopped first, because its requests and its last callback use the event, the
    // PID channel and the filter that go after it.
    if (m_library) {
        B_PSIP_Stop(m_library);
        B_PSIP_Close(m_library);
    }
    if (m_dataReadyEvent)
        BKNI_DestroyEvent(m_dataReadyEvent);
    closePidChannel();
    if (m_message) {
        stopMessageFilter();
        NEXUS_Message_Close(m_message);
    }
}

B_Error PsipSession::query(const std::function<B_Error(const B_PSIP_ApiSettings *)> &start)
{
    // Held over the test and the start, so that a cancel() from another thread either comes first
    // and is seen here, or finds the query started and ends it.
    std::unique_lock lock(m_mutex);
    // Has to come before the start: a query may end before the wait begins, and a reset after that
    // would lose its signal and leave the wait, which has no limit, hanging.
    BKNI_ResetEvent(m_dataReadyEvent);
    if (m_cancelled)
        return B_ERROR_CANCELLED;
    // A refused start returns at once instead of waiting for an end that nobody would report.
    if (const B_Error refusal = start(&m_callSettings))
        return refusal;
    // cancel() needs the mutex, so holding it during the wait would make a running query
    // impossible to end.
    lock.unlock();
    BKNI_WaitForEvent(m_dataReadyEvent, BKNI_INFINITE);
    return m_result;
}

void PsipSession::cancel()
{
    const std::lock_guard lock(m_mutex);
    m_cancelled = true;
    B_PSIP_Cancel(&m_callSettings);
}

bool PsipSession::isCancelled() const
{
    const std::lock_guard lock(m_mutex);
    return m_cancelled;
}

B_Error PsipSession::psipCollectFunc(B_PSIP_CollectionRequest *request, void *context)
{
    if (!request || !context) {
        logError() << (request ? "invalid context" : "invalid request");
        return B_ERROR_UNKNOWN;
    }
    return static_cast<PsipSession *>(context)->processPSIPCollect(*request);
}

void PsipSession::siDataReady(B_Error error, void *context)
{
    auto &self = *static_cast<PsipSession *>(context);
    // Stored before the event is set, since query() reads it as soon as it wakes.
    self.m_result = error;
    BKNI_SetEvent(self.m_dataReadyEvent);
}

void PsipSession::dataReady(void *context, int)
{
    static_cast<PsipSession *>(context)->psipCallback();
}

void PsipSession::psipCallback()
{
    if (m_pidCallback && m_pidContext)
        m_pidCallback(m_pidContext);
    else
        logError() << "invalid callback";
}

B_Error PsipSession::processPSIPCollect(B_PSIP_CollectionRequest &request)
{
    switch (request.type) {
    case B_PSIP_eOpen:
        // The PID channel comes first, because the filter can't start without one and its
        // callbacks need the pointers that are stored with it. A stop goes the other way round.
        openPidChannel(request.pid, request.dataCallback, request.dataContext);
        startMessageFilter(request.filter);
        return B_ERROR_SUCCESS;
    case B_PSIP_eStop:
        stopMessageFilter();
        closePidChannel();
        return B_ERROR_SUCCESS;
    case B_PSIP_eRead:
    case B_PSIP_eReadMore:
        return readSections(request);
    }
    return B_ERROR_INVALID_PARAMETER;
}

/// What doesn't fit is dropped.
B_Error PsipSession::readSections(B_PSIP_CollectionRequest &request)
{
    const void *data = nullptr;
    size_t size = 0;
    if (NEXUS_Message_GetBuffer(m_message, &data, &size) != NEXUS_SUCCESS) {
        logError() << "NEXUS_Message_GetBuffer() failed";
        return B_ERROR_UNKNOWN;
    }
    // Comes in as the room in the library's buffer and goes out as the number of bytes copied.
    request.length = std::min(size, request.length);
    if (size > 0)
        std::memcpy(request.buffer, data, request.length);
    // Gives back all that was offered, not just what was copied: of 5000 bytes with room for 4096,
    // the last 904 are gone.
    NEXUS_Message_ReadComplete(m_message, size);
    return size > 0 ? B_ERROR_SUCCESS : B_ERROR_NO_DATA;
}

void PsipSession::openPidChannel(unsigned pid, void (*callback)(void *), void *context)
{
    if (m_pidChannel) {
        logError() << "pid channel is already opened";
        return;
    }
    m_pidCallback = callback;
    m_pidContext = context;
    NEXUS_PidChannelSettings settings;
    NEXUS_PidChannel_GetDefaultSettings(&settings);
    m_pidChannel = NEXUS_PidChannel_Open(m_band, uint16_t(pid), &settings);
}

void PsipSession::closePidChannel()
{
    // The member is emptied in the same step, so that clean() closes nothing twice after the
    // library has already asked for a stop.
    if (m_pidChannel)
        NEXUS_PidChannel_Close(std::exchange(m_pidChannel, nullptr));
}

void PsipSession::startMessageFilter(const B_PSIP_Filter &filter)
{
    if (!m_pidChannel) {
        logError() << "invalid pid handle";
        return;
    }
    NEXUS_MessageStartSettings settings;
    NEXUS_Message_GetDefaultStartSettings(m_message, &settings);
    settings.pidChannel = m_pidChannel;
    settings.bufferSize = 0;
    cpyFilter(settings.filter, filter);
    NEXUS_Message_Start(m_message, &settings);
    NEXUS_StartCallbacks(m_message);
}

void PsipSession::stopMessageFilter()
{
    // The callbacks end first, so that psipCallback() isn't running when the PID channel closes or
    // the next open replaces its pointers.
    NEXUS_StopCallbacks(m_message);
    NEXUS_Message_Stop(m_message);
}

} // namespace velmo
