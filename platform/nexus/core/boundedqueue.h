#pragma once

#include <deque>
#include <mutex>
#include <utility>

namespace velmo::nexus {

/// Holds events from one thread until another fetches them. Like a chip's FIFO it loses what comes while
/// it is full.
template <class Event>
class BoundedQueue {
public:
    void push(const Event &event)
    {
        const std::lock_guard lock(m_mutex);
        if (m_events.size() < capacity)
            m_events.push_back(event);
        else
            m_overflowed = true;
    }

    /// The result is how many were there, at most `room`.
    size_t pop(Event *events, size_t room)
    {
        const std::lock_guard lock(m_mutex);
        size_t count = 0;
        for (; count < room && !m_events.empty(); m_events.pop_front())
            events[count++] = m_events.front();
        return count;
    }

    bool isEmpty() const
    {
        const std::lock_guard lock(m_mutex);
        return m_events.empty();
    }

    /// Whether any was lost since this was last asked.
    bool takeOverflow()
    {
        const std::lock_guard lock(m_mutex);
        return std::exchange(m_overflowed, false);
    }

private:
    static constexpr size_t capacity = 256;

    mutable std::mutex m_mutex;
    std::deque<Event> m_events;
    bool m_overflowed = false;
};

} // namespace velmo::nexus
