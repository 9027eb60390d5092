#pragma once

#include <nexus/types.h>

#include <map>
#include <memory>
#include <mutex>

namespace velmo::nexus {

/// The units of one kind that the host has offered, each to one holder at a time. Any thread may use it.
class Slots {
public:
    /// Frees its unit when it is destroyed.
    using Lease = std::shared_ptr<void>;

    explicit Slots(unsigned count) : m_count(count) {}

    /// False when the chip has no such unit, or it is on offer already.
    bool offer(unsigned index)
    {
        const std::lock_guard lock(m_mutex);
        return index < m_count && m_leases.try_emplace(index).second;
    }

    /// Null when the unit, or with NEXUS_ANY_ID each unit, is taken or was not offered.
    Lease acquire(unsigned index)
    {
        const std::lock_guard lock(m_mutex);
        for (auto &[number, holder] : m_leases) {
            if ((index == number || index == NEXUS_ANY_ID) && holder.expired()) {
                Lease lease = std::make_shared<bool>();
                holder = lease;
                return lease;
            }
        }
        return nullptr;
    }

    unsigned acquired() const
    {
        const std::lock_guard lock(m_mutex);
        unsigned count = 0;
        for (const auto &[number, holder] : m_leases)
            count += !holder.expired();
        return count;
    }

private:
    const unsigned m_count;
    mutable std::mutex m_mutex;
    std::map<unsigned, std::weak_ptr<void>> m_leases;
};

} // namespace velmo::nexus
