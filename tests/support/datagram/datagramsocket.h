#pragma once

#include <support/testing.h>

namespace velmo::test {

/// A Unix datagram socket: one end of the browser's control channel, or a stranger.
class DatagramSocket {
public:
    /// Takes the path over. With an empty one the socket has no name.
    explicit DatagramSocket(const QByteArray &path = {});
    ~DatagramSocket();
    Q_DISABLE_COPY(DatagramSocket)

    bool send(const QByteArray &path, const QByteArray &bytes) const;
    /// The next datagram; null when none comes in time.
    QByteArray receive(std::chrono::milliseconds limit = patience) const;

private:
    const int m_socket;
};

} // namespace velmo::test
