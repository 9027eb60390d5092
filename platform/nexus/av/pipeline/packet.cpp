#include "pipeline/packet.h"

namespace velmo::nexus {

namespace {

/// Whether a start code that is `wanted` stands among the headers at the front of a picture.
template <class Test>
bool hasStartCode(const AVPacket &packet, Test wanted)
{
    constexpr int headerRoom = 1024;
    const uint8_t *end = packet.data + std::min(packet.size, headerRoom);
    for (const uint8_t *at = packet.data; end - at > 3; ++at)
        if (at[0] == 0 && at[1] == 0 && at[2] == 1 && wanted(at[3]))
            return true;
    return false;
}

bool beginsSequence(const AVPacket &packet, AVCodecID codec)
{
    switch (codec) {
    case AV_CODEC_ID_MPEG1VIDEO:
    case AV_CODEC_ID_MPEG2VIDEO:
        return hasStartCode(packet, [](uint8_t code) { return code == 0xB3; });
    case AV_CODEC_ID_H264:
        return hasStartCode(packet, [](uint8_t code) { return (code & 0x1F) == 7; });
    case AV_CODEC_ID_MPEG4:
        return hasStartCode(packet, [](uint8_t code) { return (code & 0xF0) == 0x20; });
    case AV_CODEC_ID_VC1:
        return hasStartCode(packet, [](uint8_t code) { return code == 0x0F; });
    default:
        return avcodec_get_type(codec) == AVMEDIA_TYPE_AUDIO;
    }
}

} // namespace

void Packet::moveBy(Micros offset)
{
    for (int64_t *stamp : {&data->pts, &data->dts})
        if (*stamp != AV_NOPTS_VALUE)
            *stamp += offset.count();
}

Packet Packet::share() const
{
    return {track, AvPacket(av_packet_clone(data.get())), format, shift, turn};
}

void Packet::findKey(AVCodecID codec)
{
    if (beginsSequence(*data, codec))
        data->flags |= AV_PKT_FLAG_KEY;
}

AvCodec openCodec(const Packet &packet, AVCodecID id, const std::function<void(AVCodecContext &)> &setUp)
{
    // Decoding it would now and then succeed, and give a burst of noise.
    if (av_packet_get_side_data(packet.data.get(), AV_PKT_DATA_ENCRYPTION_INFO, nullptr))
        return nullptr;
    const AVCodec *decoder = avcodec_find_decoder(packet.format ? packet.format->codec_id : id);
    if (!decoder || decoder->type != avcodec_get_type(id))
        return nullptr;
    AvCodec codec(avcodec_alloc_context3(decoder));
    if (packet.format && avcodec_parameters_to_context(codec.get(), packet.format.get()) < 0)
        return nullptr;
    codec->pkt_timebase = microsecond;
    codec->max_pixels = 4096 * 4096;
    // Damage is everyday business on the air, and the codec would write a line for each block of it.
    codec->log_level_offset = AV_LOG_TRACE;
    if (setUp)
        setUp(*codec);
    return avcodec_open2(codec.get(), decoder, nullptr) == 0 ? std::move(codec) : nullptr;
}

} // namespace velmo::nexus
