/*
 * Runs one thread that polls a stop signal, the listening socket and one socket for each connected
 * process. The first message on a line has to name a service, whose function makes the session;
 * later ones go to that session. A line that ends is erased, which destroys its session. The
 * thread reads the services without a lock, so they must be in place before start().
 */
#include "link/switchboard.h"

#include "core/thread.h"

#include <fcntl.h>
#include <list>
#include <poll.h>
#include <vector>

namespace velmo::nexus {

struct Switchboard::Line {
    explicit Line(Socket accepted) : socket(std::move(accepted)) {}
    // The session goes first, while both sockets are still open. Other threads may keep the peer
    // for longer, so its socket is shut down here instead of waiting for the last owner.
    ~Line()
    {
        session = nullptr;
        socket.shutDown();
        if (peer)
            peer->hangUp();
    }

    Socket socket;
    std::shared_ptr<Peer> peer;
    std::unique_ptr<Session> session;
};

bool Switchboard::start()
{
    const std::lock_guard lock(m_mutex);
    if (m_thread.joinable())
        return false;
    Socket listener = Socket::listenAsBoard();
    auto ends = Socket::pair();
    if (!listener || !ends.first)
        return false;
    m_stopper = std::move(ends.first);
    m_thread =
        startThread("nexus server", [this, listener = std::move(listener),
                                     stopSignal = std::move(ends.second)] { run(listener, stopSignal); });
    return true;
}

void Switchboard::stop()
{
    const std::lock_guard lock(m_mutex);
    if (m_thread.joinable()) {
        // The thread holds the other end, which becomes readable and wakes its poll(). run()
        // doesn't take m_mutex, so joining under the lock can't block it.
        m_stopper.shutDown();
        m_thread.join();
    }
}

void Switchboard::run(const Socket &listener, const Socket &stopSignal) const
{
    // Without free descriptors the listener stays readable, and rests for a moment.
    constexpr int restMs = 100;
    bool resting = false;
    std::list<Line> lines;
    std::vector<pollfd> watched;
    for (;;) {
        // Slot 0 is the stop signal, 1 the listener, and from 2 on come the lines in list order.
        // poll() skips a negative descriptor and leaves its revents at 0.
        watched = {{stopSignal.descriptor(), POLLIN, 0}, {resting ? -1 : listener.descriptor(), POLLIN, 0}};
        for (const Line &line : lines)
            watched.push_back({line.socket.descriptor(), POLLIN, 0});
        const int ready = poll(watched.data(), watched.size(), std::exchange(resting, false) ? restMs : -1);
        if (ready < 0)
            continue;
        if (watched[0].revents)
            return;

        // The oldest first, so that what one process gave back is free when the next asks for it.
        auto event = watched.begin() + 2;
        // The event moves on with each line, erased or not, so the two stay paired. New lines are
        // added only after this walk.
        for (auto line = lines.begin(); line != lines.end(); ++event)
            line = event->revents && !serve(*line) ? lines.erase(line) : std::next(line);
        if (watched[1].revents) {
            Socket accepted = listener.accept();
            resting = !accepted;
            if (accepted)
                lines.emplace_back(std::move(accepted));
        }
    }
}

/// False when the line has ended.
bool Switchboard::serve(Line &line) const
{
    // More than a socket can hold, so only a process that floods the board is cut short.
    constexpr int fairShare = 1000;

    bool ended = false;
    // What is left after 1000 messages stays in the socket, so the next poll() reports the line
    // again, and the others get their turn in between.
    for (int count = 0; count < fairShare; ++count) {
        const auto packet = line.socket.receive(ended);
        if (!packet)
            break;
        const bool first = !line.session;
        if (first && !greet(line, packet->message))
            return false;
        const Message reply = first ? Welcome() : line.session->handle(packet->message);
        if (packet->serial)
            line.socket.send(reply, packet->serial);
    }
    return !ended;
}

bool Switchboard::greet(Line &line, const Message &first) const
{
    const auto hello = first.as<Hello>();
    // The message keeps its own descriptor, so the peer gets a duplicate. When none is attached,
    // fcntl() fails and the greeting is refused.
    FileDescriptor notices(fcntl(first.descriptor(), F_DUPFD_CLOEXEC, 0));
    if (!hello || !notices)
        return false;
    const auto service = m_services.find({hello->service, strnlen(hello->service, sizeof hello->service)});
    if (service == m_services.end())
        return false;
    line.peer = std::make_shared<Peer>(Socket(std::move(notices)));
    line.session = service->second(hello->index, line.peer);
    return line.session != nullptr;
}

} // namespace velmo::nexus
