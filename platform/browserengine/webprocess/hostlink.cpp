/*
 * Carries messages between the web process and its host over one stream socket and sorts them by
 * request number. While ask waits for its reply, it runs that request's callbacks, which may ask
 * in turn, so waits can nest. Whatever belongs to another request, or is a notice, goes to
 * m_setAside, where next looks before it reads the socket.
 */
#include "webprocess/hostlink.h"

#include "base/files.h"

#include <unistd.h>

#include <algorithm>

namespace velmo::web {

HostLink::HostLink(const std::string &socketName, uint32_t window, Handler handler)
    : m_channel(socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0)), m_handler(std::move(handler))
{
    const sockaddr_un address = abstractAddress(socketName);
    if (connect(m_channel.descriptor(), reinterpret_cast<const sockaddr *>(&address), sizeof address) != 0) {
        logLine(std::string("A web process can't reach its host: ") + g_strerror(errno));
        _exit(EXIT_FAILURE);
    }
    tell(Message::Hello, 0, {double(window)});
    m_readable.watch(m_channel.descriptor(), G_IO_IN, [this] { runNotices(); });
}

void HostLink::tell(Message::Kind kind, uint32_t document, Fields fields)
{
    m_channel.send({kind, document, 0, std::move(fields)});
}

std::optional<Fields> HostLink::ask(uint32_t document, Fields fields)
{
    // 0 marks notices, so the count skips it on overflow: after 4294967295 comes 1.
    if (++m_lastRequest == 0)
        ++m_lastRequest;
    const uint32_t request = m_lastRequest;
    if (!m_channel.send({Message::Request, document, request, std::move(fields)}))
        return std::nullopt;

    for (;;) {
        Message message = *next(request);
        if (message.kind == Message::Reply) {
            // Notices set aside have already left the socket, so its watch won't fire for them;
            // the main loop has to be told to run them.
            if (!m_setAside.empty() && !m_backlog.isActive())
                m_backlog.after({}, [this] { runNotices(); });
            return std::move(message.fields);
        }
        m_handler(message);
        m_channel.send({Message::Done, message.document, request, {}});
    }
}

std::optional<Message> HostLink::next(uint32_t request)
{
    const auto early = std::find_if(m_setAside.begin(), m_setAside.end(),
                                    [&](const Message &message) { return message.request == request; });
    if (early != m_setAside.end()) {
        Message message = std::move(*early);
        m_setAside.erase(early);
        return message;
    }
    using Time = Channel::Clock::time_point;
    // A request waits without a deadline; for notices the deadline is the clock's epoch, long
    // past, so only what has arrived is taken.
    while (std::optional<Message> message = m_channel.receive(request ? Time::max() : Time())) {
        if (message->request == request)
            return message;
        m_setAside.push_back(std::move(*message));
    }
    if (m_channel.isBroken())
        _exit(EXIT_SUCCESS);
    return std::nullopt;
}

void HostLink::runNotices()
{
    while (const std::optional<Message> notice = next(0))
        m_handler(*notice);
}

} // namespace velmo::web
