#pragma once

#include <cstdint>
#include <vector>

namespace velmo::videoplane {

/// A window over a stream, kept in a ring. New bytes take the place of those that have been read, and never
/// of others. It has no lock of its own.
class StreamBuffer {
public:
    StreamBuffer(int32_t capacity, int64_t totalSize) : m_data(capacity), m_totalSize(totalSize) {}

    int32_t capacity() const { return int32_t(m_data.size()); }
    int64_t totalSize() const { return m_totalSize; }
    int64_t position() const { return m_position; }
    int64_t windowStart() const { return m_start; }
    int64_t windowEnd() const { return m_end; }
    int32_t available() const { return int32_t(m_end - m_position); }
    int32_t freeSpace() const { return capacity() - available(); }
    /// The window reaches to the stream's end.
    bool holdsEnd() const { return m_end >= m_totalSize; }

    /// Both answer how many bytes they copied. Writing goes on at the window's end.
    int32_t write(const void *data, int32_t size);
    int32_t read(void *destination, int64_t length);
    /// As lseek. A place outside the window starts an empty one there; one outside the stream changes
    /// nothing.
    int64_t seek(int64_t offset, int whence);

private:
    std::vector<uint8_t> m_data;
    int64_t m_totalSize;
    int64_t m_start = 0;
    int64_t m_position = 0;
    int64_t m_end = 0;
};

} // namespace velmo::videoplane
