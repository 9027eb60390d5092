#pragma once

/// The plain sockets on which a target talks HTTP with what it tries.

#include <arpa/inet.h>
#include <netinet/tcp.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cstdlib>
#include <functional>
#include <string>
#include <thread>

namespace velmo::fuzz {

/// Of the box in its private network.
constexpr char boxAddress[] = "198.51.100.10";

inline sockaddr_in addressOf(const char *host, int port)
{
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_port = htons(uint16_t(port));
    inet_pton(AF_INET, host, &address.sin_addr);
    return address;
}

/// A socket of the box, on any port.
inline int bound(int type)
{
    const int result = socket(AF_INET, type, 0);
    const sockaddr_in address = addressOf(boxAddress, 0);
    if (bind(result, reinterpret_cast<const sockaddr *>(&address), sizeof address) != 0)
        std::abort();
    return result;
}

/// Until the peer has sent its head and the body that this announces, or hangs up.
inline std::string receiveMessage(int socket)
{
    std::string message;
    for (char bytes[4096];;) {
        const size_t body = message.find("\r\n\r\n");
        const size_t length = message.find("Content-Length: ");
        if (body != message.npos &&
            message.size() >=
                body + 4 + (length < body ? std::strtoul(&message[length + 16], nullptr, 10) : 0))
            return message;
        const int atOnce = 1; // Else a head and its body come 40 ms apart.
        setsockopt(socket, IPPROTO_TCP, TCP_QUICKACK, &atOnce, sizeof atOnce);
        const ssize_t count = TEMP_FAILURE_RETRY(recv(socket, bytes, sizeof bytes, 0));
        if (count <= 0)
            return message;
        message.append(bytes, size_t(count));
    }
}

/// Answers each request with the bytes that `answer` gives for it, and hangs up. It works as long as the
/// program runs; the function is called on its thread.
class Server {
public:
    explicit Server(std::function<std::string(const std::string &request)> answer)
    {
        const int listener = bound(SOCK_STREAM);
        sockaddr_in address;
        socklen_t size = sizeof address;
        if (listen(listener, 50) != 0)
            std::abort();
        getsockname(listener, reinterpret_cast<sockaddr *>(&address), &size);
        m_url = std::string("http://") + boxAddress + ':' + std::to_string(ntohs(address.sin_port)) + '/';
        std::thread([listener, answer] {
            // The fuzzer's clock interrupts.
            for (int client; (client = TEMP_FAILURE_RETRY(accept(listener, nullptr, nullptr))) >= 0;
                 close(client)) {
                const std::string bytes = answer(receiveMessage(client));
                send(client, bytes.data(), bytes.size(), MSG_NOSIGNAL);
            }
        }).detach();
    }

    /// Ends in "/".
    const std::string &url() const { return m_url; }

private:
    std::string m_url;
};

} // namespace velmo::fuzz
