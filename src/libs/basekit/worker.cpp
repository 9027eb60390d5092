/*
 * Runs each worker's tasks in order on its own thread. One shared mutex guards the waiting jobs,
 * the flags and the number of pauses; each worker is woken through its own condition variable,
 * while a shared one tells waiters that some worker may have become idle. Tasks run with the mutex
 * released, so they may hand out further work themselves.
 */
#include "worker.h"

#include <algorithm>
#include <set>

namespace velmo {

namespace {

/// One lock serves all workers; it is held only to move a job.
struct Workers {
    std::mutex mutex;
    std::condition_variable jobEnded;
    std::set<Worker *> all;
    int pauses = 0;
};

Workers &workers()
{
    // Never destroyed, since a worker with static storage may outlive it.
    static auto *const workers = new Workers;
    return *workers;
}

} // namespace

Worker::Worker(QObject *owner)
{
    // As a child, the queue moves along when the owner is moved to another thread, and the results
    // follow.
    m_results.setParent(owner);
    const std::lock_guard lock(workers().mutex);
    workers().all.insert(this);
}

Worker::~Worker()
{
    std::unique_lock lock(workers().mutex);
    m_ending = true;
    lock.unlock();
    m_wake.notify_one();
    // Joined without the lock, which the thread needs to take its remaining jobs; it returns only
    // when none are left.
    if (m_thread.joinable())
        m_thread.join();
    lock.lock();
    workers().all.erase(this);
}

void Worker::run(Task work)
{
    runNewest({}, std::move(work));
}

void Worker::runNewest(const QString &name, Task work)
{
    Job replaced; // What it holds is released outside the lock.
    const std::lock_guard lock(workers().mutex);
    // Jobs without a name never match, so those from run() are all kept.
    const auto sameName = [&](const Job &job) { return !name.isEmpty() && job.name == name; };
    if (const auto job = std::find_if(m_waiting.begin(), m_waiting.end(), sameName); job != m_waiting.end()) {
        replaced = std::move(*job);
        m_waiting.erase(job);
    }
    m_waiting.push_back({name, std::move(work)});
    if (!m_ending && !m_thread.joinable())
        m_thread = std::thread(&Worker::workOff, this);
    m_wake.notify_one();
}

void Worker::dropWaiting()
{
    std::deque<Job> dropped;
    const std::lock_guard lock(workers().mutex);
    dropped.swap(m_waiting);
    // Dropping jobs can make the worker idle without one having ended, so waiters must be told
    // here too.
    workers().jobEnded.notify_all();
}

void Worker::waitUntilIdle()
{
    std::unique_lock lock(workers().mutex);
    workers().jobEnded.wait(lock, [this] { return isIdle(); });
}

bool Worker::waitUntilIdle(std::chrono::milliseconds limit)
{
    std::unique_lock lock(workers().mutex);
    return workers().jobEnded.wait_for(lock, limit, [this] { return isIdle(); });
}

bool Worker::waitUntilAllIdle(std::chrono::milliseconds limit)
{
    std::unique_lock lock(workers().mutex);
    return workers().jobEnded.wait_for(lock, limit, [] {
        return std::all_of(workers().all.begin(), workers().all.end(), std::mem_fn(&Worker::isIdle));
    });
}

Worker::Pause::Pause()
{
    const std::lock_guard lock(workers().mutex);
    ++workers().pauses;
}

Worker::Pause::~Pause()
{
    const std::lock_guard lock(workers().mutex);
    --workers().pauses;
    for (Worker *worker : workers().all)
        worker->m_wake.notify_one();
}

void Worker::workOff()
{
    std::unique_lock lock(workers().mutex);
    for (;;) {
        // Ending overrules a pause: a worker destroyed meanwhile still does its waiting work.
        m_wake.wait(lock, [this] { return m_ending || (!m_waiting.empty() && !workers().pauses); });
        if (m_waiting.empty())
            return;
        Task work = std::move(m_waiting.front().work);
        m_waiting.pop_front();
        m_working = true;
        lock.unlock();
        work();
        // Releases what the task holds before the worker counts as idle, and outside the lock, as
        // destructors may run code that needs it.
        work = nullptr;
        lock.lock();
        m_working = false;
        workers().jobEnded.notify_all();
    }
}

} // namespace velmo
