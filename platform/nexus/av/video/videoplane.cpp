/*
 * Shows decoded frames on the board without copying them into the message: each goes out as a
 * number, a layout and the descriptor of its shared memory. A reference stays in m_lent until the
 * board returns that number or the link is lost, so the codec can't reuse the buffer meanwhile.
 * The link's handlers take the pipeline's lock around this state, so callers of canShow() and
 * show() must hold it too.
 */
#include "video/videoplane.h"

#include "avhost/protocol.h"

namespace velmo::nexus {

namespace {

ColourSpace coloursOf(const AVFrame &frame)
{
    const bool isFullRange = frame.color_range == AVCOL_RANGE_JPEG;
    switch (colourSpaceOf(frame)) {
    case AVCOL_SPC_BT709:
    case AVCOL_SPC_SMPTE240M:
        return {ColourSpace::Bt709, isFullRange};
    case AVCOL_SPC_BT2020_NCL:
    case AVCOL_SPC_BT2020_CL:
        return {ColourSpace::Bt2020, isFullRange};
    default:
        return {ColourSpace::Bt601, isFullRange};
    }
}

// With the top field first, the second picture of an interlaced frame is its bottom field; with
// the bottom field first, it is the top one.
Field fieldOf(const Picture &picture)
{
    if (!picture.frame->interlaced_frame)
        return Field::Both;
    return bool(picture.frame->top_field_first) == picture.isSecondField ? Field::Bottom : Field::Top;
}

} // namespace

bool VideoPlane::acquire(unsigned index, std::condition_variable &changed)
{
    Link::Handlers handlers;
    handlers.notice = [this, &changed](const Message &notice) {
        const auto returned = notice.as<PicturesReturned>();
        if (!returned)
            return;
        const Lock lock = lockPipeline();
        // Asked before the erasing, since only a full plane keeps somebody waiting for room. The
        // lock stops a woken thread from looking before the numbers are gone.
        if (!canShow())
            changed.notify_all();
        for (const uint32_t number : returned->numbers)
            m_lent.erase(number);
    };
    // The film goes on unseen, until the next board is there.
    handlers.lost = [this, &changed] {
        const Lock lock = lockPipeline();
        m_lent.clear();
        changed.notify_all();
    };
    handlers.rejoined = [this, &changed] {
        const Lock lock = lockPipeline();
        m_hasLostPicture = true;
        changed.notify_all();
    };
    return m_link.open(videoDecoderService, index, std::move(handlers));
}

bool VideoPlane::canShow() const
{
    return m_lent.size() < ShowPicture::mostLent;
}

void VideoPlane::show(const Picture &picture)
{
    const AVFrame &frame = *picture.frame;
    ShowPicture request{m_nextNumber++,   frame.width,      frame.height,
                        coloursOf(frame), fieldOf(picture), picture.shape()};
    for (int plane = 0; plane < 3; ++plane) {
        // Addresses mean nothing in another process, so the planes travel as offsets from the
        // first buffer, which must hold all three.
        request.offsets[plane] = uint32_t(frame.data[plane] - frame.buf[0]->data);
        request.pitches[plane] = frame.linesize[plane];
    }
    // Kept only if the message went out, since no notice would return a frame that was never sent.
    if (m_link.send(Message(request, picture.memory->descriptor())))
        m_lent[request.number] = picture.frame;
    m_hasLostPicture = false;
}

void VideoPlane::clear()
{
    m_link.send(ClearPicture());
}

} // namespace velmo::nexus
