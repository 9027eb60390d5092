/*
 * Converts decoded blocks to 16-bit stereo at the board's rate with libswresample. The context is
 * kept from block to block, since it holds samples back for the next one, and is rebuilt when the
 * format, rate, channel count or loudspeaker mask changes. A form that can't be set up yields
 * empty results.
 */
#include "sound/resampler.h"

namespace velmo::nexus {

namespace {

/// 0 when the stream does not say which loudspeakers its channels are for.
uint64_t speakersOf(const AVFrame &block)
{
    return block.ch_layout.order == AV_CHANNEL_ORDER_NATIVE ? block.ch_layout.u.mask : 0;
}

} // namespace

std::vector<SoundFrame> Resampler::convert(const AVFrame &block)
{
    const decltype(m_form) form{block.format, block.sample_rate, block.ch_layout.nb_channels,
                                speakersOf(block)};
    if (std::exchange(m_form, form) != form)
        setUp(block);
    if (!m_context)
        return {};

    std::vector<SoundFrame> frames(std::max(swr_get_out_samples(m_context.get(), block.nb_samples), 0));
    auto *output = reinterpret_cast<uint8_t *>(frames.data());
    const int count = swr_convert(m_context.get(), &output, int(frames.size()),
                                  const_cast<const uint8_t **>(block.extended_data), block.nb_samples);
    // The array was sized for the most that could come out; here it shrinks to the real count, or
    // to nothing on an error.
    frames.resize(std::max(count, 0));
    return frames;
}

void Resampler::setUp(const AVFrame &block)
{
    m_context = nullptr;
    if (!takesRate(block.sample_rate))
        return;
    AVChannelLayout from{};
    AVChannelLayout stereo{};
    // A mask of 0 fails here, which leads to the usual layout for that number of channels.
    if (av_channel_layout_from_mask(&from, speakersOf(block)) < 0)
        av_channel_layout_default(&from, block.ch_layout.nb_channels);
    av_channel_layout_default(&stereo, 2);

    SwrContext *context = nullptr;
    swr_alloc_set_opts2(&context, &stereo, AV_SAMPLE_FMT_S16, soundRate, &from, AVSampleFormat(block.format),
                        block.sample_rate, 0, nullptr);
    m_context.reset(context);
    // Mono goes to both ears at its full level, not at the lower one of a centre channel.
    const double both[] = {1, 1};
    // The matrix has to be set before swr_init, which works out the mixing.
    if (context && from.nb_channels == 1)
        swr_set_matrix(context, both, 1);
    if (context && swr_init(context) < 0)
        m_context = nullptr;
}

} // namespace velmo::nexus
