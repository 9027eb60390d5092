/*
 * Shifts GPS seconds to the epoch of 1970 and takes off the leap seconds.
 */
#include "broadcasttime.h"

#include <algorithm>
#include <iterator>

namespace velmo {

namespace {

constexpr quint32 gpsEpoch = 315964800;
/// Each is the inserted second itself.
constexpr quint32 leapSeconds[] = {46828800,  78364801,  109900802, 173059203, 252028804, 315187205,
                                   346723206, 393984007, 425520008, 457056009, 504489610, 551750411,
                                   599184012, 820108813, 914803214, 1025136015};

} // namespace

quint32 gpsToUtc(quint32 gps)
{
    // An inserted second counts as passed, so it repeats the UTC second before it: 46828799 and
    // 46828800 both give 362793599.
    const auto passed = std::upper_bound(std::begin(leapSeconds), std::end(leapSeconds), gps);
    return gps + gpsEpoch - quint32(passed - std::begin(leapSeconds));
}

quint32 eventStartToUtc(quint32 gps, uint stationsOffset)
{
    return stationsOffset < 60 ? gps + gpsEpoch - stationsOffset : gpsToUtc(gps + 1);
}

} // namespace velmo
