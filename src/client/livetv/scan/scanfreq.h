#pragma once

#include "livetv/tuner/transponder.h"

#include <optional>

namespace velmo {

class TVTuner;

/// One step of a channel scan: tunes, waits for the tuner's word and reads the programmes. Nothing when there
/// is no station. Blocks the calling thread, for seconds at worst.
std::optional<Transponder> scanFreq(TVTuner &tuner, uint frequency);

} // namespace velmo
