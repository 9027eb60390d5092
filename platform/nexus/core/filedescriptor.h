/*
 * Closes the descriptor when its owner is destroyed; moving from an owner leaves -1 behind, so the
 * number is closed only once.
 */
#pragma once

#include <unistd.h>
#include <utility>

namespace velmo::nexus {

/// Owns a file descriptor, or none.
class FileDescriptor {
public:
    explicit FileDescriptor(int number = -1) : m_number(number) {}
    FileDescriptor(FileDescriptor &&other) noexcept : m_number(std::exchange(other.m_number, -1)) {}
    // The parameter leaves with the old number and closes it.
    FileDescriptor &operator=(FileDescriptor other) noexcept
    {
        std::swap(m_number, other.m_number);
        return *this;
    }
    ~FileDescriptor()
    {
        if (m_number >= 0)
            ::close(m_number);
    }

    int get() const { return m_number; }
    explicit operator bool() const { return m_number >= 0; }

private:
    int m_number;
};

} // namespace velmo::nexus
