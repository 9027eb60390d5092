#pragma once

#include "pipeline/packet.h"
#include "sound/resampler.h"

#include <functional>

namespace velmo::nexus {

/// Turns packets into the board's sound with libavcodec. Used by the decoding thread alone, without the
/// pipeline's mutex.
class SoundMaker {
public:
    struct Block {
        /// The number of its first frame. Blocks follow each other seamlessly unless the stream has a gap.
        int64_t first = 0;
        std::vector<SoundFrame> frames;
        unsigned sourceRate = 0;
        /// See Packet.
        Micros shift{};
    };
    using Receiver = std::function<void(const Block &)>;

    SoundMaker(AVCodecID codec, Receiver receiver) : m_codecId(codec), m_receiver(std::move(receiver)) {}

    void restart();
    void decode(const Packet &packet);
    void finish();
    bool hasDecoded() const { return m_hasDecoded; }

private:
    void split(const AVPacket &bytes);
    void send(const AVPacket *packet);
    int64_t numberAt(std::optional<Micros> time);

    const AVCodecID m_codecId;
    const Receiver m_receiver;
    AvCodec m_codec;
    std::shared_ptr<const AVCodecParameters> m_format;
    bool m_hasDecoded = false;
    /// For PES packets, which hold any number of the codec's blocks, or parts of them.
    struct ParserEnd {
        void operator()(AVCodecParserContext *parser) const { av_parser_close(parser); }
    };
    std::unique_ptr<AVCodecParserContext, ParserEnd> m_parser;
    Resampler m_resampler;

    Micros m_shift{};
    std::optional<int64_t> m_next;
    /// By how many frames the stamps have lately been ahead of the count.
    double m_drift = 0;
};

} // namespace velmo::nexus
