#pragma once

#include "base/glib.h"
#include "base/handover.h"
#include "base/message.h"

namespace velmo::web {

/// One end of the bridge: messages over a stream socket, which it owns. Sending never waits. It breaks for
/// good when the other end closes, sends what is no message, or lets too much pile up unread.
class Channel {
public:
    using Clock = std::chrono::steady_clock;

    explicit Channel(int socket) : m_socket(socket) {}
    Channel(const Channel &) = delete;
    ~Channel();

    int descriptor() const { return m_socket; }
    bool isBroken() const { return m_broken; }

    /// False, with nothing sent, for a message beyond the limits.
    bool send(const Message &message);
    /// Nothing when the deadline has passed or the channel is broken. It reads no further than the message's
    /// end, so the descriptor tells whether another one waits.
    std::optional<Message> receive(Clock::time_point deadline = {});

private:
    void flush();
    /// True when the input holds that many bytes.
    bool fill(size_t size);
    void breakOff();

    const int m_socket;
    bool m_broken = false;
    std::string m_input;
    std::string m_output;
    Source m_writable;
};

} // namespace velmo::web
