/*
 * Runs tasks from any thread, one after another, on a single one. post queues a task and wakes
 * that thread through an eventfd, which its GLib context watches beside the other sources; call
 * also waits for the task's end.
 */
#include "loop.h"

#include "owners.h"

#include <libxml/parser.h>

#include <future>
#include <mutex>
#include <sys/eventfd.h>
#include <thread>
#include <utility>
#include <vector>

namespace velmo::bdlna::loop {

namespace {

thread_local bool isLoopThread = false;

class Loop {
public:
    Loop()
    {
        xmlInitParser();
        std::thread([this] { run(); }).detach();
    }

    void post(Task task)
    {
        const std::lock_guard lock(m_mutex);
        m_tasks.push_back(std::move(task));
        eventfd_write(m_wakeUp, 1);
    }

private:
    void run()
    {
        pthread_setname_np(pthread_self(), "dlna");
        isLoopThread = true;
        GMainContext *context = g_main_context_new();
        g_main_context_push_thread_default(context);
        const Source tasks = Source::whenReadable(m_wakeUp, [this] {
            // Run without the lock, so a task may post another, which comes in the next batch.
            for (const Task &task : takeTasks())
                task();
        });
        for (;;)
            g_main_context_iteration(context, true);
    }

    std::vector<Task> takeTasks()
    {
        const std::lock_guard lock(m_mutex);
        eventfd_t count;
        // Under the lock that post holds too, so counter and queue agree: after three posts it
        // reads 3, and one wake-up takes all three tasks.
        eventfd_read(m_wakeUp, &count);
        return std::exchange(m_tasks, {});
    }

    const int m_wakeUp = eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK);
    std::mutex m_mutex;
    std::vector<Task> m_tasks;
};

} // namespace

void post(Task task)
{
    static Loop *loop = new Loop;
    loop->post(std::move(task));
}

void call(const Task &task)
{
    // Waiting here for its own thread would never end.
    if (isCurrent())
        return task();
    // Shared, since the waiting thread may return while set_value is still at work.
    const auto done = std::make_shared<std::promise<void>>();
    post([&task, done] {
        task();
        done->set_value();
    });
    done->get_future().wait();
}

bool isCurrent()
{
    return isLoopThread;
}

} // namespace velmo::bdlna::loop
