#pragma once

#include "avhost/protocol.h"
#include "core/memorypool.h"
#include "graphics/screen.h"
#include "videowindow/placement.h"

#include <condition_variable>

namespace velmo::nexus {

/// The board's video window, while a decoder is connected to it. Its thread deinterlaces, clips and scales
/// the decoder's pictures for the screen, and the last one again when the window changes. A picture that
/// needs none of this is passed on uncopied. For any thread.
class VideoWindow {
public:
    /// As it left the decoder.
    struct Picture {
        Yuv samples;
        /// Its width over its height, as it is meant to be seen.
        double shape = 1;
        Field field = Field::Both;
        std::shared_ptr<const void> owner;
    };

    VideoWindow(Screen &screen, Observed<Registers> &registers);
    ~VideoWindow();

    void show(Picture picture);
    void clear();

private:
    void setLayout(const VideoWindowLayout &layout);
    void run();
    /// Its area is empty when nothing is seen.
    VideoPicture fit(const Picture &picture, const Picture &before, const VideoWindowLayout &layout);

    Screen &m_screen;
    MemoryPool m_memory;

    std::mutex m_mutex;
    std::condition_variable m_changed;
    bool m_ending = false;
    VideoWindowLayout m_layout;
    std::deque<Picture> m_waiting;
    Picture m_current;
    /// The frame before the current one, which tells the deinterlacer what has moved.
    Picture m_before;
    /// The screen has, or is about to get, the current picture in the current layout.
    bool m_isFitted = true;

    Subscription m_registers;
    std::thread m_thread;
};

} // namespace velmo::nexus
