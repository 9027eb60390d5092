#pragma once

#include <QtGlobal>

#include <optional>

namespace velmo {

/// Turns the decoders' time stamps (45 kHz, wrapping every 26.5 hours) into positions in milliseconds.
class MediaClock {
public:
    static constexpr quint32 ticksPerMs = 45;

    bool isSet() const { return m_origin.has_value(); }
    /// This time stamp belongs to this position.
    void set(quint32 pts, quint64 position) { m_origin = pts - quint32(position * ticksPerMs); }

    /// A time stamp up to an hour before the beginning counts as the beginning.
    quint64 position(quint32 pts) const
    {
        constexpr quint32 hour = 3'600'000 * ticksPerMs;
        const quint32 ticks = pts - m_origin.value_or(pts);
        return ticks > quint32(-hour) ? 0 : ticks / ticksPerMs;
    }

private:
    std::optional<quint32> m_origin;
};

} // namespace velmo
