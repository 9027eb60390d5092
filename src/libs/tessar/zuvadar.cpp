/*
 * Takes packets from callers and hands each to the release callback on a worker thread, without
 * using its contents. The C functions guard the single worker with workerMutex, and the worker
 * guards its queue with a mutex of its own. Stopping lets the queue run empty before the thread
 * ends.
 */
#include "zuvadar.h"

#include <atomic>
#include <condition_variable>
#include <deque>
#include <memory>
#include <mutex>
#include <thread>

namespace {

constexpr int infoLevel = 2;
// Atomic because the worker thread reads it without a lock.
std::atomic<int> logLevel{infoLevel};

/// Hands the packets back on a thread of its own, in the order in which they came.
class FeedWorker {
public:
    explicit FeedWorker(const ZuvadARConfig &config)
        : m_release(config.packetReleaseCallback), m_log(config.logCallback), m_thread([this] { run(); })
    {
    }

    ~FeedWorker()
    {
        {
            const std::lock_guard lock(m_mutex);
            m_stopping = true;
        }
        m_wake.notify_one();
        m_thread.join();
    }

    void feed(const ZuvadARPacket &packet)
    {
        const std::lock_guard lock(m_mutex);
        m_queue.push_back(packet);
        m_wake.notify_one();
    }

private:
    void run()
    {
        // Checked once as the thread starts, so a level above 2 must be set before ZuvadAR_Start
        // to silence the message.
        if (m_log && logLevel <= infoLevel)
            m_log(infoLevel, "started; streams are not kept", __FILE__, __LINE__);
        for (ZuvadARPacket packet; take(packet);) {
            // Called with no lock held, so the callback may feed further packets.
            if (m_release)
                m_release(&packet);
        }
    }

    /// False when it is to stop and nothing is left.
    bool take(ZuvadARPacket &packet)
    {
        std::unique_lock lock(m_mutex);
        m_wake.wait(lock, [this] { return m_stopping || !m_queue.empty(); });
        // A stop with packets still queued goes on handing them out; only an empty queue ends the
        // loop.
        if (m_queue.empty())
            return false;
        packet = m_queue.front();
        m_queue.pop_front();
        return true;
    }

    const decltype(ZuvadARConfig::packetReleaseCallback) m_release;
    const decltype(ZuvadARConfig::logCallback) m_log;
    std::mutex m_mutex;
    std::condition_variable m_wake;
    std::deque<ZuvadARPacket> m_queue;
    bool m_stopping = false;
    // Declared last, so that the queue, the mutex and the callbacks exist before run begins to use
    // them.
    std::thread m_thread;
};

std::mutex workerMutex;
std::unique_ptr<FeedWorker> worker;

} // namespace

int ZuvadAR_Start(ZuvadARConfig *config)
{
    if (!config || config->configVersion != 1)
        return 1;
    const std::lock_guard lock(workerMutex);
    if (worker)
        return 2;
    worker = std::make_unique<FeedWorker>(*config);
    return 0;
}

void ZuvadAR_Stop()
{
    // Ends outside the lock, since its last callbacks may call the library.
    std::unique_ptr<FeedWorker> stopping;
    const std::lock_guard lock(workerMutex);
    // Locals are destroyed in reverse order: the lock is released first, then the worker drains
    // and joins. ZuvadAR_IsStarted already answers 0 meanwhile.
    stopping.swap(worker);
}

int ZuvadAR_IsStarted()
{
    const std::lock_guard lock(workerMutex);
    return worker != nullptr;
}

void ZuvadAR_SetLogLevel(int level)
{
    logLevel = level;
}

int ZuvadAR_FeedZuvadARData(ZuvadARPacket *packet)
{
    if (!packet)
        return 0;
    const std::lock_guard lock(workerMutex);
    if (!worker)
        return 1;
    // The queue takes a copy of the struct, so the release callback gets the address of the
    // worker's copy and not the caller's.
    worker->feed(*packet);
    return 0;
}
