#pragma once

#include "core/sharedmemory.h"
#include "link/link.h"
#include "video/painter.h"

#include <array>

namespace velmo::nexus {

/// A process's hold on the board's video decoder and its plane: the window's layout, and the buffers that
/// pictures cross in. Only the showing thread draws.
class VideoPlane {
public:
    /// Called without the mutex; false while somebody else holds it. `changed` is notified when the layout
    /// has changed and when a buffer is free again.
    bool acquire(unsigned index, std::condition_variable &changed);
    /// Called without the mutex.
    void release() { m_link.close(); }

    const VideoWindowLayout &layout() const { return m_layout; }
    /// Counts the changes after which pictures have to be drawn again.
    unsigned layoutNumber() const { return m_layoutNumber; }

    /// Makes the first buffer, which takes some milliseconds, before a picture waits for it.
    void prepare(Lock &lock);
    bool canDraw() const;
    /// Gives the lock up meanwhile. The result can be shown until the next draw.
    ShowPicture draw(const Picture &picture, Lock &lock);
    void show(const ShowPicture &drawn);

private:
    struct Buffer {
        std::shared_ptr<SharedMemory> memory;
        bool knownToBoard = false;
        bool lent = false;
    };

    void hear(const Message &notice);
    void forgetBoard();

    std::array<Buffer, AddPictureBuffer::count> m_buffers;
    VideoWindowLayout m_layout;
    unsigned m_layoutNumber = 0;
    bool m_isClear = true;
    Painter m_painter;
    Link m_link;
};

} // namespace velmo::nexus
