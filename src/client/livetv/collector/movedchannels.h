#pragma once

#include "livetv/tuner/transponder.h"

#include <psip/psip.h>

#include <QVariantMap>

namespace velmo {

/// The new programme numbers, by virtual id, of those stored channels to which their station has given
/// others, as it may with a new encoder. All must be of that station, whose channel table the second list is.
QVariantMap movedChannels(const std::vector<Service> &stored, const std::vector<B_PSIP_Channel> &table);

} // namespace velmo
