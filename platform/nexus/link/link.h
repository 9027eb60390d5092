#pragma once

#include "link/connection.h"

#include <condition_variable>
#include <functional>
#include <thread>

namespace velmo::nexus {

/// A lasting session with a service of the board, from any process, the host included: it has a thread
/// that hears the board's notices, and when the board ends it joins the next one.
class Link {
public:
    /// All are optional. They run on the link's thread and may send() and call(), but not close().
    struct Handlers {
        std::function<void(const Message &)> notice;
        /// The board has ended; until `rejoined`, send() and call() fail at once.
        std::function<void()> lost;
        /// A new board has accepted the link and knows nothing else: tell it again what it needs.
        std::function<void()> rejoined;
    };

    ~Link() { close(); }

    /// False when no board answers or the service refuses. Notices that the service sent while it accepted
    /// have been handled on return, on the caller's thread.
    bool open(const std::string &service, unsigned index, Handlers handlers = {});
    /// No handler runs after this.
    void close();

    /// Never waits.
    bool send(const Message &message) const;
    /// See Connection::call.
    std::optional<Message> call(const Message &request) const;

    /// call<Reply>(request): also nothing when the reply is of another kind.
    template <class Reply>
    std::optional<Reply> call(const Message &request) const
    {
        const auto reply = call(request);
        return reply ? reply->template as<Reply>() : std::nullopt;
    }

private:
    std::shared_ptr<Connection> connection() const;
    bool join();
    bool waitForNextBoard();
    bool handleNotices(const Connection &connection) const;
    void run();

    std::string m_service;
    unsigned m_index = 0;
    Handlers m_handlers;

    mutable std::mutex m_mutex;
    std::condition_variable m_closing;
    std::shared_ptr<Connection> m_connection;
    bool m_closed = false;
    std::thread m_thread;
};

} // namespace velmo::nexus
