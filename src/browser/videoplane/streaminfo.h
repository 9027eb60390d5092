#pragma once

#include <bmedia/probe.h>
#include <nexus/codecs.h>

#include <cmath>

namespace velmo::videoplane {

/// What the probe has found, in the chip's numbering. Of several tracks of a kind it names the last.
struct StreamInfo {
    NEXUS_TransportType container = NEXUS_TransportType_eUnknown;
    NEXUS_VideoCodec videoCodec = NEXUS_VideoCodec_eNone;
    NEXUS_AudioCodec audioCodec = NEXUS_AudioCodec_eUnknown;
    uint16_t videoTrack = 0;
    uint16_t audioTrack = 0;
    double durationMs = NAN;
    bool hasIndex = false;
    uint32_t maxBitrate = 0;
    bmedia_mp4_range moov, mdat;
};

/// Blocks for as long as the reader does.
StreamInfo probeStream(bfile_io_read *reader);

} // namespace velmo::videoplane
