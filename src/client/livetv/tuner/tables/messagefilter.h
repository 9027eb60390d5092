#pragma once

#include <nexus/message.h>

#include <functional>

namespace velmo {

/// Captures the transport packets of one PID channel for as long as it lives. Used by one thread.
class MessageFilter {
public:
    MessageFilter(NEXUS_PidChannelHandle channel, unsigned pid, const NEXUS_CallbackDesc &dataReady);
    ~MessageFilter();
    MessageFilter(const MessageFilter &) = delete;
    MessageFilter &operator=(const MessageFilter &) = delete;

    /// False when the chip refused.
    bool started() const { return m_message; }
    /// Shows each packet that waits, in place, and then lets go of them all.
    void read(const std::function<void(const uint8_t *packet)> &reader);

private:
    const unsigned m_pid;
    NEXUS_MessageHandle m_message;
};

} // namespace velmo
