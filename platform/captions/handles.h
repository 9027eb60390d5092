#pragma once

#include <map>
#include <memory>
#include <mutex>

namespace velmo::captions {

/// The objects behind one kind of handle. Handles are numbers that are never given out twice.
template <typename Handle, typename Object>
class Handles {
public:
    Handle add(std::shared_ptr<Object> object)
    {
        const std::lock_guard lock(m_mutex);
        return m_objects.emplace(reinterpret_cast<Handle>(++m_last), std::move(object)).first->first;
    }

    /// Null for a stale handle.
    std::shared_ptr<Object> find(Handle handle)
    {
        const std::lock_guard lock(m_mutex);
        const auto entry = m_objects.find(handle);
        return entry == m_objects.end() ? nullptr : entry->second;
    }

    bool remove(Handle handle)
    {
        const std::lock_guard lock(m_mutex);
        return m_objects.erase(handle);
    }

private:
    std::mutex m_mutex;
    std::map<Handle, std::shared_ptr<Object>> m_objects;
    uintptr_t m_last = 0;
};

} // namespace velmo::captions
