#pragma once

#include "tables.h"

#include <psip/psip.h>

#include <condition_variable>
#include <mutex>

namespace velmo::psip {

/// Fetches sections through the owner's collection function, on the thread that runs the queries.
class Receiver {
public:
    using Milliseconds = std::chrono::milliseconds;
    /// Answers whether the section told anything new.
    using Taker = std::function<bool(const transport::Section &)>;

    Receiver(B_PSIP_CollectionFunction collect, void *context) : m_collect(collect), m_context(context) {}

    /// Any thread. Until the next begin(), all listening ends at once.
    void cancel();
    /// Any thread. A query begins, and may take so long.
    void begin(Milliseconds timeout);
    bool isCancelled() const;
    /// Cancelled, or out of time.
    bool isOver() const;

    /// Hands `take` the sections of one table, or of all on that PID, until `hasEnough`, or until nothing new
    /// has come for `patience`.
    void listen(unsigned pid, std::optional<TableId> table, Milliseconds patience, const Taker &take,
                const std::function<bool()> &hasEnough);

private:
    using Clock = std::chrono::steady_clock;

    bool waitForData(Clock::time_point limit);

    const B_PSIP_CollectionFunction m_collect;
    void *const m_context;
    transport::Bytes m_buffer = transport::Bytes(64 * 1024);

    mutable std::mutex m_mutex;
    std::condition_variable m_changed;
    Clock::time_point m_deadline;
    bool m_cancelled = false;
    bool m_hasData = false;
};

} // namespace velmo::psip
