/*
 * Wraps a non-blocking Unix datagram socket that is closed with its object. Sending reports
 * failure at once, while receiving polls until a limit.
 */
#include "datagramsocket.h"

#include <sys/socket.h>
#include <sys/un.h>
#include <unistd.h>

namespace velmo::test {

namespace {

sockaddr_un addressOf(const QByteArray &path)
{
    sockaddr_un address{AF_UNIX, {}};
    // qstrncpy ends the text with a zero byte even when it has to cut a path that is too long.
    qstrncpy(address.sun_path, path, sizeof address.sun_path);
    return address;
}

} // namespace

DatagramSocket::DatagramSocket(const QByteArray &path)
    : m_socket(socket(AF_UNIX, SOCK_DGRAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0))
{
    if (path.isEmpty())
        return;
    // bind() fails on a path that exists, such as one left by an earlier run.
    unlink(path);
    const sockaddr_un address = addressOf(path);
    EXPECT_EQ(bind(m_socket, reinterpret_cast<const sockaddr *>(&address), sizeof address), 0);
}

DatagramSocket::~DatagramSocket()
{
    close(m_socket);
}

bool DatagramSocket::send(const QByteArray &path, const QByteArray &bytes) const
{
    const sockaddr_un address = addressOf(path);
    return sendto(m_socket, bytes.constData(), bytes.size(), 0, reinterpret_cast<const sockaddr *>(&address),
                  sizeof address) == bytes.size();
}

QByteArray DatagramSocket::receive(std::chrono::milliseconds limit) const
{
    char bytes[16384];
    ssize_t size = -1;
    // Testing size first keeps a repeated check from taking a second datagram. Zero counts as
    // success: an empty datagram gives an empty array that is not null.
    const bool came =
        waitUntil([&] { return size >= 0 || (size = recv(m_socket, bytes, sizeof bytes, 0)) >= 0; }, limit);
    return came ? QByteArray(bytes, int(size)) : QByteArray();
}

} // namespace velmo::test
