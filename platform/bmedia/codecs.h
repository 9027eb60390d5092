#pragma once

#include <bmedia/probe.h>

struct AVCodecParameters;

namespace velmo::bmedia {

/// The probe's number for a track's codec; 0 for one that the chip lacks.
int codecNumber(const AVCodecParameters &parameters);

} // namespace velmo::bmedia
