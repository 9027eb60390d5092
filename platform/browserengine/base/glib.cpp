/*
 * Ties GLib's C callbacks to C++ lambdas and settles how long each lambda lives. A Source holds
 * one GSource at a time, and after(), every() and watch() go through start(), which stops the
 * former one. Calls::then() packs a lambda for GIO's user data, and Calls::ready() unpacks, runs
 * and frees it.
 */
#include "base/glib.h"

#include <cstring>

namespace velmo::web {

std::string takeText(char *text)
{
    return orEmpty(Owned<char, g_free>(text).get());
}

std::string shortened(const char *text, size_t limit)
{
    if (!text)
        return {};
    const char *end = text;
    // Moves the end back to the last whole character: with a limit of 4, "abc" and a two-byte
    // letter give "abc". Text is also cut at the first invalid byte.
    g_utf8_validate_len(text, strnlen(text, limit), &end);
    return {text, end};
}

Signals::~Signals()
{
    for (const auto &[sender, id] : m_connections) {
        // A sender may have dropped its handlers already, and GLib warns about an unknown id. The
        // reference held here keeps the pointer valid for the question.
        if (g_signal_handler_is_connected(sender.get(), id))
            g_signal_handler_disconnect(sender.get(), id);
    }
}

void Source::after(std::chrono::microseconds delay, std::function<void()> callback)
{
    start([callback = std::move(callback)](GSource *source) {
        // Destroyed before the call, so that the callback finds the source inactive and may start
        // it anew.
        g_source_destroy(source);
        callback();
        return false;
    });
    g_source_set_ready_time(m_source.get(), g_get_monotonic_time() + delay.count());
}

void Source::every(std::chrono::microseconds interval, std::function<void()> callback)
{
    start([interval, callback = std::move(callback)](GSource *source) {
        // Counted from now and not from the time that was due, so a delayed loop causes no burst
        // of calls.
        g_source_set_ready_time(source, g_get_monotonic_time() + interval.count());
        callback();
        return true;
    });
    g_source_set_ready_time(m_source.get(), g_get_monotonic_time() + interval.count());
}

void Source::watch(int descriptor, GIOCondition condition, std::function<void()> callback)
{
    start([callback = std::move(callback)](GSource *) {
        callback();
        return true;
    });
    g_source_add_unix_fd(m_source.get(), descriptor, condition);
}

void Source::stop()
{
    if (m_source)
        g_source_destroy(m_source.get());
    m_source.reset();
}

void Source::start(std::function<bool(GSource *)> step)
{
    using Step = decltype(step);
    // Without prepare and check functions, GLib dispatches a source when its ready time has passed
    // or its descriptor reports an event.
    static GSourceFuncs functions = [] {
        GSourceFuncs made = {};
        made.dispatch = [](GSource *source, GSourceFunc, void *step) -> gboolean {
            return (*static_cast<Step *>(step))(source);
        };
        return made;
    }();

    stop();
    m_source.reset(g_source_new(&functions, sizeof(GSource)));
    // GLib keeps the step alive while it runs.
    g_source_set_callback(m_source.get(), nullptr, new Step(std::move(step)),
                          [](void *step) { delete static_cast<Step *>(step); });
    g_source_attach(m_source.get(), nullptr);
}

using Continuation = std::pair<Owned<GCancellable>, std::function<void(GAsyncResult *)>>;

void *Calls::then(std::function<void(GAsyncResult *)> next) const
{
    // The continuation has its own reference to the cancellable, which may outlive the Calls
    // object.
    return new Continuation(share(cancellable()), std::move(next));
}

void Calls::ready(GObject *, GAsyncResult *result, void *data)
{
    const std::unique_ptr<Continuation> continuation(static_cast<Continuation *>(data));
    // A call may finish before it is cancelled and be delivered afterwards, so the cancellable is
    // asked and not the result. The lambda's captures may be gone by then.
    if (!g_cancellable_is_cancelled(continuation->first.get()))
        continuation->second(result);
}

} // namespace velmo::web
