#pragma once

/// Owners for GLib's objects, signals and sources. All belong to the thread of the default main context.

#include <gio/gio.h>

#include <chrono>
#include <functional>
#include <memory>
#include <string>
#include <utility>
#include <vector>

namespace velmo::web {

template <auto release>
struct Releaser {
    template <typename T>
    void operator()(T *pointer) const
    {
        release(pointer);
    }
};
template <typename T, auto release = g_object_unref>
using Owned = std::unique_ptr<T, Releaser<release>>;

template <typename T>
Owned<T> share(T *object)
{
    return Owned<T>(static_cast<T *>(g_object_ref(object)));
}

/// Frees the text; null reads as empty.
std::string takeText(char *text);
inline std::string orEmpty(const char *text)
{
    return text ? text : "";
}
/// At most so many bytes of a text from a page, cut between two characters.
std::string shortened(const char *text, size_t limit);

/// Connects lambdas, which take a signal's arguments without the sender, until it is destroyed.
class Signals {
public:
    Signals() = default;
    Signals(const Signals &) = delete;
    ~Signals();

    template <typename Lambda>
    void connect(void *sender, const char *signal, Lambda lambda)
    {
        add(sender, signal, new auto(std::function(std::move(lambda))));
    }

private:
    template <typename Result, typename... Arguments>
    void add(void *sender, const char *signal, std::function<Result(Arguments...)> *slot)
    {
        using Slot = decltype(slot);
        const auto call = +[](void *, Arguments... arguments, Slot slot) { return (*slot)(arguments...); };
        const auto release = [](void *slot, GClosure *) { delete static_cast<Slot>(slot); };
        const gulong id = g_signal_connect_data(sender, signal, G_CALLBACK(call), slot, release, {});
        m_connections.emplace_back(share(sender), id);
    }

    std::vector<std::pair<Owned<void>, gulong>> m_connections;
};

/// Calls back from the main loop until it is stopped or destroyed, which the callback itself may do.
class Source {
public:
    Source() = default;
    Source(const Source &) = delete;
    ~Source() { stop(); }

    void after(std::chrono::microseconds delay, std::function<void()> callback);
    void every(std::chrono::microseconds interval, std::function<void()> callback);
    void watch(int descriptor, GIOCondition condition, std::function<void()> callback);
    void stop();
    bool isActive() const { return m_source && !g_source_is_destroyed(m_source.get()); }

private:
    /// The step answers whether it wants to be called again.
    void start(std::function<bool(GSource *)> step);

    Owned<GSource, g_source_unref> m_source;
};

/// Lets GIO's asynchronous calls go on in lambdas, and cancels those that are under way when it is destroyed.
///
///     g_input_stream_read_bytes_async(stream, size, priority, m_calls.cancellable(), Calls::ready,
///                                     m_calls.then([this](GAsyncResult *result) { ... }));
class Calls {
public:
    Calls() : m_cancellable(g_cancellable_new()) {}
    ~Calls() { g_cancellable_cancel(cancellable()); }

    GCancellable *cancellable() const { return m_cancellable.get(); }
    void *then(std::function<void(GAsyncResult *)> next) const;
    static void ready(GObject *, GAsyncResult *result, void *data);

private:
    const Owned<GCancellable> m_cancellable;
};

} // namespace velmo::web
