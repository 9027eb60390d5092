/*
 * Shares one job between the caller and sleeping helpers. Each run() is a new round, which a
 * helper joins at most once, and m_working counts the helpers inside the job.
 */
#include "core/crew.h"

#include "core/thread.h"

namespace velmo::nexus {

Crew::Crew(unsigned helpers)
{
    while (m_helpers.size() < helpers)
        m_helpers.push_back(startThread("nexus helper", [this] { help(); }));
}

Crew::~Crew()
{
    {
        const std::lock_guard lock(m_mutex);
        m_dismissed = true;
    }
    m_called.notify_all();
    for (std::thread &helper : m_helpers)
        helper.join();
}

void Crew::run(const std::function<void()> &job)
{
    std::unique_lock lock(m_mutex);
    m_job = &job;
    ++m_round;
    lock.unlock();

    m_called.notify_all();
    job();

    lock.lock();
    // With the job withdrawn, helpers that wake late stay out, so none uses the caller's function
    // after run() has returned.
    m_job = nullptr;
    m_finished.wait(lock, [this] { return m_working == 0; });
}

void Crew::help()
{
    std::unique_lock lock(m_mutex);
    for (uint64_t done = 0;;) {
        m_called.wait(lock, [&] { return m_dismissed || (m_job && m_round != done); });
        if (m_dismissed)
            return;
        done = m_round;
        const auto &job = *m_job;
        ++m_working;
        lock.unlock();
        job();
        lock.lock();
        if (--m_working == 0)
            m_finished.notify_one();
    }
}

} // namespace velmo::nexus
