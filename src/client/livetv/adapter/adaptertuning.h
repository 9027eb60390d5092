#pragma once

#include "adaptercalls.h"

#include <chrono>

namespace velmo {

/// Which channel the adapter is to be asked for at each tick, and what its answers mean. During an emergency
/// alert, and while it has no services, it is asked again every ten seconds. Owned by Edta, on the GUI
/// thread.
class AdapterTuning {
public:
    using Clock = std::chrono::steady_clock;

    /// Takes the place of a request that still waits.
    void request(int channel) { m_request = channel; }
    /// A new stream knows nothing of earlier tunes, so it is tuned to the last channel; -1 for no stream.
    void streamChanged(int connectionId);
    /// Unless a tune has caused it, that may be an alert, which only another tune can tell.
    void programChanged(Clock::time_point now = Clock::now());

    /// The channel to send now, if any. Nothing more comes until its reply has been taken.
    std::optional<int> tick(Clock::time_point now = Clock::now());
    /// The message for the viewer; empty when there is nothing to say.
    QString takeReply(const TuneReply &reply, Clock::time_point now = Clock::now());

    bool easInProgress() const { return m_state == Alert; }
    bool servicesUnavailable() const { return m_state == NoServices; }

private:
    Clock::duration sinceLastTune(Clock::time_point now) const { return now - m_lastTune.value_or(now); }

    enum { Idle, Alert, NoServices } m_state = Idle;
    std::optional<int> m_request;
    int m_lastChannel = -1;
    std::optional<Clock::time_point> m_lastTune;
    bool m_checkForEas = false;
    bool m_awaitingReply = false;
};

} // namespace velmo
