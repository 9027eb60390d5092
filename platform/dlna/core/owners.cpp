/*
 * Runs C++ tasks from GLib sources. A Source attaches itself to the default context of the thread
 * that makes it, and its task runs there again and again until the Source is dropped.
 */
#include "owners.h"

#include <glib-unix.h>

namespace velmo::bdlna {

namespace {

using Task = std::function<void()>;

gboolean runTask(gpointer task)
{
    (*static_cast<Task *>(task))();
    return G_SOURCE_CONTINUE;
}

gboolean runReadingTask(int, GIOCondition, gpointer task)
{
    return runTask(task);
}

} // namespace

Source::Source(GSource *source, GSourceFunc call, Task task) : m_source(source)
{
    // GLib owns the task and frees it when done with it, so a task that drops its own Source can
    // still finish.
    g_source_set_callback(source, call, new Task(std::move(task)),
                          [](gpointer ended) { delete static_cast<Task *>(ended); });
    g_source_attach(source, g_main_context_get_thread_default());
}

Source Source::every(std::chrono::milliseconds period, Task task)
{
    return {g_timeout_source_new(period.count()), runTask, std::move(task)};
}

Source Source::whenReadable(int descriptor, Task task)
{
    return {g_unix_fd_source_new(descriptor, G_IO_IN), G_SOURCE_FUNC(runReadingTask), std::move(task)};
}

void Source::Destroy::operator()(GSource *source) const
{
    // The context has a reference of its own, so unref alone wouldn't stop the source.
    g_source_destroy(source);
    g_source_unref(source);
}

} // namespace velmo::bdlna
