#include "receiver.h"

#include <utility>

namespace velmo::psip {

using transport::Section;

void Receiver::cancel()
{
    const std::lock_guard lock(m_mutex);
    m_cancelled = true;
    m_changed.notify_all();
}

void Receiver::begin(Milliseconds timeout)
{
    const std::lock_guard lock(m_mutex);
    m_cancelled = false;
    m_deadline = Clock::now() + timeout;
}

bool Receiver::isCancelled() const
{
    const std::lock_guard lock(m_mutex);
    return m_cancelled;
}

bool Receiver::isOver() const
{
    const std::lock_guard lock(m_mutex);
    return m_cancelled || Clock::now() >= m_deadline;
}

void Receiver::listen(unsigned pid, std::optional<TableId> table, Milliseconds patience, const Taker &take,
                      const std::function<bool()> &hasEnough)
{
    if (hasEnough() || isOver())
        return;

    B_PSIP_CollectionRequest request;
    request.pid = pid;
    if (table) {
        request.filter.mask[0] = 0;
        request.filter.coefficient[0] = *table;
    }
    request.dataContext = this;
    request.dataCallback = [](void *context) {
        auto &self = *static_cast<Receiver *>(context);
        const std::lock_guard lock(self.m_mutex);
        self.m_hasData = true;
        self.m_changed.notify_all();
    };
    const auto ask = [&](B_PSIP_CollectionRequestType type) {
        request.type = type;
        request.buffer = m_buffer.data();
        request.length = m_buffer.size();
        return m_collect(&request, m_context) == B_ERROR_SUCCESS;
    };

    if (!ask(B_PSIP_eOpen))
        return;
    for (auto limit = Clock::now() + patience; !hasEnough() && waitForData(limit);) {
        transport::Reader sections(m_buffer.data(),
                                   ask(B_PSIP_eRead) ? std::min(request.length, m_buffer.size()) : 0);
        while (sections.size() >= 3) {
            const transport::Reader bytes = sections.take(Section::statedSize(sections.data()));
            const std::optional<Section> section = Section::parse(bytes.data(), bytes.size());
            if (section && (!table || section->tableId == *table) && take(*section))
                limit = Clock::now() + patience;
        }
    }
    ask(B_PSIP_eStop);
}

bool Receiver::waitForData(Clock::time_point limit)
{
    std::unique_lock lock(m_mutex);
    limit = std::min(limit, m_deadline);
    m_changed.wait_until(lock, limit, [this] { return m_hasData || m_cancelled; });
    return std::exchange(m_hasData, false) && !m_cancelled && Clock::now() < limit;
}

} // namespace velmo::psip
