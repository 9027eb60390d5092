/*
 * Keeps tasks in a locked deque and runs them, with the lock released, on the thread that the
 * queue belongs to.
 */
#include "taskqueue.h"

#include <QThread>

namespace velmo {

void TaskQueue::post(Task task)
{
    const std::lock_guard lock(m_mutex);
    m_tasks.push_back(std::move(task));
    // Only a task that finds the queue empty asks for a flush; that flush also runs whatever is
    // added behind it.
    if (m_tasks.size() == 1)
        QMetaObject::invokeMethod(this, "flush", Qt::QueuedConnection);
}

void TaskQueue::run(Task task)
{
    post(std::move(task));
    flush();
}

void TaskQueue::flush()
{
    if (!isCurrentThread())
        return;
    while (const Task task = take())
        task();
}

bool TaskQueue::isCurrentThread() const
{
    return QThread::currentThread() == thread();
}

TaskQueue::Task TaskQueue::take()
{
    const std::lock_guard lock(m_mutex);
    if (m_tasks.empty())
        return {};
    Task task = std::move(m_tasks.front());
    m_tasks.pop_front();
    return task;
}

} // namespace velmo

#include "moc_taskqueue.cpp"
