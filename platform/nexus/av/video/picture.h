#pragma once

#include "core/sharedmemory.h"
#include "pipeline/libav.h"

namespace velmo::nexus {

/// Where a stream does not say, it goes by the custom for its size.
inline AVColorSpace colourSpaceOf(const AVFrame &frame)
{
    if (frame.colorspace != AVCOL_SPC_UNSPECIFIED)
        return frame.colorspace;
    return frame.width >= 1280 || frame.height > 576 ? AVCOL_SPC_BT709 : AVCOL_SPC_SMPTE170M;
}

/// A decoded frame, or one field of an interlaced one, and when it is due.
struct Picture {
    /// Always 8-bit YUV 4:2:0.
    std::shared_ptr<const AVFrame> frame;
    /// Where the frame lies; valid as long as it is.
    const SharedMemory *memory = nullptr;
    bool isSecondField = false;

    Micros time{};
    Micros duration{};
    /// See Packet.
    Micros shift{};
    /// The key picture that stands in while a seek goes on to the exact one.
    bool isPreview = false;

    /// Its width over its height, as it is meant to be seen.
    double shape() const
    {
        const AVRational pixel = frame->sample_aspect_ratio;
        return (pixel.num > 0 && pixel.den > 0 ? av_q2d(pixel) : 1.0) * frame->width / frame->height;
    }
};

} // namespace velmo::nexus
