#pragma once

#include "link/socket.h"

#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <thread>

namespace velmo::nexus {

/// The board's way to the process at the other end of a session; any thread may keep and use it.
class Peer {
public:
    explicit Peer(Socket notices) : m_notices(std::move(notices)) {}

    /// Never waits: a process that has stopped listening loses notices.
    bool notify(const Message &notice) const { return m_notices.send(notice); }
    void hangUp() const { m_notices.shutDown(); }

private:
    Socket m_notices;
};

/// The board's end of a Link or Connection. Created, called and destroyed on the switchboard's thread; it
/// is destroyed when the process lets go or dies, before any connection that is opened later is served.
class Session {
public:
    virtual ~Session() = default;

    /// The result is the reply, if the process waits for one. What is in the request is outside input.
    virtual Message handle(const Message &request) = 0;
};

/// Accepts the connections of other processes and serves them all on one thread. Owned by the board.
class Switchboard {
public:
    /// Null refuses.
    using Service = std::function<std::unique_ptr<Session>(unsigned index, std::shared_ptr<Peer> peer)>;

    ~Switchboard() { stop(); }

    /// Before start().
    void offer(const std::string &name, Service service) { m_services[name] = std::move(service); }

    bool start();
    /// Destroys all sessions.
    void stop();

private:
    struct Line;

    void run(const Socket &listener, const Socket &stopSignal) const;
    bool serve(Line &line) const;
    bool greet(Line &line, const Message &first) const;

    std::map<std::string, Service> m_services;
    std::mutex m_mutex;
    Socket m_stopper;
    std::thread m_thread;
};

} // namespace velmo::nexus
