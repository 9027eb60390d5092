#pragma once

#include <nexus/bkni.h>
#include <nexus/message.h>
#include <psip/psip.h>

#include <functional>
#include <mutex>

namespace velmo {

/// One instance of the guide library, and the PID channel and message filter through which it reads a parser
/// band. Made, used and destroyed by one StationReader; any thread may cancel().
class PsipSession {
public:
    explicit PsipSession(NEXUS_ParserBand band) : m_band(band) {}
    PsipSession(const PsipSession &) = delete;
    ~PsipSession() { clean(); }

    bool init();
    /// Starts a query of the library, waits for its end and gives its result, unless the session has been
    /// cancelled.
    B_Error query(const std::function<B_Error(const B_PSIP_ApiSettings *)> &start);
    /// Ends the query that runs, and refuses all later ones.
    void cancel();
    bool isCancelled() const;

private:
    static B_Error psipCollectFunc(B_PSIP_CollectionRequest *request, void *context);
    static void siDataReady(B_Error error, void *context);
    static void dataReady(void *context, int);

    void clean();

    // On the library's thread.
    B_Error processPSIPCollect(B_PSIP_CollectionRequest &request);
    B_Error readSections(B_PSIP_CollectionRequest &request);
    void openPidChannel(unsigned pid, void (*callback)(void *), void *context);
    void closePidChannel();
    void startMessageFilter(const B_PSIP_Filter &filter);
    void stopMessageFilter();

    /// On the chip's callback thread.
    void psipCallback();

    const NEXUS_ParserBand m_band;
    B_PSIP_Handle m_library = nullptr;
    BKNI_EventHandle m_dataReadyEvent = nullptr;
    /// Of the latest query; belongs to the library's thread until the event is set.
    B_Error m_result = B_ERROR_SUCCESS;
    NEXUS_MessageHandle m_message = nullptr;
    NEXUS_PidChannelHandle m_pidChannel = nullptr;
    /// Changed only while the filter's callbacks are stopped.
    void (*m_pidCallback)(void *) = nullptr;
    void *m_pidContext = nullptr;

    mutable std::mutex m_mutex;
    B_PSIP_ApiSettings m_callSettings;
    bool m_cancelled = false;
};

} // namespace velmo
