#pragma once

#include <air/multiplex.h>

#include <array>

namespace velmo::air {

/// Where a packet has its PTS and its DTS, if it has them; 0 for one that it lacks.
std::array<size_t, 2> stampOffsets(transport::Packet packet);

/// What has to be known of a transport-stream file to play it round and round: when each packet is due, and
/// what it carries. It never changes, and is shared between threads.
class Recording {
public:
    struct Track {
        uint8_t type = 0;
        unsigned pid = 0;
    };

    /// Reads the whole file, unless that was done lately. Null when it holds no packets.
    static std::shared_ptr<const Recording> of(const std::string &path);

    const std::string &path() const { return m_path; }
    int64_t packets() const { return m_marks.back().packet; }
    /// In the file, in bytes.
    int64_t positionOf(int64_t packet) const { return m_lead + packet * int64_t(transport::packetSize); }
    /// Of one round.
    Time length() const { return m_marks.back().time; }
    /// How many packets are due up to this time of a round.
    int64_t packetsUpTo(Time time) const;
    /// What its own clock shows when a round begins.
    Time clockAtStart() const { return m_clockAtStart; }
    /// How far a PID's continuity counter goes on in a round.
    unsigned counterStep(unsigned pid) const { return m_counterSteps[pid]; }

    /// Those of its first programme.
    const std::vector<Track> &tracks() const { return m_tracks; }
    /// The PID whose PCR gives the pace at first; the null PID in a file without any.
    unsigned clockPid() const { return m_clockPid; }

private:
    class Indexer;

    struct Mark {
        int64_t packet;
        Time time;
    };

    std::string m_path;
    /// The bytes before the first packet.
    int64_t m_lead = 0;
    /// The start, the PCRs and the end; between them the packets are spread evenly.
    std::vector<Mark> m_marks;
    Time m_clockAtStart{};
    std::array<uint8_t, transport::nullPid + 1> m_counterSteps{};
    std::vector<Track> m_tracks;
    unsigned m_clockPid = transport::nullPid;
};

} // namespace velmo::air
