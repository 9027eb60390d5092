#pragma once

/// Owners for the objects of the libav libraries.

#include "pipeline/pipeline.h"

#include <libav/libav.h>

namespace velmo::nexus {

template <class Type, const auto &release>
struct AvRelease {
    void operator()(Type *object) const { release(&object); }
};
template <class Type, const auto &release>
using AvOwner = std::unique_ptr<Type, AvRelease<Type, release>>;

using AvPacket = AvOwner<AVPacket, av_packet_free>;
using AvFrame = AvOwner<AVFrame, av_frame_free>;
using AvCodec = AvOwner<AVCodecContext, avcodec_free_context>;

/// The time base of all packets and frames in the pipeline.
constexpr AVRational microsecond{1, 1000000};

inline std::optional<Micros> toTime(int64_t stamp)
{
    return stamp == AV_NOPTS_VALUE ? std::nullopt : std::optional(Micros(stamp));
}

} // namespace velmo::nexus
