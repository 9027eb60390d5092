#pragma once

#include <nexus/codecs.h>

namespace velmo::nexus {

/// The codecs that the chip has, by the names of libavcodec's codecs; null for any other. Where a file
/// names a closer relative, such as another layout of PCM, that one is taken.
const char *videoDecoderName(NEXUS_VideoCodec codec);
const char *audioDecoderName(NEXUS_AudioCodec codec);

} // namespace velmo::nexus
