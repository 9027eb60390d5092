#include "video/framestore.h"

#include "graphics/yuv.h"

namespace velmo::nexus {

namespace {

bool isYuv420(const AVFrame &frame)
{
    return frame.format == AV_PIX_FMT_YUV420P || frame.format == AV_PIX_FMT_YUVJ420P;
}

} // namespace

void FrameStore::supply(AVCodecContext &codec)
{
    if (!(codec.codec->capabilities & AV_CODEC_CAP_DR1))
        return;
    codec.opaque = this;
    codec.get_buffer2 = getBuffer;
#if FF_API_THREAD_SAFE_CALLBACKS
    // Without it the codec's threads would each wait for ours to get them a frame.
    AV_NOWARN_DEPRECATED(codec.thread_safe_callbacks = 1;)
#endif
}

int FrameStore::getBuffer(AVCodecContext *codec, AVFrame *frame, int flags)
{
    if (!isYuv420(*frame))
        return avcodec_default_get_buffer2(codec, frame, flags);
    int width = frame->width;
    int height = frame->height;
    avcodec_align_dimensions(codec, &width, &height);
    // Codecs expect the rows of colour to be half as far apart as the others.
    width = FFALIGN(width, 128);
    return static_cast<FrameStore *>(codec->opaque)->allocate(*frame, width, height) ? 0 : AVERROR(ENOMEM);
}

AvFrame FrameStore::makeLike(const AVFrame &model, int width, int height)
{
    AvFrame frame(av_frame_alloc());
    av_frame_copy_props(frame.get(), &model);
    frame->format = AV_PIX_FMT_YUV420P;
    frame->width = width;
    frame->height = height;
    return allocate(*frame, width, height) ? std::move(frame) : nullptr;
}

bool FrameStore::allocate(AVFrame &frame, int width, int height)
{
    // Vector instructions reach a little beyond the last row.
    constexpr size_t margin = 4096;

    const auto memory = m_memory.take(Yuv::bytesFor(width, height) + margin);
    if (!memory)
        return false;
    const Yuv samples = Yuv::in(memory->data(), width, height, {});
    std::copy_n(samples.planes, 3, frame.data);
    std::copy_n(samples.pitches, 3, frame.linesize);
    frame.extended_data = frame.data;

    frame.buf[0] = av_buffer_create(frame.data[0], memory->size(), release, this, 0);
    if (!frame.buf[0])
        return false;
    const std::lock_guard lock(m_mutex);
    m_inUse[frame.data[0]] = memory;
    return true;
}

void FrameStore::release(void *store, uint8_t *data)
{
    auto &self = *static_cast<FrameStore *>(store);
    const std::lock_guard lock(self.m_mutex);
    self.m_inUse.erase(data);
}

const SharedMemory *FrameStore::memoryOf(const AVFrame &frame) const
{
    // Some codecs turn a picture over by counting its rows backwards.
    if (!isYuv420(frame) || !frame.buf[0] || frame.linesize[0] < 0)
        return nullptr;
    const std::lock_guard lock(m_mutex);
    const auto used = m_inUse.find(frame.buf[0]->data);
    return used != m_inUse.end() ? used->second.get() : nullptr;
}

} // namespace velmo::nexus
