/*
 * Turns queued pictures into what the screen shows, on one worker thread. show() queues a picture,
 * setLayout() marks the last result as stale, and both wake run(), which takes the next picture,
 * or the current one again, and has fit() place, deinterlace and scale it. The mutex guards the
 * queue, the current and previous picture and the layout. It is released while fit() works, so
 * run() looks at m_current again before it touches the screen.
 */
#include "videowindow/videowindow.h"

#include "board/registers.h"
#include "core/thread.h"
#include "videowindow/deinterlace.h"

#include <libyuv/scale.h>

#include <utility>

namespace velmo::nexus {

namespace {

constexpr size_t maxWaitingPictures = 2;

VideoWindowLayout layoutOf(const Registers &registers)
{
    const NEXUS_VideoWindowSettings settings = registers.windowSettings();
    return {registers.displayArea(),
            registers.window.open && settings.visible ? Rect::from(settings.position) : Rect(),
            Rect::from(settings.clipRect),
            Rect::from(settings.clipBase),
            settings.contentMode == NEXUS_VideoWindowContentMode_eFull,
            registers.window.mad.deinterlace};
}

void scale(const Yuv &from, const Yuv &to)
{
    libyuv::I420Scale(from.planes[0], from.pitches[0], from.planes[1], from.pitches[1], from.planes[2],
                      from.pitches[2], from.width, from.height, to.planes[0], to.pitches[0], to.planes[1],
                      to.pitches[1], to.planes[2], to.pitches[2], to.width, to.height, libyuv::kFilterBox);
}

} // namespace

VideoWindow::VideoWindow(Screen &screen, Observed<Registers> &registers) : m_screen(screen)
{
    m_registers = registers.observe([this](const Registers &now) { setLayout(layoutOf(now)); });
    m_thread = startThread("nexus window", [this] { run(); });
}

VideoWindow::~VideoWindow()
{
    m_registers = nullptr;
    {
        const std::lock_guard lock(m_mutex);
        m_ending = true;
    }
    m_changed.notify_one();
    m_thread.join();
    // Only after the join, as the thread could otherwise show one more picture.
    m_screen.hideVideo();
}

void VideoWindow::show(Picture picture)
{
    {
        const std::lock_guard lock(m_mutex);
        // When the thread falls behind, the oldest waiting picture gives way, so the caller isn't
        // held up.
        if (m_waiting.size() == maxWaitingPictures) {
            m_waiting.pop_front();
            m_screen.countDroppedPicture();
        }
        m_waiting.push_back(std::move(picture));
    }
    m_changed.notify_one();
}

void VideoWindow::clear()
{
    const std::lock_guard lock(m_mutex);
    m_waiting.clear();
    m_current = m_before = {};
    m_screen.hideVideo();
}

void VideoWindow::setLayout(const VideoWindowLayout &layout)
{
    const std::lock_guard lock(m_mutex);
    if (!(std::exchange(m_layout, layout) == layout)) {
        m_isFitted = false;
        m_changed.notify_one();
    }
}

void VideoWindow::run()
{
    std::unique_lock lock(m_mutex);
    for (;;) {
        m_changed.wait(lock,
                       [this] { return m_ending || !m_waiting.empty() || (m_current.owner && !m_isFitted); });
        if (m_ending)
            return;
        if (!m_waiting.empty()) {
            // The same luma memory means the same frame again, such as its second field. m_before
            // then stays: after frames A and B, the second field of B is still compared with A and
            // not with B itself.
            if (m_waiting.front().samples.planes[0] != m_current.samples.planes[0])
                m_before = std::move(m_current);
            m_current = std::move(m_waiting.front());
            m_waiting.pop_front();
        }
        // Set before the lock is released, so that a layout which arrives during fit() resets it
        // and brings another round.
        m_isFitted = true;

        // These copies share ownership, so the samples outlive a clear() during the fit.
        const Picture current = m_current, before = m_before;
        const VideoWindowLayout layout = m_layout;
        lock.unlock();
        VideoPicture fitted = fit(current, before, layout);
        lock.lock();

        // It may have been cleared meanwhile.
        if (!m_current.owner || fitted.area.isEmpty())
            m_screen.hideVideo();
        else
            m_screen.showVideo(std::move(fitted));
    }
}

VideoPicture VideoWindow::fit(const Picture &picture, const Picture &before, const VideoWindowLayout &layout)
{
    const Yuv &frame = picture.samples;
    const auto [source, target] = place(frame.width, frame.height, picture.shape, layout);
    if (target.isEmpty())
        return {};
    VideoPicture fitted{frame, target, picture.owner};

    if (layout.deinterlace && picture.field != Field::Both) {
        const auto memory = m_memory.take(Yuv::bytesFor(frame.width, frame.height));
        if (!memory)
            return {};
        fitted = {Yuv::in(memory->data(), frame.width, frame.height, frame.colours), target, memory};
        deinterlace(frame, picture.field, before.samples, fitted.samples);
    }

    // Cut only after deinterlacing, which needs the lines beyond the cut and compares whole frames
    // of equal size.
    fitted.samples = fitted.samples.part(source);
    if (source.width == target.width && source.height == target.height)
        return fitted;
    // One size serves all windows, so that one which grows needs no new memory at each step.
    const auto memory = m_memory.take(Yuv::bytesFor(layout.display.width, layout.display.height));
    if (!memory)
        return {};
    // The target lies within the display, so it fits into memory of the display's size.
    const Yuv scaled = Yuv::in(memory->data(), target.width, target.height, frame.colours);
    scale(fitted.samples, scaled);
    return {scaled, target, memory};
}

} // namespace velmo::nexus
