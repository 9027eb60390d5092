#pragma once

#include "link/message.h"

#include <chrono>

namespace velmo::nexus {

/// One end of a local connection that carries whole messages. Only waitForMessage() ever waits.
class Socket {
public:
    struct Packet {
        Message message;
        /// Pairs a request with its reply; 0 where no reply is wanted.
        uint32_t serial = 0;
    };

    explicit Socket(FileDescriptor file = FileDescriptor()) : m_file(std::move(file)) {}

    /// The board's address. Only its lock's holder may listen there.
    static Socket listenAsBoard();
    static Socket connectToBoard();
    static std::pair<Socket, Socket> pair();
    Socket accept() const;

    explicit operator bool() const { return bool(m_file); }
    int descriptor() const { return m_file.get(); }

    /// False when the other end is gone or has let its queue run full.
    bool send(const Message &message, uint32_t serial = 0) const;
    /// Nothing when no message is there; `ended` then tells whether none will ever come.
    std::optional<Packet> receive(bool &ended) const;
    /// Until a message or the end is there, or a signal comes; a negative limit is none.
    void waitForMessage(std::chrono::milliseconds limit) const;
    /// Ends the connection for both sides, and for forked children that still hold it.
    void shutDown() const;

private:
    FileDescriptor m_file;
};

/// The first message of a connection. It carries the socket on which the process wants its notices.
struct Hello {
    static constexpr uint32_t tag = 1;
    char service[32] = {};
    unsigned index = 0;
};

/// The reply to Hello; a refusal is the end of the connection.
struct Welcome {
    static constexpr uint32_t tag = 2;
};

} // namespace velmo::nexus
