#include <nexus/dma.h>

#include "core/handles.h"
#include "core/thread.h"

#include <algorithm>
#include <condition_variable>
#include <cstring>
#include <deque>
#include <mutex>
#include <set>

using namespace velmo::nexus;

namespace {

using Blocks = std::vector<NEXUS_DmaJobBlockSettings>;

void copy(const Blocks &blocks)
{
    for (const NEXUS_DmaJobBlockSettings &block : blocks)
        std::memmove(block.destination, block.source, block.blockSize);
}

/// Works through its queue in order, on a thread that also runs the jobs' callbacks. A job is known here by
/// its handle.
class Channel : public Object, public std::enable_shared_from_this<Channel> {
public:
    void start()
    {
        m_thread = startThread("nexus dma", [self = shared_from_this()] { self->run(); });
        m_threadId = m_thread.get_id();
    }

    void close() override
    {
        std::unique_lock lock(m_mutex);
        m_closing = true;
        m_changed.notify_all();
        lock.unlock();
        if (std::this_thread::get_id() == m_threadId)
            m_thread.detach();
        else
            m_thread.join();
    }

    bool adopt(NEXUS_DmaJobHandle job)
    {
        const std::lock_guard lock(m_mutex);
        return !m_closing && m_jobs.insert(job).second;
    }

    void forget(NEXUS_DmaJobHandle job)
    {
        std::unique_lock lock(m_mutex);
        m_jobs.erase(job);
        if (const auto queued = find(job); queued != m_queue.end())
            m_queue.erase(queued);
        if (std::this_thread::get_id() != m_threadId)
            m_changed.wait(lock, [&] { return m_running != job; });
    }

    /// False while the job's last copy is not complete.
    bool enqueue(NEXUS_DmaJobHandle job, Blocks blocks, const NEXUS_CallbackDesc &completion)
    {
        const std::lock_guard lock(m_mutex);
        if (m_closing || !m_jobs.count(job) || isPending(job))
            return false;
        m_queue.push_back({job, std::move(blocks), completion});
        m_changed.notify_all();
        return true;
    }

    bool isInProgress(NEXUS_DmaJobHandle job)
    {
        const std::lock_guard lock(m_mutex);
        return isPending(job);
    }

private:
    struct Order {
        NEXUS_DmaJobHandle job;
        Blocks blocks;
        NEXUS_CallbackDesc completion;
    };

    std::deque<Order>::iterator find(NEXUS_DmaJobHandle job)
    {
        return std::find_if(m_queue.begin(), m_queue.end(),
                            [&](const Order &order) { return order.job == job; });
    }

    bool isPending(NEXUS_DmaJobHandle job)
    {
        return (m_running == job && !m_copied) || find(job) != m_queue.end();
    }

    void run()
    {
        std::unique_lock lock(m_mutex);
        for (;;) {
            m_changed.wait(lock, [this] { return m_closing || !m_queue.empty(); });
            if (m_queue.empty())
                break;
            const Order order = std::move(m_queue.front());
            m_queue.pop_front();
            m_running = order.job;
            m_copied = false;
            lock.unlock();
            copy(order.blocks);
            lock.lock();
            m_copied = true;
            lock.unlock();
            order.completion.callback(order.completion.context, order.completion.param);
            lock.lock();
            m_running = nullptr;
            m_changed.notify_all();
        }
        const std::set<NEXUS_DmaJobHandle> leftOver = m_jobs;
        lock.unlock();
        for (const NEXUS_DmaJobHandle job : leftOver)
            NEXUS_DmaJob_Destroy(job);
    }

    std::mutex m_mutex;
    std::condition_variable m_changed;
    std::set<NEXUS_DmaJobHandle> m_jobs;
    std::deque<Order> m_queue;
    NEXUS_DmaJobHandle m_running = nullptr;
    bool m_copied = false;
    bool m_closing = false;
    std::thread m_thread;
    std::thread::id m_threadId;
};

struct Job : Object {
    void close() override { channel->forget(handle); }

    std::shared_ptr<Channel> channel;
    NEXUS_DmaJobSettings settings;
    NEXUS_DmaJobHandle handle = nullptr;
};

} // namespace

void NEXUS_Dma_GetDefaultSettings(NEXUS_DmaSettings *settings)
{
    *settings = {};
}

NEXUS_DmaHandle NEXUS_Dma_Open(unsigned index, const NEXUS_DmaSettings *settings)
{
    if (index != 0 || (settings && (settings->endianMode || settings->swapMode)))
        return nullptr;
    const auto channel = std::make_shared<Channel>();
    channel->start();
    return handles::add<NEXUS_DmaHandle>(channel);
}

void NEXUS_Dma_Close(NEXUS_DmaHandle dma)
{
    handles::close<Channel>(dma);
}

void NEXUS_DmaJob_GetDefaultSettings(NEXUS_DmaJobSettings *settings)
{
    *settings = {};
}

NEXUS_DmaJobHandle NEXUS_DmaJob_Create(NEXUS_DmaHandle dma, const NEXUS_DmaJobSettings *settings)
{
    const auto job = std::make_shared<Job>();
    job->channel = handles::find<Channel>(dma);
    if (!job->channel)
        return nullptr;
    job->settings = settings ? *settings : NEXUS_DmaJobSettings();
    job->handle = handles::add<NEXUS_DmaJobHandle>(job);
    if (job->channel->adopt(job->handle))
        return job->handle;
    NEXUS_DmaJob_Destroy(job->handle);
    return nullptr;
}

void NEXUS_DmaJob_Destroy(NEXUS_DmaJobHandle job)
{
    handles::close<Job>(job);
}

void NEXUS_DmaJob_GetDefaultBlockSettings(NEXUS_DmaJobBlockSettings *settings)
{
    *settings = {};
}

NEXUS_Error NEXUS_DmaJob_ProcessBlocks(NEXUS_DmaJobHandle handle, const NEXUS_DmaJobBlockSettings *first,
                                       unsigned count)
{
    // No heap of the chip is larger; a size beyond it is a negative number gone astray.
    constexpr size_t maxBlockSize = 1 << 30;

    const auto job = handles::find<Job>(handle);
    if (!job || !first || count > job->settings.numBlocks)
        return NEXUS_INVALID_PARAMETER;
    Blocks blocks(first, first + count);
    for (const NEXUS_DmaJobBlockSettings &block : blocks)
        if (!block.source || !block.destination || block.blockSize > maxBlockSize)
            return NEXUS_INVALID_PARAMETER;

    const NEXUS_CallbackDesc &completion = job->settings.completionCallback;
    if (completion.callback)
        return job->channel->enqueue(handle, std::move(blocks), completion) ? NEXUS_DMA_QUEUED
                                                                            : NEXUS_NOT_AVAILABLE;
    copy(blocks);
    return NEXUS_SUCCESS;
}

NEXUS_Error NEXUS_DmaJob_GetStatus(NEXUS_DmaJobHandle handle, NEXUS_DmaJobStatus *status)
{
    *status = {};
    const auto job = handles::find<Job>(handle);
    if (!job)
        return NEXUS_INVALID_PARAMETER;
    status->currentState =
        job->channel->isInProgress(handle) ? NEXUS_DmaJobState_eInProgress : NEXUS_DmaJobState_eComplete;
    return NEXUS_SUCCESS;
}
