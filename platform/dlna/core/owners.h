#pragma once

/// GLib's objects, texts and callbacks with C++ owners.

#include <gio/gio.h>

#include <chrono>
#include <functional>
#include <memory>
#include <string>
#include <string_view>

namespace velmo::bdlna {

struct Unref {
    void operator()(gpointer object) const { g_object_unref(object); }
};
template <typename T>
using Ref = std::unique_ptr<T, Unref>;

template <typename T>
Ref<T> share(T *object)
{
    return Ref<T>(static_cast<T *>(g_object_ref(object)));
}

/// Frees a text that GLib has handed over; null gives an empty one.
inline std::string take(char *text)
{
    std::string copy = text ? text : "";
    g_free(text);
    return copy;
}

inline std::string escaped(const std::string &text)
{
    const std::string valid = take(g_utf8_make_valid(text.c_str(), -1));
    return take(g_markup_escape_text(valid.c_str(), -1));
}

/// Empty for null; valid as long as the bytes.
inline std::string_view textOf(GBytes *bytes)
{
    gsize size = 0;
    const void *text = bytes ? g_bytes_get_data(bytes, &size) : nullptr;
    return {static_cast<const char *>(text), size};
}

/// The numeric IP address, without the port.
inline std::string addressOf(GSocketAddress *address)
{
    return take(g_inet_address_to_string(g_inet_socket_address_get_address(G_INET_SOCKET_ADDRESS(address))));
}

/// A source of the current thread's context, for as long as this lives. It may be dropped by its own task.
class Source {
public:
    Source() = default;
    static Source every(std::chrono::milliseconds period, std::function<void()> task);
    static Source whenReadable(int descriptor, std::function<void()> task);

private:
    Source(GSource *source, GSourceFunc call, std::function<void()> task);

    struct Destroy {
        void operator()(GSource *source) const;
    };
    std::unique_ptr<GSource, Destroy> m_source;
};

/// The two last arguments of an asynchronous call: `finished` and `Completion::of(lambda)`.
struct Completion {
    using Task = std::function<void(GAsyncResult *)>;

    static gpointer of(Task task) { return new Task(std::move(task)); }
    static void finished(GObject *, GAsyncResult *result, gpointer task)
    {
        (*std::unique_ptr<Task>(static_cast<Task *>(task)))(result);
    }
};

} // namespace velmo::bdlna
