/*
 * Moves bytes through a ring in which stream offset p lies at p % capacity, so the capacity must
 * not be 0. m_start <= m_position <= m_end holds throughout.
 */
#include "streamwindow.h"

#include <algorithm>
#include <cstdio>

namespace velmo {

size_t StreamWindow::write(std::string_view bytes)
{
    if (m_totalSize > 0)
        bytes = bytes.substr(0, size_t(std::max<int64_t>(m_totalSize - m_end, 0)));
    const size_t count = std::min(bytes.size(), freeSpace());
    const size_t at = m_end % capacity();
    // With a capacity of 8 and m_end at 6, 5 bytes go to 6 and 7 and then to 0 to 2.
    const size_t beforeWrap = bytes.copy(&m_bytes[at], std::min(count, capacity() - at));
    bytes.copy(m_bytes.data(), count - beforeWrap, beforeWrap);
    m_end += int64_t(count);
    // Gives up the overwritten bytes. It can't pass m_position, since count is at most
    // freeSpace().
    m_start = std::max(m_start, m_end - int64_t(capacity()));
    return count;
}

size_t StreamWindow::read(char *buffer, size_t size)
{
    const size_t count = std::min(size, unread());
    const size_t at = m_position % capacity();
    const size_t beforeWrap = std::min(count, capacity() - at);
    std::copy_n(m_bytes.data(), count - beforeWrap, std::copy_n(&m_bytes[at], beforeWrap, buffer));
    m_position += int64_t(count);
    return count;
}

bool StreamWindow::seek(int64_t offset, int whence)
{
    int64_t target = whence == SEEK_CUR ? m_position : whence == SEEK_END ? m_totalSize : 0;
    if (__builtin_add_overflow(target, offset, &target))
        return false;
    if (target < m_start || target > m_end) {
        if (target < 0 || target > m_totalSize)
            return false;
        // Emptied at the target, where the next write must continue.
        m_start = m_end = target;
    }
    m_position = target;
    return true;
}

} // namespace velmo
