#pragma once

#include "taskqueue.h"

#include <chrono>
#include <condition_variable>
#include <thread>

namespace velmo {

/// The way to do slow work away from a thread that must not wait: a thread of its own does it in the order
/// given, and each result comes back as a value. Any thread may call. Make it its owner's last member, so
/// that the work has ended before the other members go.
class Worker {
public:
    using Task = TaskQueue::Task;

    /// Results go to the owner's thread; without an owner, to the thread that makes the worker.
    explicit Worker(QObject *owner = nullptr);
    /// Finishes the work that was given, and drops the results.
    ~Worker();

    void run(Task work);
    /// Calls `then` on the owner's thread with what `work` has returned, if anything.
    template <typename Work, typename Then>
    void run(Work work, Then then)
    {
        run([this, work = std::move(work), then = std::move(then)]() mutable {
            if constexpr (std::is_void_v<decltype(work())>) {
                work();
                m_results.post(std::move(then));
            } else {
                m_results.post(
                    [then = std::move(then), result = work()]() mutable { then(std::move(result)); });
            }
        });
    }
    /// For work of which only the newest counts: what still waits under the same name is dropped.
    void runNewest(const QString &name, Task work);
    void dropWaiting();

    void waitUntilIdle();
    /// False when work is still under way after that time.
    bool waitUntilIdle(std::chrono::milliseconds limit);
    /// For the end of the process: gives every worker that long to finish.
    static bool waitUntilAllIdle(std::chrono::milliseconds limit);

    /// No worker begins anything for as long as this lives: a disk that spins up, for tests.
    struct Pause {
        Pause();
        ~Pause();
    };

private:
    struct Job {
        QString name;
        Task work;
    };

    void workOff();
    bool isIdle() const { return m_waiting.empty() && !m_working; }

    TaskQueue m_results;
    std::condition_variable m_wake;
    std::deque<Job> m_waiting;
    bool m_working = false;
    bool m_ending = false;
    /// Starts with the first work.
    std::thread m_thread;
};

} // namespace velmo
