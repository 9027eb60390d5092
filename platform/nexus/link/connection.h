#pragma once

#include "link/socket.h"

#include <memory>
#include <mutex>

namespace velmo::nexus {

/// A process's session with one service of one board; any thread may use it. Requests and replies travel
/// on one socket and the board's notices on another, so neither holds up the other.
class Connection {
public:
    /// Null when no board answers or the service refuses.
    static std::shared_ptr<Connection> open(const std::string &service, unsigned index);
    ~Connection() { shutDown(); }

    bool send(const Message &message) const { return m_requests.send(message); }
    /// Waits for the reply. Nothing when the board is gone, or has been silent for 5 seconds.
    std::optional<Message> call(const Message &request);

    const Socket &notices() const { return m_notices; }
    /// Ends the session, and with it every wait on it.
    void shutDown() const;

private:
    Socket m_requests;
    Socket m_notices;
    std::mutex m_callMutex;
    uint32_t m_serial = 0;
};

} // namespace velmo::nexus
