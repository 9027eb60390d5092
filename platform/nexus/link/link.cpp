/*
 * Keeps a session going across boards: open() joins on the caller's thread, then run() handles
 * notices until the connection ends, reports the loss, retries and reports the new session. The
 * mutex guards the connection and the closed flag. Callers work on their own shared pointer, so a
 * connection stays alive while a call still uses it.
 */
#include "link/link.h"

#include "core/thread.h"

namespace velmo::nexus {

using namespace std::chrono_literals;

bool Link::open(const std::string &service, unsigned index, Handlers handlers)
{
    m_service = service;
    m_index = index;
    m_handlers = std::move(handlers);
    m_closed = false;
    if (!join())
        return false;
    m_thread = startThread("nexus link", [this] { run(); });
    return true;
}

void Link::close()
{
    std::unique_lock lock(m_mutex);
    // Set under the same lock as the shutdown: a join() that finishes later sees the flag and
    // drops its connection, so run() is not left waiting on a live one.
    m_closed = true;
    if (m_connection)
        m_connection->shutDown();
    std::thread thread = std::move(m_thread);
    // Released before the thread is joined, since run() needs the mutex to finish.
    lock.unlock();

    m_closing.notify_all();
    if (thread.joinable())
        thread.join();
}

bool Link::send(const Message &message) const
{
    const auto current = connection();
    return current && current->send(message);
}

std::optional<Message> Link::call(const Message &request) const
{
    const auto current = connection();
    return current ? current->call(request) : std::nullopt;
}

std::shared_ptr<Connection> Link::connection() const
{
    const std::lock_guard lock(m_mutex);
    return m_connection;
}

bool Link::join()
{
    const auto joined = Connection::open(m_service, m_index);
    {
        const std::lock_guard lock(m_mutex);
        if (!joined || m_closed)
            return false;
        m_connection = joined;
    }
    // After a rejoin these notices reach their handler before rejoined runs.
    handleNotices(*joined);
    return true;
}

/// False when the link was closed first. It has to ask again and again, since a new board listens before
/// its host has created what the link wants.
bool Link::waitForNextBoard()
{
    do {
        std::unique_lock lock(m_mutex);
        if (m_closing.wait_for(lock, 100ms, [this] { return m_closed; }))
            return false;
    } while (!join());
    return true;
}

/// Handles those that are there; false when the connection has ended.
bool Link::handleNotices(const Connection &connection) const
{
    bool ended = false;
    while (const auto packet = connection.notices().receive(ended))
        if (m_handlers.notice)
            m_handlers.notice(packet->message);
    return !ended;
}

void Link::run()
{
    for (;;) {
        for (const auto current = connection(); handleNotices(*current);)
            current->notices().waitForMessage(-1ms);
        {
            const std::lock_guard lock(m_mutex);
            m_connection = nullptr;
            // After a close() the thread ends here, without calling lost.
            if (m_closed)
                return;
        }
        if (m_handlers.lost)
            m_handlers.lost();
        if (!waitForNextBoard())
            return;
        if (m_handlers.rejoined)
            m_handlers.rejoined();
    }
}

} // namespace velmo::nexus
