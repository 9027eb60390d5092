#include "decoder.h"

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libswresample/swresample.h>
}

#include <algorithm>

namespace velmo::music {

namespace {

/// Decoded and dropped before the place of a seek, since a frame builds on those before it.
constexpr int runUpMs = 200;

int64_t startOf(const AVStream &stream)
{
    return stream.start_time == AV_NOPTS_VALUE ? 0 : stream.start_time;
}

} // namespace

std::unique_ptr<Decoder> Decoder::open(const std::string &path)
{
    std::unique_ptr<Decoder> self(new Decoder);
    if (avformat_open_input(&self->m_file, path.c_str(), nullptr, nullptr) < 0)
        return nullptr;
    self->m_file->max_analyze_duration = AV_TIME_BASE / 10;
    const AVCodec *codec = nullptr;
    if (avformat_find_stream_info(self->m_file, nullptr) < 0 ||
        (self->m_stream = av_find_best_stream(self->m_file, AVMEDIA_TYPE_AUDIO, -1, -1, &codec, 0)) < 0)
        return nullptr;

    const AVStream &stream = *self->m_file->streams[self->m_stream];
    self->m_codec = avcodec_alloc_context3(codec);
    self->m_packet = av_packet_alloc();
    self->m_frame = av_frame_alloc();
    self->m_converter = swr_alloc();
    self->m_codec->pkt_timebase = stream.time_base;
    if (avcodec_parameters_to_context(self->m_codec, stream.codecpar) < 0 ||
        avcodec_open2(self->m_codec, codec, nullptr) < 0 || self->m_codec->sample_rate <= 0)
        return nullptr;
    self->m_format = {SP_SAMPLETYPE_INT16_NATIVE_ENDIAN, self->m_codec->sample_rate,
                      std::clamp(self->m_codec->ch_layout.nb_channels, 1, 2)};
    return self;
}

Decoder::~Decoder()
{
    swr_free(&m_converter);
    av_frame_free(&m_frame);
    av_packet_free(&m_packet);
    avcodec_free_context(&m_codec);
    avformat_close_input(&m_file);
}

void Decoder::seek(int milliseconds)
{
    const AVStream &stream = *m_file->streams[m_stream];
    const int64_t time = av_rescale_q(std::max(milliseconds - runUpMs, 0), {1, 1000}, stream.time_base);
    av_seek_frame(m_file, m_stream, time > 0 ? startOf(stream) + time : 0, AVSEEK_FLAG_BACKWARD);
    avcodec_flush_buffers(m_codec);
    m_wanted = av_rescale(milliseconds, m_format.sample_rate, 1000);
}

bool Decoder::decodeFrame()
{
    for (;;) {
        const int result = avcodec_receive_frame(m_codec, m_frame);
        if (result == 0 || result == AVERROR_EOF)
            return result == 0;
        if (av_read_frame(m_file, m_packet) < 0) {
            if (avcodec_send_packet(m_codec, nullptr) < 0)
                return false;
        } else if (m_packet->stream_index == m_stream) {
            avcodec_send_packet(m_codec, m_packet);
        }
        av_packet_unref(m_packet);
    }
}

std::vector<int16_t> Decoder::read()
{
    const AVStream &stream = *m_file->streams[m_stream];
    while (decodeFrame()) {
        int64_t early = 0;
        if (m_wanted > 0 && m_frame->pts != AV_NOPTS_VALUE)
            early = m_wanted -
                    av_rescale_q(m_frame->pts - startOf(stream), stream.time_base, {1, m_format.sample_rate});
        if (early >= m_frame->nb_samples)
            continue;
        m_wanted = 0;

        if (m_frame->ch_layout.order == AV_CHANNEL_ORDER_UNSPEC)
            av_channel_layout_default(&m_frame->ch_layout, m_frame->ch_layout.nb_channels);
        AVFrame *block = av_frame_alloc();
        block->format = AV_SAMPLE_FMT_S16;
        block->sample_rate = m_format.sample_rate;
        av_channel_layout_default(&block->ch_layout, m_format.channels);
        std::vector<int16_t> samples;
        if (swr_convert_frame(m_converter, block, m_frame) < 0) {
            // The sound has changed its format; the next frame sets the converter up anew.
            swr_close(m_converter);
        } else if (early < block->nb_samples) {
            const auto *first = reinterpret_cast<const int16_t *>(block->data[0]);
            samples.assign(first + std::max<int64_t>(early, 0) * m_format.channels,
                           first + block->nb_samples * m_format.channels);
        }
        av_frame_free(&block);
        if (!samples.empty())
            return samples;
    }
    return {};
}

} // namespace velmo::music
