#include "video/picturemaker.h"

#include <libyuv/rotate.h>

#include <algorithm>

namespace velmo::nexus {

namespace {

/// Matroska rounds its stamps to milliseconds.
constexpr Micros rounding = 1ms;

/// Each thread holds pictures back by one more. That pays only for the heavy codecs, and most in files, where
/// a seek has to decode seconds of film in a moment. With pictures that come seldom it would cost many
/// seconds.
int threadsFor(AVCodecID codec, bool isFile, Micros duration)
{
    const bool isHeavy = (codec == AV_CODEC_ID_H264 || codec == AV_CODEC_ID_VP8) && duration < 500ms;
    return isHeavy ? std::clamp(int(std::thread::hardware_concurrency()), 1, isFile ? 6 : 4) : 1;
}

AvFrame turned(const AVFrame &from, const Turn &turn, FrameStore &store)
{
    const bool onItsSide = turn.degrees % 180 != 0;
    AvFrame to = onItsSide ? store.makeLike(from, from.height, from.width)
                           : store.makeLike(from, from.width, from.height);
    if (!to)
        return nullptr;
    libyuv::I420Rotate(from.data[0], from.linesize[0], from.data[1], from.linesize[1], from.data[2],
                       from.linesize[2], to->data[0], to->linesize[0], to->data[1], to->linesize[1],
                       to->data[2], to->linesize[2], from.width, turn.flipped ? -from.height : from.height,
                       libyuv::RotationMode(turn.degrees));
    to->colorspace = colourSpaceOf(from);
    to->interlaced_frame = 0;
    if (onItsSide)
        to->sample_aspect_ratio = av_inv_q(from.sample_aspect_ratio);
    return to;
}

} // namespace

PictureMaker::PictureMaker(AVCodecID codec, Micros frameTime, FrameStore &store, Receiver receiver)
    : m_codecId(codec), m_store(store), m_receiver(std::move(receiver)), m_frameTime(frameTime)
{
}

void PictureMaker::restart(const Decoder::Cue &cue)
{
    if (m_codec)
        avcodec_flush_buffers(m_codec.get());
    m_stretch = {};
    m_stretch.cue = cue;
}

void PictureMaker::decode(const Packet &packet, bool hurry)
{
    if (!m_codec && !open(packet))
        return;
    m_pixelShape = packet.format ? packet.format->sample_aspect_ratio : AVRational{};
    m_turn = packet.turn;
    m_stretch.shift = packet.shift;
    learnFrameTime(packet);
    if (!std::exchange(m_stretch.begun, true)) {
        m_stretch.decodeTimesOnly = packet.data->pts == AV_NOPTS_VALUE;
        showKeyAtOnce(packet);
    }

    const bool skips = isFarBeforeCue(packet) || (hurry && !m_stretch.decodeTimesOnly);
    m_codec->skip_frame = skips ? AVDISCARD_NONREF : AVDISCARD_DEFAULT;
    avcodec_send_packet(m_codec.get(), packet.data.get());
    receiveFrames();
}

void PictureMaker::finish()
{
    if (m_codec) {
        avcodec_send_packet(m_codec.get(), nullptr);
        receiveFrames();
    }
    if (m_stretch.candidate)
        m_receiver(*std::exchange(m_stretch.candidate, std::nullopt));
}

bool PictureMaker::open(const Packet &packet)
{
    m_codec = openCodec(packet, m_codecId, [&](AVCodecContext &codec) {
        codec.thread_count = threadsFor(m_codecId, bool(packet.format), Micros(packet.data->duration));
        m_store.supply(codec);
    });
    return m_codec != nullptr;
}

void PictureMaker::learnFrameTime(const Packet &packet)
{
    const std::optional<Micros> time = toTime(packet.data->dts);
    const std::optional<Micros> last = std::exchange(m_stretch.lastDecodeTime, time);
    if (time && last && *time > *last && *time - *last <= 1s)
        m_frameTime = *time - *last;
}

/// A codec holds each picture back until it has seen a few more. Told that none follow, it gives the key
/// picture up at once; then it starts over with the same packet.
void PictureMaker::showKeyAtOnce(const Packet &packet)
{
    if (!packet.time())
        return;
    const Micros time = *packet.time();
    const bool isExact = time >= m_stretch.cue.time.value_or(time) - rounding;
    m_stretch.doneUpTo = time - rounding;
    if (!isExact && !m_stretch.cue.preview)
        return;

    AvFrame frame(av_frame_alloc());
    m_codec->skip_frame = AVDISCARD_DEFAULT;
    avcodec_send_packet(m_codec.get(), packet.data.get());
    if (avcodec_receive_frame(m_codec.get(), frame.get()) < 0) {
        avcodec_send_packet(m_codec.get(), nullptr);
        avcodec_receive_frame(m_codec.get(), frame.get());
    }
    if (std::optional<Picture> picture = toPicture(std::move(frame), time)) {
        picture->isPreview = !isExact;
        if (isExact) {
            m_stretch.doneUpTo = time + rounding;
            m_stretch.cue = {};
        }
        m_receiver(std::move(*picture));
    }
    avcodec_flush_buffers(m_codec.get());
}

bool PictureMaker::isFarBeforeCue(const Packet &packet) const
{
    // Times that are told from the order of pictures are right only some pictures after the last gap.
    const Micros margin = (m_stretch.decodeTimesOnly ? 16 : 3) * m_frameTime;
    return m_stretch.cue.time && packet.time() && *packet.time() < *m_stretch.cue.time - margin;
}

void PictureMaker::receiveFrames()
{
    for (;;) {
        AvFrame frame(av_frame_alloc());
        if (avcodec_receive_frame(m_codec.get(), frame.get()) < 0)
            return;
        const Micros time = timeOf(*frame);
        const Micros gap = time - std::exchange(m_stretch.lastTime, time).value_or(time);
        if (time <= m_stretch.doneUpTo)
            continue;
        m_stretch.doneUpTo.reset();
        if (std::optional<Picture> picture = toPicture(std::move(frame), time)) {
            // Where each field comes in a packet of its own, a frame lasts for two packets.
            picture->duration = std::clamp(gap, m_frameTime, 2 * m_frameTime);
            deliver(std::move(*picture));
        }
    }
}

Micros PictureMaker::timeOf(const AVFrame &frame) const
{
    if (frame.pts != AV_NOPTS_VALUE)
        return Micros(frame.pts);
    // That is the time of the packet which pushed it out of the codec, some pictures after its own.
    if (m_stretch.decodeTimesOnly && frame.pkt_dts != AV_NOPTS_VALUE)
        return Micros(frame.pkt_dts) - m_codec->has_b_frames * m_frameTime;
    return m_stretch.lastTime ? *m_stretch.lastTime + m_frameTime : m_stretch.lastDecodeTime.value_or(1s);
}

std::optional<Picture> PictureMaker::toPicture(AvFrame frame, Micros time)
{
    if (frame->width <= 0 || frame->height <= 0 || !(frame = toStored(std::move(frame))))
        return std::nullopt;
    if (m_pixelShape.num > 0)
        frame->sample_aspect_ratio = m_pixelShape;
    if ((m_turn.flipped || m_turn.degrees != 0) && !(frame = turned(*frame, m_turn, m_store)))
        return std::nullopt;

    m_hasDecoded = true;
    Picture picture;
    picture.frame = std::move(frame);
    picture.memory = m_store.memoryOf(*picture.frame);
    picture.time = time;
    picture.duration = m_frameTime;
    picture.shift = m_stretch.shift;
    return picture;
}

AvFrame PictureMaker::toStored(AvFrame frame)
{
    if (m_store.memoryOf(*frame))
        return frame;

    AvFrame converted = m_store.makeLike(*frame, frame->width, frame->height);
    return converted && m_converter.convert(*frame, *converted) ? std::move(converted) : nullptr;
}

void PictureMaker::deliver(Picture picture)
{
    if (m_stretch.cue.time && picture.time <= *m_stretch.cue.time + rounding) {
        m_stretch.candidate = std::move(picture);
        return;
    }
    m_stretch.cue = {};
    if (m_stretch.candidate)
        m_receiver(*std::exchange(m_stretch.candidate, std::nullopt));
    m_receiver(std::move(picture));
}

} // namespace velmo::nexus
