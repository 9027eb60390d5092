#pragma once

#include <air/station.h>
#include <transport/packet.h>

namespace velmo::air {

/// The air's own time, which is the monotonic clock's, so that all who tune in see the same.
using Time = transport::Ticks;

inline Time now()
{
    return std::chrono::floor<Time>(
        std::chrono::floor<std::chrono::microseconds>(std::chrono::steady_clock::now().time_since_epoch()));
}

/// One strand of a multiplex: a looped file, or the tables.
class Strand {
public:
    virtual ~Strand() = default;
    /// Appends the packets that are due after `from` and not after `to`.
    virtual void send(Time from, Time to, transport::Bytes &stream) = 0;
};

/// The transport stream of a station, made only while somebody reads it. For one thread at a time.
class Multiplex {
public:
    /// A file that can't be read is silent.
    explicit Multiplex(const Station &station);

    /// The whole packets that are due after `from` and not after `to`. Within them, the strands follow each
    /// other.
    /// They take the place of what `packets` held. With `tablesOnly` it saves itself the films, if it can.
    void read(Time from, Time to, transport::Bytes &packets, bool tablesOnly = false);

private:
    std::vector<std::unique_ptr<Strand>> m_films;
    /// A recording has its films in it too. Null for one that can't be read.
    std::unique_ptr<Strand> m_tables;
};

} // namespace velmo::air
