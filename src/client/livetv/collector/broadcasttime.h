#pragma once

/// Broadcasters count GPS seconds, from 1980-01-06 on and with the leap seconds that UTC leaves out.

#include <QtGlobal>

namespace velmo {

/// A station's event tables are about three hours each, and move up at every full three hours UTC.
constexpr qint64 secondsPerTable = 3 * 3600;

/// In seconds since 1970, by the leap seconds up to 2012.
quint32 gpsToUtc(quint32 gps);

/// When an event begins, in seconds since 1970. Stations disagree on how many leap seconds there have been,
/// and each plans its events by the number that it sends; only one that is absurd gives way to ours.
quint32 eventStartToUtc(quint32 gps, uint stationsOffset);

} // namespace velmo
