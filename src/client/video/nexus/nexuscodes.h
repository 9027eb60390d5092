#pragma once

/// From the probe's numbers for containers and codecs to the chip's, and from those to names for the log.
/// An unknown container counts as a transport stream, an unknown codec as none; an unknown name is empty.

namespace velmo {

int nexusTransportType(int probeType);
int nexusVideoCodec(int probeCodec);
int nexusAudioCodec(int probeCodec);

const char *transportName(int nexusType);
const char *videoCodecName(int nexusCodec);
const char *audioCodecName(int nexusCodec);

} // namespace velmo
