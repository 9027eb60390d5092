#pragma once

#include <deque>
#include <mutex>

namespace velmo::nexus {

class Console;

/// The green front LED. It remembers its last levels, since a blink is over before anybody can look.
/// Owned by the board; any thread may call it.
class Led {
public:
    explicit Led(Console &console);

    void setLevel(unsigned level);

private:
    std::mutex m_mutex;
    std::deque<unsigned> m_lastLevels;
};

} // namespace velmo::nexus
