#pragma once

#include "link/link.h"
#include "video/picture.h"

#include <map>

namespace velmo::nexus {

/// A process's hold on the board's video decoder and its plane. It keeps the frames that the board has been
/// lent from serving the codec again.
class VideoPlane {
public:
    /// Called without the mutex; false while somebody else holds it. `changed` is notified when it can show
    /// again, and when it has lost its picture.
    bool acquire(unsigned index, std::condition_variable &changed);
    /// Called without the mutex.
    void release() { m_link.close(); }

    /// False while the board is too far behind.
    bool canShow() const;
    void show(const Picture &picture);
    void clear();
    /// A new board has come since the last picture.
    bool hasLostPicture() const { return m_hasLostPicture; }

private:
    std::map<uint32_t, std::shared_ptr<const AVFrame>> m_lent;
    uint32_t m_nextNumber = 0;
    bool m_hasLostPicture = false;
    Link m_link;
};

} // namespace velmo::nexus
