/*
 * Passes decoded pictures from a decoding thread to a showing thread through a short queue. The
 * decoding thread feeds packets to the PictureMaker, whose pictures come back through enqueue(),
 * which blocks while the queue is full; showPictures() takes them out as the clock makes them due
 * and gives them to the plane. The queue, the position and the picture on the screen are shared
 * under the pipeline's mutex. m_changed tells the decoding thread of room, and m_showing wakes the
 * showing thread.
 */
#include "video/videodecoder.h"

#include "core/thread.h"

#include <cmath>

namespace velmo::nexus {

namespace {

// Checked before a picture is added, and an interlaced one adds two fields, so the queue can reach
// nine.
constexpr size_t picturesAhead = 8;
/// The board shows a picture with its next frame, half a frame later on average.
constexpr Micros screenLatency = 8ms;

// Shapes within three percent count as equal. The named shapes are tried first, so 1920 by 1080
// with square pixels is 16x9 and not eSquarePixel.
NEXUS_AspectRatio aspectRatioOf(const Picture &picture)
{
    const auto isNear = [&](double shape) { return std::abs(picture.shape() / shape - 1) < 0.03; };
    if (isNear(16.0 / 9))
        return NEXUS_AspectRatio_e16x9;
    if (isNear(4.0 / 3))
        return NEXUS_AspectRatio_e4x3;
    return isNear(double(picture.frame->width) / picture.frame->height) ? NEXUS_AspectRatio_eSquarePixel
                                                                        : NEXUS_AspectRatio_eOther;
}

bool haveOneFormat(const Picture &a, const Picture &b)
{
    return a.frame->width == b.frame->width && a.frame->height == b.frame->height && a.shape() == b.shape();
}

} // namespace

std::shared_ptr<VideoDecoder> VideoDecoder::acquire(unsigned index)
{
    auto self = std::make_shared<VideoDecoder>();
    if (!self->m_plane.acquire(index, self->m_showing))
        return nullptr;
    // Threads start only once the plane is held, so a failed attempt leaves none to join. The
    // showing thread has a bare pointer, which is why close() must join it.
    self->startThread("nexus video");
    self->m_thread = nexus::startThread("nexus show", [decoder = self.get()] { decoder->showPictures(); });
    return self;
}

void VideoDecoder::close()
{
    Decoder::close();
    m_showing.notify_all();
    m_thread.join();
    // Only after the join, since the showing thread uses the plane up to its end.
    m_plane.release();
}

void VideoDecoder::clear()
{
    // Without this, showPictures() could put the picture back when the plane has lost it.
    m_shown.reset();
    m_plane.clear();
}

NEXUS_VideoDecoderStatus VideoDecoder::status() const
{
    NEXUS_VideoDecoderStatus status;
    status.started = isStarted();
    if (m_shown) {
        const AVFrame &frame = *m_shown->frame;
        status.source = {unsigned(frame.width), unsigned(frame.height)};
        // A frame of 720 by 576 with pixels of 64:45 is shown as 1024 by 576.
        status.display = {unsigned(std::min(std::round(m_shown->shape() * frame.height), 65535.0)),
                          unsigned(frame.height)};
        status.aspectRatio = aspectRatioOf(*m_shown);
    }
    status.pts = toPts(m_position);
    status.fifoDepth = fifoDepth();
    status.fifoSize = Fifo::size;
    status.numBytesDecoded = bytesDecoded();
    status.numDisplayed = m_displayed;
    status.numDropped = m_dropped;
    status.undecodable = isUndecodable();
    return status;
}

void VideoDecoder::dropOutput()
{
    m_queue.clear();
    userData.clear();
    // With no position, the next picture is due at once. firstPtsPassed can fire again only after
    // a stop, not after a seek within a started run.
    m_position.reset();
    m_ptsReported = m_ptsReported && isStarted();
}

void VideoDecoder::clockChanged()
{
    Decoder::clockChanged();
    m_showing.notify_all();
}

void VideoDecoder::begin(const Run &run)
{
    m_making = run;
    m_behind = false;
    // A run that continues the last one keeps its codec and the frame time learnt so far.
    if (!run.continues) {
        m_maker = nullptr; // Closing a codec takes too long for the mutex.
        const Lock lock = lockPipeline();
        m_maker = std::make_unique<PictureMaker>(run.codec, frameTime, m_frames,
                                                 [this](Picture picture) { enqueue(std::move(picture)); });
    }
    m_maker->restart(run.cue);
}

void VideoDecoder::decode(const Packet *packet)
{
    if (packet)
        m_maker->decode(*packet, m_behind);
    else
        m_maker->finish();
}

void VideoDecoder::enqueue(Picture picture)
{
    Lock lock = lockPipeline();
    // The run may end during the wait; its picture is then thrown away.
    m_changed.wait(lock, [this] { return !isCurrent(m_making) || m_queue.size() < picturesAhead; });
    if (!isCurrent(m_making))
        return;
    // A waiting thread sleeps by the front picture, which a later one does not change. It cannot
    // look before the push, as the mutex is held.
    if (m_queue.empty())
        m_showing.notify_all();
    m_queue.push_back(picture);
    if (picture.isPreview)
        return;

    produced(picture.time, picture.time + picture.duration);
    // Makes the next decode() hurry and leave out pictures that no other needs.
    m_behind = clock().now() > picture.time + 100ms;
    if (picture.frame->interlaced_frame) {
        picture.isSecondField = true;
        // With 40 ms a frame, the second field is due 20 ms after the first.
        picture.time += picture.duration / 2;
        m_queue.push_back(std::move(picture));
    }
}

void VideoDecoder::showPictures()
{
    Lock lock = lockPipeline();
    while (!m_closed) {
        dropLatePictures();
        constexpr Instant never = Instant::max();
        // No due time means an empty queue or a clock that cannot tell one; the thread then sleeps
        // until it is notified.
        const Instant due = m_queue.empty() ? never : dueOf(m_queue.front()).value_or(never);
        if (m_plane.canShow() && due <= present())
            showNext();
        else if (m_plane.canShow() && m_shown && m_plane.hasLostPicture())
            m_plane.show(*m_shown);
        else if (m_plane.canShow() && due != never)
            m_showing.wait_until(lock, due);
        else
            m_showing.wait(lock);
    }
}

/// The first picture of a run does not wait for the clock, and a pause lets late ones catch up.
std::optional<Instant> VideoDecoder::dueOf(const Picture &picture) const
{
    if (!m_position)
        return Instant();
    // A picture for 1.000 s is handed over when the clock reaches 0.992 s.
    const std::optional<Instant> due = clock().instantOf(picture.time - screenLatency);
    return !due && clock().now() >= picture.time ? Instant() : due;
}

/// Those that are too late to be seen for a frame, as a later one is due.
void VideoDecoder::dropLatePictures()
{
    // After a hiccup the board catches up by itself, since it lets pictures wait for their frame.
    constexpr Micros grace = 17ms;
    while (m_position && m_queue.size() > 1) {
        const std::optional<Instant> successorDue = dueOf(m_queue[1]);
        // If the successor was due at 100 ms, the front picture is dropped from 117 ms on. The
        // last one in the queue is never dropped.
        if (!successorDue || *successorDue + grace > present())
            return;
        // The captions of a dropped picture are still passed on, or text would be missing.
        passUserData(m_queue.front());
        m_queue.pop_front();
        ++m_dropped;
        m_changed.notify_all();
    }
}

void VideoDecoder::passUserData(const Picture &picture)
{
    if (settings.userDataEnabled && userData.add(picture))
        userDataReady.fire();
}

void VideoDecoder::showNext()
{
    m_plane.show(m_queue.front());
    // Compared before m_shown is replaced. The first picture after clear() counts as a change too.
    if (!m_shown || !haveOneFormat(*m_shown, m_queue.front()))
        streamChanged.fire();
    passUserData(m_queue.front());
    m_shown = std::move(m_queue.front());
    m_queue.pop_front();
    ++m_displayed;
    // The decoding thread then makes several pictures in one go, with warm caches.
    if (m_queue.size() <= picturesAhead / 2)
        m_changed.notify_all();

    // A preview leaves the position unset, so the exact picture after it does not wait for the
    // clock either.
    if (m_shown->isPreview)
        return;
    m_position = m_shown->time + m_shown->shift;
    if (!std::exchange(m_ptsReported, true))
        firstPtsPassed.fire();
}

} // namespace velmo::nexus
