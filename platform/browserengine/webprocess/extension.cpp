// The library that each web process loads.

#include "base/files.h"
#include "webprocess/documents.h"

#include <fontconfig/fontconfig.h>

using namespace velmo::web;

namespace {

// Counted for the whole process, over all its pages, and never reset: the 200th message is the
// last one logged.
constexpr int maxConsoleLines = 200;
constexpr size_t maxConsoleLineSize = 300;

class Extension {
public:
    Extension(WebKitWebExtension *extension, const char *socketName, uint32_t window, const char *userAgent)
        : m_documents(socketName, window, userAgent)
    {
        WebKitScriptWorld *world = webkit_script_world_get_default();
        m_signals.connect(world, "window-object-cleared", [this, world](WebKitWebPage *, WebKitFrame *frame) {
            m_documents.open(frame, world);
        });
        m_signals.connect(extension, "page-created", [this](WebKitWebPage *page) {
            // The plain connection passes the page first and self last, the swapped one self
            // first, so each handler's parameters must match its kind of connection. Both hold a
            // bare pointer, which stays valid because the Extension is never deleted.
            g_signal_connect(page, "send-request", G_CALLBACK(checkRequest), this);
            g_signal_connect_swapped(page, "console-message-sent", G_CALLBACK(logConsole), this);
        });
    }

private:
    /// Answers whether the request is refused.
    static gboolean checkRequest(WebKitWebPage *, WebKitURIRequest *request, WebKitURIResponse *,
                                 Extension *self)
    {
        // A request that isn't HTTP may have no headers, and a User-Agent is replaced only where
        // one is already set.
        SoupMessageHeaders *headers = webkit_uri_request_get_http_headers(request);
        if (headers && soup_message_headers_get_one(headers, "User-Agent"))
            soup_message_headers_replace(headers, "User-Agent", self->m_documents.userAgent().c_str());

        // WebKit lets a local page read every file or none; the host knows which are the app's.
        const char *url = webkit_uri_request_get_uri(request);
        if (g_ascii_strncasecmp(url, "file:", 5) != 0)
            return false;
        // Holds up the load until the host replies. An address too large to send brings no reply
        // and is refused, just like a plain no.
        const std::optional<Fields> reply = self->m_documents.host().ask(0, {std::string(url)});
        return !reply || !Arguments(*reply).flag();
    }

    /// Only so much, or a page could flood the television's log.
    static void logConsole(Extension *self, WebKitConsoleMessage *message)
    {
        if (self->m_consoleLines == maxConsoleLines)
            return;
        ++self->m_consoleLines;
        // The copy is changed in place, so that a message with line breaks still takes one line of
        // the log.
        std::string text = shortened(webkit_console_message_get_text(message), maxConsoleLineSize);
        logLine(std::string("console: ") + g_strdelimit(text.data(), "\r\n", ' '));
    }

    Documents m_documents;
    Signals m_signals;
    int m_consoleLines = 0;
};

} // namespace

extern "C" G_MODULE_EXPORT void webkit_web_extension_initialize_with_user_data(WebKitWebExtension *extension,
                                                                               GVariant *settings)
{
    const char *socketName = nullptr;
    uint32_t window = 0;
    const char *userAgent = nullptr;
    const char **fonts = nullptr;
    // The & borrows the strings from settings, and ^a&s allocates only the array that points at
    // them. So the array alone is freed, and its null end stops the loop.
    g_variant_get(settings, "(&su&s^a&s)", &socketName, &window, &userAgent, &fonts);
    for (const char **font = fonts; *font; ++font)
        FcConfigAppFontAddFile(nullptr, reinterpret_cast<const FcChar8 *>(*font));
    g_free(fonts);

    new Extension(extension, socketName, window, userAgent); // It lasts as long as the process.
}
