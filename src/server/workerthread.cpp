/*
 * Starts a named thread and later polls for its end each millisecond, giving up once the thread is
 * parked, since a plain join could then wait forever.
 */
#include "workerthread.h"

#include <crash/stacktrace.h>

#include <unistd.h>

namespace velmo {

int WorkerThread::start(const char *name, void *(*function)(void *))
{
    const int error = pthread_create(&m_thread, nullptr, function, nullptr);
    m_started = error == 0;
    if (m_started)
        pthread_setname_np(m_thread, name);
    return error;
}

void WorkerThread::join()
{
    while (m_started && !StackTrace::isParked(m_thread) && pthread_tryjoin_np(m_thread, nullptr) != 0)
        usleep(1000);
    m_started = false;
}

} // namespace velmo
