#pragma once

#include <unistd.h>

#include <vector>

namespace velmo::test {

/// While it lives, the process has no file descriptors left.
class DescriptorShortage {
public:
    DescriptorShortage()
    {
        for (int descriptor; (descriptor = dup(STDOUT_FILENO)) >= 0;)
            m_taken.push_back(descriptor);
    }

    ~DescriptorShortage()
    {
        for (const int descriptor : m_taken)
            close(descriptor);
    }

private:
    std::vector<int> m_taken;
};

} // namespace velmo::test
