/*
 * Keeps a window of a stream in a circular array, addressed by positions in the whole stream; a
 * position modulo the capacity is its index. Writing extends the window's end and reading moves a
 * position within it, so bytes already read stay available for seeking back until overwritten.
 */
#include "httpringbuffer.h"

#include <algorithm>

namespace velmo {

size_t HttpRingBuffer::write(std::string_view bytes)
{
    const size_t count = std::min(bytes.size(), capacity() - unread());
    const size_t at = m_end % capacity();
    // With a capacity of 10 and an end of 8, five bytes split into two at the back and three at
    // the front.
    const size_t beforeWrap = bytes.copy(&m_bytes[at], std::min(count, capacity() - at));
    bytes.copy(m_bytes.data(), count - beforeWrap, beforeWrap);
    m_end += int64_t(count);
    m_start = std::max(m_start, m_end - int64_t(capacity()));
    return count;
}

size_t HttpRingBuffer::read(char *buffer, size_t size)
{
    const size_t count = std::min(size, unread());
    const size_t at = m_position % capacity();
    const size_t beforeWrap = std::min(count, capacity() - at);
    std::copy_n(m_bytes.data(), count - beforeWrap, std::copy_n(&m_bytes[at], beforeWrap, buffer));
    m_position += int64_t(count);
    return count;
}

bool HttpRingBuffer::seek(int64_t position)
{
    if (position < m_start || position > m_end) {
        if (position < 0 || position > m_totalSize)
            return false;
        // A target outside the window discards its contents, and the next write must continue from
        // there.
        m_start = m_end = position;
    }
    m_position = position;
    return true;
}

} // namespace velmo
