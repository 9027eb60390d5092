/*
 * Carries messages between processes over a Unix socket that keeps packet borders, with at most
 * one file descriptor attached to each. Sending and receiving share the Envelope, which lays out
 * header and body for the kernel, so one packet is one message and nothing is put together from
 * pieces. The sockets don't block: a caller waits in poll(), here or in its own loop, and then
 * calls receive() until it gives nothing.
 */
#include "link/socket.h"

#include "core/log.h"

#include <poll.h>
#include <sys/socket.h>
#include <sys/un.h>

namespace velmo::nexus {

namespace {

constexpr sockaddr_un boardAddress = {AF_UNIX, "/run/nexus.socket"};
constexpr int socketType = SOCK_SEQPACKET | SOCK_CLOEXEC | SOCK_NONBLOCK;

struct Header {
    uint32_t tag;
    uint32_t serial;
};

/// A header, a body and room for one descriptor, as sendmsg and recvmsg want them.
struct Envelope : msghdr {
    // The kernel gets pointers into this object and to the caller's header and body, so all of
    // them must outlive the call, and an Envelope must not be copied.
    Envelope(Header &header, const char *body, size_t size)
        : msghdr{}, parts{{&header, sizeof header}, {const_cast<char *>(body), size}}
    {
        msg_iov = parts;
        msg_iovlen = 2;
        msg_control = control;
        msg_controllen = CMSG_LEN(sizeof(int));
    }

    iovec parts[2];
    alignas(cmsghdr) char control[CMSG_SPACE(sizeof(int))] = {};
};

const sockaddr *address()
{
    return reinterpret_cast<const sockaddr *>(&boardAddress);
}

} // namespace

Socket Socket::listenAsBoard()
{
    FileDescriptor file(socket(AF_UNIX, socketType, 0));
    // bind() fails where a file already stands, even one left by a process that has died, so the
    // name is cleared first.
    unlink(boardAddress.sun_path);
    if (bind(file.get(), address(), sizeof boardAddress) != 0 || listen(file.get(), SOMAXCONN) != 0) {
        logSystemFailure(std::string("cannot listen on ") + boardAddress.sun_path);
        return Socket();
    }
    return Socket(std::move(file));
}

Socket Socket::connectToBoard()
{
    FileDescriptor file(socket(AF_UNIX, socketType, 0));
    return connect(file.get(), address(), sizeof boardAddress) == 0 ? Socket(std::move(file)) : Socket();
}

std::pair<Socket, Socket> Socket::pair()
{
    int ends[2] = {-1, -1};
    if (socketpair(AF_UNIX, socketType, 0, ends) != 0)
        logSystemFailure("cannot make a pair of sockets");
    return {Socket(FileDescriptor(ends[0])), Socket(FileDescriptor(ends[1]))};
}

Socket Socket::accept() const
{
    // On Linux an accepted socket doesn't take over the listener's flags, so they are given again.
    return Socket(FileDescriptor(accept4(descriptor(), nullptr, nullptr, SOCK_CLOEXEC | SOCK_NONBLOCK)));
}

bool Socket::send(const Message &message, uint32_t serial) const
{
    Header header{message.tag(), serial};
    Envelope envelope(header, message.bytes().data(), message.bytes().size());
    if (const int attached = message.descriptor(); attached >= 0) {
        cmsghdr *control = CMSG_FIRSTHDR(&envelope);
        control->cmsg_level = SOL_SOCKET;
        control->cmsg_type = SCM_RIGHTS;
        control->cmsg_len = CMSG_LEN(sizeof attached);
        std::memcpy(CMSG_DATA(control), &attached, sizeof attached);
    } else {
        // With the length left as it was, the kernel would find an empty control header and refuse
        // the message.
        envelope.msg_controllen = 0;
    }
    return message.bytes().size() <= Message::maxSize &&
           sendmsg(descriptor(), &envelope, MSG_DONTWAIT | MSG_NOSIGNAL) >= 0;
}

std::optional<Socket::Packet> Socket::receive(bool &ended) const
{
    Header header{};
    char body[Message::maxSize];
    Envelope envelope(header, body, sizeof body);
    const ssize_t size = recvmsg(descriptor(), &envelope, MSG_DONTWAIT | MSG_CMSG_CLOEXEC);
    if (size < 0) {
        ended = errno != EAGAIN && errno != EINTR;
        return std::nullopt;
    }

    Packet packet{{}, header.serial};
    const cmsghdr *control = CMSG_FIRSTHDR(&envelope);
    if (control && control->cmsg_type == SCM_RIGHTS && control->cmsg_len == CMSG_LEN(sizeof(int))) {
        // Taken over before the size check, so that the descriptor has an owner even when the
        // packet is dropped.
        int attached = -1;
        std::memcpy(&attached, CMSG_DATA(control), sizeof attached);
        packet.message.m_descriptor = FileDescriptor(attached);
    }
    // Size 0 is how the other end's closing shows. The header has 8 bytes, so 8 is a message with
    // an empty body and 20 one with 12 bytes. A packet too long for the body ends the connection,
    // too.
    ended = size_t(size) < sizeof header || (envelope.msg_flags & MSG_TRUNC);
    if (ended)
        return std::nullopt;
    packet.message.m_tag = header.tag;
    packet.message.m_bytes.assign(body, size - sizeof header);
    return packet;
}

void Socket::waitForMessage(std::chrono::milliseconds limit) const
{
    pollfd watched{descriptor(), POLLIN, 0};
    poll(&watched, 1, int(limit.count()));
}

void Socket::shutDown() const
{
    shutdown(descriptor(), SHUT_RDWR);
}

} // namespace velmo::nexus
