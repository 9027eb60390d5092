#pragma once

/// What message filters and record pumps share.

#include "pipeline/source.h"

#include <transport/packet.h>

#include <algorithm>
#include <map>

namespace velmo::nexus {

/// Sees the transport packets of some PID channels, and keeps what it makes of them for its reader.
class Tap : public Part {
public:
    virtual void take(transport::Packet packet) = 0;
    virtual bool wantsOnlySections() const { return false; }

    NEXUS_Error attach(NEXUS_PidChannelHandle handle)
    {
        const auto channel = handles::find<Channel>(handle);
        if (!channel || !channel->source || m_channels.count(handle))
            return NEXUS_INVALID_PARAMETER;
        channel->taps.push_back(this);
        m_channels[handle] = channel;
        return NEXUS_SUCCESS;
    }

    NEXUS_Error detach(NEXUS_PidChannelHandle handle)
    {
        const auto entry = m_channels.extract(handle);
        if (!entry)
            return NEXUS_INVALID_PARAMETER;
        std::vector<Tap *> &taps = entry.mapped()->taps;
        taps.erase(std::find(taps.begin(), taps.end(), this));
        return NEXUS_SUCCESS;
    }

    void detachAll()
    {
        while (isAttached())
            detach(m_channels.begin()->first);
    }

    bool isAttached() const { return !m_channels.empty(); }

    /// All that waits. It stays in place while more comes.
    void lend(const void **data, size_t *size)
    {
        m_lent.erase(m_lent.begin(), m_lent.begin() + ptrdiff_t(std::exchange(m_read, 0)));
        m_lent.insert(m_lent.end(), m_fresh.begin(), m_fresh.end());
        m_fresh.clear();
        *data = m_lent.data();
        *size = m_lent.size();
    }

    NEXUS_Error giveBack(size_t size)
    {
        if (size > m_lent.size() - m_read)
            return NEXUS_INVALID_PARAMETER;
        m_read += size;
        return NEXUS_SUCCESS;
    }

protected:
    size_t waiting() const { return m_lent.size() - m_read + m_fresh.size(); }

    /// False when it doesn't fit.
    bool keep(const uint8_t *data, size_t size, size_t capacity)
    {
        if (waiting() + size > capacity)
            return false;
        m_fresh.insert(m_fresh.end(), data, data + size);
        return true;
    }

    void dropAll()
    {
        m_fresh.clear();
        m_read = m_lent.size();
    }

private:
    void close() override
    {
        const Lock lock = lockPipeline();
        m_closed = true;
        detachAll();
    }

    std::map<NEXUS_PidChannelHandle, std::shared_ptr<Channel>> m_channels;
    transport::Bytes m_fresh;
    transport::Bytes m_lent;
    /// How much of that was given back.
    size_t m_read = 0;
};

/// The body of the calls that hand a tap's buffer out.
template <class Kind>
NEXUS_Error lendFrom(const void *handle, const void **data, size_t *size)
{
    *data = nullptr;
    *size = 0;
    return with<Kind>(handle, [=](Kind &self) { self.lend(data, size); });
}

} // namespace velmo::nexus
