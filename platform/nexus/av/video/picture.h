#pragma once

#include "pipeline/libav.h"

namespace velmo::nexus {

/// A decoded frame, or one field of an interlaced one, and when it is due.
struct Picture {
    /// Always 8-bit YUV 4:2:0.
    std::shared_ptr<const AVFrame> frame;
    /// The frame before an interlaced one, which tells what has moved; may be null.
    std::shared_ptr<const AVFrame> previous;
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
