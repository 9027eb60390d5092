#pragma once

#include "audioplayer.h"

#include <optional>

namespace velmo {

/// The sound in a WAV file of one or two channels and at most 1 MiB of samples. A file that is no RIFF
/// file counts as raw samples in the default format.
std::optional<AudioPlayer::SampleData> readWAV(const QString &fileName);

} // namespace velmo
