#pragma once

/// From the transponders that a scan has found to the channel list.

#include "livetv/tuner/transponder.h"

#include <QVariant>

namespace velmo {

/// Whether one of them lies on or near this frequency; see sameFrequency().
bool freqIsTheSame(const std::vector<Transponder> &transponders, uint frequency, bool includeEqual);

/// Drops a transponder that was found again right beside itself, programmes without a picture, and those
/// whose channel number an earlier one has.
void removeInvalidPrograms(std::vector<Transponder> &transponders);

/// A record as the setting "channels" holds it for each programme that has a picture and a channel number.
QVariantList channelRecords(const std::vector<Transponder> &transponders);

void printChannels(const std::vector<Transponder> &transponders);

} // namespace velmo
