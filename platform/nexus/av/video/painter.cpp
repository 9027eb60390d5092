/*
 * Turns one YUV 4:2:0 picture into RGB pixels in the caller's buffer. Placement tells which part
 * is seen and where; the frame is deinterlaced first if the layout asks for it, then that part is
 * scaled, and the conversion to RGB comes last. The two scratch frames are kept from call to call,
 * so calls must not overlap.
 */
#include "video/painter.h"

#include "video/deinterlace.h"
#include "video/placement.h"

#include <libyuv/scale.h>

namespace velmo::nexus {

namespace {

// Buffers are kept while the size stays the same. If there is no memory for them the frame is left
// null, so the next call tries again.
bool resize(AvFrame &frame, int width, int height)
{
    if (frame && frame->width == width && frame->height == height)
        return true;
    frame.reset(av_frame_alloc());
    frame->format = AV_PIX_FMT_YUV420P;
    frame->width = width;
    frame->height = height;
    if (av_frame_get_buffer(frame.get(), 0) < 0)
        frame = nullptr;
    return frame != nullptr;
}

} // namespace

ShowPicture Painter::paint(const Picture &picture, const VideoWindowLayout &layout, void *buffer)
{
    const AVFrame *frame = picture.frame.get();
    const auto [source, target] = place(frame->width, frame->height, picture.shape(), layout);
    // libswscale is quick only for these multiples; what lies beyond the target is never shown.
    const int width = FFALIGN(target.width, 16);
    const int height = FFALIGN(target.height, 2);
    const int pitch = 4 * width;
    // Checked before anything is written to the buffer. A target of 701 by 395 is rounded up to
    // 704 by 396, with a pitch of 2816 bytes.
    if (target.isEmpty() || size_t(pitch) * height > AddPictureBuffer::size ||
        !resize(m_scaled, width, height))
        return {};
    // Asked of the unscaled frame, because the custom goes by size: 1280 by 720 shrunk to 640 by
    // 360 would turn from BT.709 to SMPTE 170M.
    m_scaled->colorspace = colourSpaceOf(*frame);
    m_scaled->color_range = frame->color_range;

    if (layout.deinterlace && frame->interlaced_frame && resize(m_whole, frame->width, frame->height)) {
        deinterlace(picture, *m_whole);
        frame = m_whole.get();
    }

    const auto corner = [&, x = source.x, y = source.y](int plane) {
        const int shift = plane ? 1 : 0;
        return frame->data[plane] + (y >> shift) * frame->linesize[plane] + (x >> shift);
    };
    // A view, which owns nothing: of the picture itself where it has the right size already.
    AVFrame scaled = *m_scaled;
    // The converter reads the full rounded width, so a view of the source will do only if the
    // target needed no rounding.
    if (source.width == width && source.height == height && target.width == width &&
        target.height == height) {
        for (int plane = 0; plane < 3; ++plane) {
            scaled.data[plane] = corner(plane);
            scaled.linesize[plane] = frame->linesize[plane];
        }
    } else {
        libyuv::I420Scale(corner(0), frame->linesize[0], corner(1), frame->linesize[1], corner(2),
                          frame->linesize[2], source.width, source.height, scaled.data[0], scaled.linesize[0],
                          scaled.data[1], scaled.linesize[1], scaled.data[2], scaled.linesize[2],
                          target.width, target.height, libyuv::kFilterBox);
    }

    // Not libyuv's conversion, which cuts deep blues short.
    uint8_t *const planes[4] = {static_cast<uint8_t *>(buffer)};
    const int pitches[4] = {pitch};
    return m_converter.convert(scaled, AV_PIX_FMT_RGB32, planes, pitches) ? ShowPicture{0, pitch, target}
                                                                          : ShowPicture();
}

} // namespace velmo::nexus
