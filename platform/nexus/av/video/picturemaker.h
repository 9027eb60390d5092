#pragma once

#include "pipeline/decoder.h"
#include "video/converter.h"
#include "video/framestore.h"
#include "video/picture.h"

#include <functional>

namespace velmo::nexus {

/// Turns packets into pictures with libavcodec, beginning with the one that was cued. Used by the decoding
/// thread alone, without the pipeline's mutex.
class PictureMaker {
public:
    using Receiver = std::function<void(Picture)>;

    /// `frameTime` serves until the stream's stamps tell better.
    PictureMaker(AVCodecID codec, Micros frameTime, FrameStore &store, Receiver receiver);

    void restart(const Decoder::Cue &cue);
    /// In a hurry it leaves out the pictures that no other needs.
    void decode(const Packet &packet, bool hurry);
    void finish();
    bool hasDecoded() const { return m_hasDecoded; }

private:
    bool open(const Packet &packet);
    void learnFrameTime(const Packet &packet);
    void showKeyAtOnce(const Packet &packet);
    bool isFarBeforeCue(const Packet &packet) const;
    void receiveFrames();
    Micros timeOf(const AVFrame &frame) const;
    std::optional<Picture> toPicture(AvFrame frame, Micros time);
    AvFrame toStored(AvFrame frame);
    void deliver(Picture picture);

    const AVCodecID m_codecId;
    FrameStore &m_store;
    const Receiver m_receiver;
    AvCodec m_codec;
    bool m_hasDecoded = false;
    Converter m_converter;
    /// The container's word on the shape of pixels, which holds over the codec's.
    AVRational m_pixelShape{};
    Turn m_turn;
    Micros m_frameTime;

    /// All that a restart forgets.
    struct Stretch {
        Decoder::Cue cue;
        bool begun = false;
        /// The first packet had no time of showing, as in AVI.
        bool decodeTimesOnly = false;
        Micros shift{};
        std::optional<Micros> lastDecodeTime;
        std::optional<Micros> lastTime;
        /// Pictures up to this time came before the key picture, or were delivered with it.
        std::optional<Micros> doneUpTo;
        /// The latest picture that is not after the cue: the exact one, unless another follows.
        std::optional<Picture> candidate;
    } m_stretch;
};

} // namespace velmo::nexus
