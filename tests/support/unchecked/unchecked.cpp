// Preloaded into a web process, it does what somebody would who has taken that over: the engine's extension
// no longer hears of the page's requests, and so refuses none.

#include <glib-object.h>

#include <dlfcn.h>

#include <string_view>

gulong g_signal_connect_data(gpointer sender, const char *signal, GCallback handler, gpointer data,
                             GClosureNotify release, GConnectFlags flags)
{
    static const auto connect =
        reinterpret_cast<decltype(&g_signal_connect_data)>(dlsym(RTLD_NEXT, "g_signal_connect_data"));
    return std::string_view(signal) == "send-request"
               ? 0
               : connect(sender, signal, handler, data, release, flags);
}
