#include "engine/sliceloop.h"

#include <sys/epoll.h>
#include <unistd.h>

#include <algorithm>

namespace velmo::web {

namespace {

constexpr int longestWaitMs = 1000;

} // namespace

// While the context has an owner, other threads that add a source wake it.
SliceLoop::SliceLoop() : m_epoll(epoll_create1(EPOLL_CLOEXEC))
{
    g_main_context_acquire(nullptr);
}

SliceLoop::~SliceLoop()
{
    g_main_context_release(nullptr);
    close(m_epoll);
}

bool SliceLoop::turn()
{
    return g_main_context_iteration(nullptr, false);
}

int SliceLoop::prepareWait()
{
    // All are added anew: a number may have been closed and have come back as another file.
    for (const GPollFD &watched : m_watched)
        epoll_ctl(m_epoll, EPOLL_CTL_DEL, watched.fd, nullptr);

    GMainContext *context = g_main_context_default();
    int priority = 0;
    int timeout = 0;
    g_main_context_prepare(context, &priority);
    for (size_t room = 0; room == 0 || room < m_watched.size();) {
        room = std::max<size_t>(m_watched.size(), 16);
        m_watched.resize(room);
        m_watched.resize(g_main_context_query(context, priority, &timeout, m_watched.data(), int(room)));
    }

    for (const GPollFD &watched : m_watched) {
        epoll_event event = {watched.events, {}};
        epoll_ctl(m_epoll, EPOLL_CTL_ADD, watched.fd, &event);
    }
    return timeout < 0 ? longestWaitMs : std::min(timeout, longestWaitMs);
}

} // namespace velmo::web
