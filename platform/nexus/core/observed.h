#pragma once

#include <functional>
#include <list>
#include <memory>
#include <mutex>

namespace velmo::nexus {

/// Ends an observation when it is destroyed, after a running notification.
using Subscription = std::shared_ptr<void>;

/// A value that any thread may read or change, and whose observers see every change in order.
/// Observers run on the changing thread, under the value's lock: they must not come back to it.
template <class Value>
class Observed {
public:
    using Observer = std::function<void(const Value &)>;

    Value get() const
    {
        const std::lock_guard lock(m_mutex);
        return m_value;
    }

    /// Runs change(Value &), then the observers.
    template <class Change>
    void update(Change change)
    {
        const std::lock_guard lock(m_mutex);
        change(m_value);
        for (const Observer &observer : m_observers)
            observer(m_value);
    }

    /// The observer is also told the present value, at once.
    [[nodiscard]] Subscription observe(Observer observer)
    {
        const std::lock_guard lock(m_mutex);
        observer(m_value);
        const auto entry = m_observers.insert(m_observers.end(), std::move(observer));
        return Subscription(nullptr, [this, entry](void *) {
            const std::lock_guard lock(m_mutex);
            m_observers.erase(entry);
        });
    }

private:
    mutable std::mutex m_mutex;
    Value m_value{};
    std::list<Observer> m_observers;
};

} // namespace velmo::nexus
