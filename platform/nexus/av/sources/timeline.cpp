#include "sources/timeline.h"

#include <algorithm>

namespace velmo::nexus {

namespace {

/// Streams without decoding times go back by a few pictures all the time.
constexpr Micros reordering = 300ms;
/// A picture that stands for seconds is complete only when the next begins, so tracks may start further
/// apart.
constexpr Micros startSkew = 10s;

} // namespace

void Timeline::place(Packet &packet)
{
    const std::optional<Micros> stamp = packet.decodeTime();
    if (!stamp) {
        const auto known = m_tracks.find(packet.track);
        packet.shift = -(known == m_tracks.end() ? m_offset : known->second.offset);
        return;
    }
    if (const Micros delay = *packet.time() - *stamp; delay < 0s || delay > trackSkew)
        packet.data->pts = AV_NOPTS_VALUE;

    const Micros reached = m_reached.value_or(*stamp);
    const auto isNear = [&](Micros offset) {
        return std::chrono::abs(*stamp + offset - reached) <= trackSkew;
    };
    const auto [entry, isNew] = m_tracks.try_emplace(packet.track, Track{m_offset, *stamp + m_offset, 0us});
    Track &track = entry->second;

    const Micros advance = *stamp + track.offset - track.last;
    const Micros lead = *stamp + track.offset - reached;
    // A track that goes on is never too late: its last packet before a gap may come only after it.
    if (isNew ? std::chrono::abs(lead) <= startSkew : advance >= -reordering && lead <= trackSkew) {
        track.step = std::clamp<Micros>(advance, 0us, 200ms);
    } else if (track.offset != m_offset && isNear(m_offset)) {
        track.offset = m_offset;
    } else {
        const bool keptUp = !isNew && track.last >= reached - trackSkew;
        track.offset = m_offset = (keptUp ? track.last + track.step : reached) - *stamp;
    }

    track.last = *stamp + track.offset;
    m_reached = std::max(reached, track.last);
    packet.moveBy(track.offset);
    packet.shift = -track.offset;
}

} // namespace velmo::nexus
