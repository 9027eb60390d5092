/*
 * Copies bytes into and out of a ring in which stream offset n lies at n % capacity. Every call
 * keeps m_start <= m_position <= m_end, with at most the ring's length between the outer two.
 */
#include "streambuffer.h"

#include <algorithm>
#include <cstdio>

namespace velmo::videoplane {

int32_t StreamBuffer::write(const void *data, int32_t size)
{
    const int32_t count = std::max<int64_t>(std::min<int64_t>({size, freeSpace(), m_totalSize - m_end}), 0);
    // With a capacity of 8 and the end at 6, four bytes go to 6, 7, 0 and 1; the end becomes 10
    // and the start 2.
    const int32_t index = m_end % capacity();
    const int32_t first = std::min(count, capacity() - index);
    const auto *bytes = static_cast<const uint8_t *>(data);
    std::copy_n(bytes, first, m_data.begin() + index);
    std::copy_n(bytes + first, count - first, m_data.begin());
    m_end += count;
    m_start = std::max(m_start, m_end - capacity());
    return count;
}

int32_t StreamBuffer::read(void *destination, int64_t length)
{
    const int32_t count = std::clamp<int64_t>(length, 0, available());
    const int32_t index = m_position % capacity();
    const int32_t first = std::min(count, capacity() - index);
    uint8_t *rest = std::copy_n(m_data.begin() + index, first, static_cast<uint8_t *>(destination));
    std::copy_n(m_data.begin(), count - first, rest);
    m_position += count;
    return count;
}

int64_t StreamBuffer::seek(int64_t offset, int whence)
{
    const int64_t base = whence == SEEK_CUR ? m_position : whence == SEEK_END ? m_totalSize : 0;
    // Compared without adding the two, so that a huge offset can't overflow.
    if (offset < -base || offset > m_totalSize - base)
        return m_position;
    m_position = base + offset;
    if (m_position < m_start || m_position > m_end)
        m_start = m_end = m_position;
    return m_position;
}

} // namespace velmo::videoplane
