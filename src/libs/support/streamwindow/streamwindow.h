#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

namespace velmo {

/// A window on a far stream, kept in a ring. What was read stays in it until new bytes need the room. It has
/// no lock of its own.
class StreamWindow {
public:
    /// A total size of 0 is unknown.
    StreamWindow(int64_t totalSize, size_t capacity) : m_totalSize(totalSize), m_bytes(capacity) {}

    int64_t totalSize() const { return m_totalSize; }
    size_t capacity() const { return m_bytes.size(); }
    int64_t position() const { return m_position; }
    /// Writing goes on here.
    int64_t end() const { return m_end; }
    size_t unread() const { return size_t(m_end - m_position); }
    size_t freeSpace() const { return capacity() - unread(); }
    /// It reaches to the end of the stream.
    bool isComplete() const { return m_totalSize > 0 && m_end >= m_totalSize; }

    /// Both answer how many bytes they have moved.
    size_t write(std::string_view bytes);
    size_t read(char *buffer, size_t size);
    /// As lseek. A place outside the window empties it. False for one outside the stream.
    bool seek(int64_t offset, int whence);

private:
    int64_t m_totalSize;
    std::vector<char> m_bytes;
    int64_t m_start = 0;
    int64_t m_position = 0;
    int64_t m_end = 0;
};

} // namespace velmo
