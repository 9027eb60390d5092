#pragma once

#include "pipeline/packet.h"

#include <map>

namespace velmo::nexus {

/// The time stamps of a broadcast wrap, and jump where it was spliced. This moves packets so that time goes
/// on evenly, all tracks by the same amount, and notes in each how far.
class Timeline {
public:
    void place(Packet &packet);
    void forget(unsigned track) { m_tracks.erase(track); }

private:
    struct Track {
        Micros offset;
        Micros last;
        Micros step;
    };

    std::map<unsigned, Track> m_tracks;
    /// Of the track that jumped last.
    Micros m_offset{};
    /// The furthest that any track has come.
    std::optional<Micros> m_reached;
};

} // namespace velmo::nexus
