#pragma once

#include "base/channel.h"

#include <deque>

namespace velmo::web {

/// The web process's end of the bridge, on its main thread. The process ends when the bridge breaks.
class HostLink {
public:
    /// Runs a callback or a notice in its document.
    using Handler = std::function<void(const Message &)>;

    HostLink(const std::string &socketName, uint32_t window, Handler handler);

    void tell(Message::Kind kind, uint32_t document, Fields fields = {});
    /// Waits for the reply and runs the request's callbacks meanwhile. Nothing when it is too large to send.
    std::optional<Fields> ask(uint32_t document, Fields fields);

private:
    /// The next message of that request; 0 stands for notices, which it doesn't wait for.
    std::optional<Message> next(uint32_t request);
    void runNotices();

    Channel m_channel;
    Handler m_handler;
    uint32_t m_lastRequest = 0;
    /// What came while an inner request was waiting.
    std::deque<Message> m_setAside;
    Source m_readable;
    Source m_backlog;
};

} // namespace velmo::web
