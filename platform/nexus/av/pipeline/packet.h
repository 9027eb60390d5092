#pragma once

#include "pipeline/libav.h"

#include <functional>

namespace velmo::nexus {

/// What makes a picture stand upright.
struct Turn {
    /// First upside down, then clockwise by 0, 90, 180 or 270 degrees: together, any mirroring.
    bool flipped = false;
    int degrees = 0;
};

/// A piece of a track, as a rule one picture or one block of sound.
struct Packet {
    unsigned track = 0;
    AvPacket data;
    /// What the container says of the track; null where the decoder has to go by the bytes.
    std::shared_ptr<const AVCodecParameters> format;
    /// Add this to its times to get the stream's own: see Timeline.
    Micros shift{};
    Turn turn{};

    /// When it is shown and when it is decoded; where one is missing, the other stands in.
    std::optional<Micros> time() const { return toTime(data->pts != AV_NOPTS_VALUE ? data->pts : data->dts); }
    std::optional<Micros> decodeTime() const
    {
        return toTime(data->dts != AV_NOPTS_VALUE ? data->dts : data->pts);
    }
    void moveBy(Micros offset);
    /// Another packet with the same bytes.
    Packet share() const;

    /// Decoding can begin with it.
    bool isKey() const { return data->flags & AV_PKT_FLAG_KEY; }
    /// For the tracks of transport streams, where only the bytes tell that.
    void findKey(AVCodecID codec);
};

/// Opens the codec that the packet's container names, or else the one given. Null on failure.
AvCodec openCodec(const Packet &packet, AVCodecID codec,
                  const std::function<void(AVCodecContext &)> &setUp = {});

} // namespace velmo::nexus
