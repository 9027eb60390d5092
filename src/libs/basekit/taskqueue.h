#pragma once

#include <QObject>

#include <deque>
#include <functional>
#include <mutex>

namespace velmo {

/// Tasks from any thread, run in the order given on the thread that the queue lives on.
/// Unlike a queued call, a task can't be overtaken by what that thread does at once through run().
class TaskQueue : public QObject {
    Q_OBJECT
public:
    using Task = std::function<void()>;

    /// Never runs anything itself, so the caller may hold a lock.
    void post(Task task);
    /// On the queue's thread, runs the waiting tasks and this one before it returns; elsewhere posts it.
    void run(Task task);
    /// Runs the waiting tasks. Does nothing on another thread.
    Q_INVOKABLE void flush();

    bool isCurrentThread() const;

private:
    Task take();

    std::mutex m_mutex;
    std::deque<Task> m_tasks;
};

} // namespace velmo
