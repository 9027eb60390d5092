/*
 * Holds a station's freshly read channel table against the stored channels, and gives a new
 * programme number to each stored one that the table lists only under others.
 */
#include "movedchannels.h"

namespace velmo {

namespace {

/// Numbers above 99 are stored as others.
bool isSameChannel(const Service &stored, const B_PSIP_Channel &listed)
{
    if (listed.major > 99 || listed.minor > 99)
        return listed.sourceId != 0 && listed.sourceId == stored.sourceId;
    return QString("%1.%2").arg(listed.major).arg(listed.minor) == stored.virtualChannelId;
}

} // namespace

QVariantMap movedChannels(const std::vector<Service> &stored, const std::vector<B_PSIP_Channel> &table)
{
    QVariantMap moved;
    for (const Service &channel : stored) {
        uint program = 0;
        for (const B_PSIP_Channel &listed : table) {
            const bool isWhereItWas = listed.programNumber == channel.programNumber;
            // The first match counts until one with the stored number turns up: stored 3 against
            // listed 5 and then 3 gives 3, so nothing has moved.
            if (isSameChannel(channel, listed) && (program == 0 || isWhereItWas))
                program = listed.programNumber;
        }
        if (program != 0 && program != channel.programNumber)
            moved[channel.virtualChannelId] = program;
    }
    return moved;
}

} // namespace velmo
