#include "sources/timeline.h"

#include <algorithm>

namespace velmo::nexus {

namespace {

/// Streams without decoding times go back by a few pictures all the time.
constexpr Micros reordering = 300ms;
constexpr Micros longestStep = 200ms;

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
    // The last packet before a gap in its track may come only after it, when the others are far ahead.
    const bool follows = !isNew && advance <= longestStep;
    if (advance >= -reordering && (follows || isNear(track.offset))) {
        track.step = std::clamp<Micros>(advance, 0us, longestStep);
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
