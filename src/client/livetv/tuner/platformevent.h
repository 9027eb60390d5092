#pragma once

#include <nexus/bkni.h>
#include <nexus/types.h>

#include <algorithm>
#include <chrono>

namespace velmo {

/// An event of the kernel interface, for a thread that waits for the chip. Any thread may set it.
class PlatformEvent {
public:
    PlatformEvent() { BKNI_CreateEvent(&m_event); }
    ~PlatformEvent() { BKNI_DestroyEvent(m_event); }
    PlatformEvent(const PlatformEvent &) = delete;
    PlatformEvent &operator=(const PlatformEvent &) = delete;

    void set() { BKNI_SetEvent(m_event); }
    /// A callback that sets it.
    NEXUS_CallbackDesc setter() const
    {
        return {[](void *event, int) { BKNI_SetEvent(static_cast<BKNI_EventHandle>(event)); }, m_event};
    }

    /// True when it has been set since the last wait, or is set in time.
    bool wait(std::chrono::milliseconds limit)
    {
        return BKNI_WaitForEvent(m_event, std::max(0, int(limit.count()))) == BERR_SUCCESS;
    }

private:
    BKNI_EventHandle m_event = nullptr;
};

} // namespace velmo
