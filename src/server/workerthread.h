#pragma once

#include <pthread.h>

namespace velmo {

/// A thread beside the main loop, which the shutdown can wait for even when the thread has crashed.
class WorkerThread {
public:
    /// 0, or the system's error number.
    int start(const char *name, void *(*function)(void *));
    bool isStarted() const { return m_started; }
    void join();

private:
    pthread_t m_thread{};
    bool m_started = false;
};

} // namespace velmo
