#pragma once

#include <glib.h>

#include <vector>

namespace velmo::web {

/// Runs GLib's default main context a turn at a time, inside the loop of a host that knows nothing of GLib.
class SliceLoop {
public:
    SliceLoop();
    SliceLoop(const SliceLoop &) = delete;
    ~SliceLoop();

    /// Does what is due, without waiting. False when nothing was.
    bool turn();
    /// Makes the descriptor stand for all that the context waits for, and answers the milliseconds until its
    /// next timer.
    int prepareWait();
    int descriptor() const { return m_epoll; }
    static void wake() { g_main_context_wakeup(nullptr); }

private:
    const int m_epoll;
    std::vector<GPollFD> m_watched;
};

} // namespace velmo::web
