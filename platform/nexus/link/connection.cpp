/*
 * Opens a session by sending the board a greeting that carries one end of a socket pair for
 * notices, then pairs each reply with its request by serial number. The mutex is held through the
 * whole wait, so calls from several threads take turns.
 */
#include "link/connection.h"

namespace velmo::nexus {

using namespace std::chrono_literals;
using Clock = std::chrono::steady_clock;

std::shared_ptr<Connection> Connection::open(const std::string &service, unsigned index)
{
    auto connection = std::make_shared<Connection>();
    connection->m_requests = Socket::connectToBoard();
    if (!connection->m_requests)
        return nullptr;
    auto [ours, theirs] = Socket::pair();
    connection->m_notices = std::move(ours);

    Hello hello;
    service.copy(hello.service, sizeof hello.service - 1);
    hello.index = index;
    const auto reply = connection->call(Message(hello, theirs.descriptor()));
    return reply && reply->as<Welcome>() ? connection : nullptr;
}

std::optional<Message> Connection::call(const Message &request)
{
    const std::lock_guard lock(m_callMutex);
    // Counts from 1 to UINT32_MAX and then starts again at 1, so no call ever has serial 0.
    m_serial = m_serial % UINT32_MAX + 1;
    if (!m_requests.send(request, m_serial))
        return std::nullopt;

    const auto deadline = Clock::now() + 5s;
    bool ended = false;
    for (auto now = Clock::now(); !ended && now < deadline; now = Clock::now()) {
        // Rounded up, because a remainder of 0.4 ms cut to 0 would make the loop spin until the
        // deadline.
        m_requests.waitForMessage(std::chrono::ceil<std::chrono::milliseconds>(deadline - now));
        // Other serials are the late replies to calls that gave up.
        if (auto packet = m_requests.receive(ended); packet && packet->serial == m_serial)
            return std::move(packet->message);
    }
    return std::nullopt;
}

void Connection::shutDown() const
{
    m_requests.shutDown();
    m_notices.shutDown();
}

} // namespace velmo::nexus
