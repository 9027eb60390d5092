/*
 * Frames messages on a stream socket as a uint32_t length in native byte order, followed by the
 * encoded bytes. send() queues a frame and tries to write at once; what the socket doesn't take
 * goes out later, from the main loop's watch or from receive() while it waits. receive() first
 * fills the input up to the length, then up to the message's end, and leaves a partial frame in
 * place for its next call. Errors on the socket and malformed frames lead to breakOff(), after
 * which receive() answers nothing.
 */
#include "base/channel.h"

#include <poll.h>
#include <unistd.h>

#include <cstring>

namespace velmo::web {

namespace {

using Length = uint32_t;
// 32 MiB, with maxSize at 8 MiB. flush() looks at it when a write takes nothing, so a backlog that
// still drains may be larger.
constexpr size_t maxUnsent = 4 * Message::maxSize;

} // namespace

Channel::~Channel()
{
    // The watch must go before its descriptor is closed, as the number may be given out again.
    m_writable.stop();
    close(m_socket);
}

bool Channel::send(const Message &message)
{
    const std::string bytes = message.encode();
    // Checked before anything is queued, so a refusal leaves the stream of frames intact.
    if (bytes.size() > Message::maxSize || message.fields.size() > Message::maxFields)
        return false;
    const Length length = bytes.size();
    m_output.append(reinterpret_cast<const char *>(&length), sizeof length).append(bytes);
    flush();
    return true;
}

std::optional<Message> Channel::receive(Clock::time_point deadline)
{
    while (!m_broken) {
        if (Length length = 0; fill(sizeof length)) {
            std::memcpy(&length, m_input.data(), sizeof length);
            if (length > Message::maxSize) {
                breakOff();
            } else if (fill(sizeof length + length)) {
                std::optional<Message> message =
                    Message::decode(std::string_view(m_input).substr(sizeof length));
                m_input.clear();
                if (!message)
                    breakOff();
                return message;
            }
        }
        // Rounded up, so that a rest of 0.4 ms polls for 1 ms instead of spinning with a timeout
        // of 0. The default deadline is long past, which makes a single try without waiting.
        const auto left = std::chrono::ceil<std::chrono::milliseconds>(deadline - Clock::now()).count();
        if (m_broken || left <= 0)
            break;
        // The main loop stands still during this wait, so queued output has to be written from
        // here. Otherwise both ends could wait for each other with full buffers.
        pollfd wanted = {m_socket, short(m_output.empty() ? POLLIN : POLLIN | POLLOUT), 0};
        poll(&wanted, 1, int(std::min<int64_t>(left, INT_MAX)));
        flush();
    }
    return std::nullopt;
}

void Channel::flush()
{
    if (m_output.empty())
        return;
    const ssize_t sent = ::send(m_socket, m_output.data(), m_output.size(), MSG_DONTWAIT | MSG_NOSIGNAL);
    if (sent > 0)
        m_output.erase(0, sent);
    else if ((errno != EAGAIN && errno != EINTR) || m_output.size() > maxUnsent)
        breakOff();

    if (m_output.empty())
        m_writable.stop();
    else if (!m_writable.isActive())
        m_writable.watch(m_socket, G_IO_OUT, [this] { flush(); });
}

bool Channel::fill(size_t size)
{
    while (m_input.size() < size) {
        char block[16384];
        const ssize_t count =
            recv(m_socket, block, std::min(sizeof block, size - m_input.size()), MSG_DONTWAIT);
        if (count <= 0) {
            if (count == 0 || (errno != EAGAIN && errno != EINTR))
                breakOff();
            return false;
        }
        m_input.append(block, count);
    }
    return true;
}

void Channel::breakOff()
{
    m_broken = true;
    // When flush() has called this, the empty output makes it go on to stop the watch.
    m_output.clear();
    shutdown(m_socket, SHUT_RDWR); // Wakes whoever watches the descriptor.
}

} // namespace velmo::web
