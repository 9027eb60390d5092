#include "sound/soundmaker.h"

namespace velmo::nexus {

namespace {

/// By how many frames a stamp differs from the count where the stream has a gap.
constexpr int64_t gap = SoundFrames(100ms).count();

int64_t numberOf(Micros time)
{
    return std::chrono::round<SoundFrames>(time).count();
}

/// AAC comes in two wrappings under one name; LOAS has this sync word.
bool isLoas(const AVPacket &packet)
{
    return packet.size > 1 && packet.data[0] == 0x56 && (packet.data[1] & 0xE0) == 0xE0;
}

} // namespace

void SoundMaker::restart()
{
    // Opened anew, as flushing does not undo all that a codec has learnt, such as samples to skip.
    m_codec = nullptr;
    m_parser = nullptr;
    m_resampler.reset();
    m_next.reset();
    m_drift = 0;
}

void SoundMaker::decode(const Packet &packet)
{
    if (m_codec && packet.format != m_format) {
        finish();
        m_codec = nullptr;
    }
    if (!m_codec) {
        const AVCodecID id =
            m_codecId == AV_CODEC_ID_AAC && isLoas(*packet.data) ? AV_CODEC_ID_AAC_LATM : m_codecId;
        if (!(m_codec = openCodec(packet, id)))
            return;
        m_format = packet.format;
        m_parser.reset(packet.format ? nullptr : av_parser_init(id));
    }
    m_shift = packet.shift;
    // What the parser still holds is from before a gap, and would pass for sound that comes late.
    const std::optional<Micros> time = packet.time();
    if (m_parser && m_next && time && numberOf(*time) > *m_next + gap)
        m_parser.reset(av_parser_init(m_codec->codec_id));
    if (m_parser)
        split(*packet.data);
    else
        send(packet.data.get());
}

void SoundMaker::finish()
{
    if (m_codec)
        send(nullptr);
}

void SoundMaker::split(const AVPacket &bytes)
{
    const AvPacket block(av_packet_alloc());
    for (int at = 0; at < bytes.size;) {
        const int64_t stamp = at == 0 ? bytes.pts : AV_NOPTS_VALUE;
        const int used = av_parser_parse2(m_parser.get(), m_codec.get(), &block->data, &block->size,
                                          bytes.data + at, bytes.size - at, stamp, stamp, 0);
        if (used <= 0 && block->size == 0)
            return;
        at += used;
        block->pts = m_parser->pts;
        // A stream that is joined in the middle begins with the rest of a block, whose time is unknown.
        if (block->size > 0 && (m_next || block->pts != AV_NOPTS_VALUE))
            send(block.get());
    }
}

void SoundMaker::send(const AVPacket *packet)
{
    avcodec_send_packet(m_codec.get(), packet);
    const AvFrame frame(av_frame_alloc());
    while (avcodec_receive_frame(m_codec.get(), frame.get()) == 0) {
        m_hasDecoded = true;
        const Block block{numberAt(toTime(frame->pts)), m_resampler.convert(*frame),
                          unsigned(frame->sample_rate), m_shift};
        m_next = block.first + int64_t(block.frames.size());
        if (!block.frames.empty())
            m_receiver(block);
    }
}

/// Stamps are rounded, and in some containers wander; so frames are counted, and the stamps win only when
/// they tell of a gap, or differ by a little for long.
int64_t SoundMaker::numberAt(std::optional<Micros> time)
{
    constexpr double little = SoundFrames(15ms).count();
    if (!time)
        return m_next.value_or(SoundFrames(1s).count());

    const int64_t stamped = numberOf(*time);
    const auto difference = double(stamped - m_next.value_or(stamped));
    m_drift += (difference - m_drift) / 16;
    if (m_next && std::abs(difference) < gap && std::abs(m_drift) < little)
        return *m_next;
    m_drift = 0;
    return stamped;
}

} // namespace velmo::nexus
