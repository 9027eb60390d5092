#pragma once

#include "webprocess/hostlink.h"

#include <wpe/webkit-web-extension.h>

#include <map>

namespace velmo::web {

/// Runs the engine's scripts in each new document, before the page's own, and joins them to the host.
/// One in a web process, on its main thread.
class Documents {
public:
    Documents(const std::string &socketName, uint32_t window, std::string userAgent);

    const std::string &userAgent() const { return m_userAgent; }
    HostLink &host() { return m_host; }
    /// The frame has a new document, which takes the place of its last.
    void open(WebKitFrame *frame, WebKitScriptWorld *world);

private:
    struct Document {
        guint64 frame;
        /// The function that takes the host's callbacks and notices.
        Owned<JSCValue> receiver;
        Source closing;
    };
    using Native = std::function<JSCValue *(GPtrArray *arguments)>;

    static Owned<JSCValue> makeFunction(JSCContext *context, Native native);
    JSCValue *ask(uint32_t document, GPtrArray *arguments);
    void deliver(const Message &message);
    void close(uint32_t document);

    HostLink m_host;
    const std::string m_userAgent;
    /// Each script's name and text.
    std::vector<std::pair<std::string, std::string>> m_scripts;
    std::map<uint32_t, Document> m_documents;
    uint32_t m_lastDocument = 0;
};

} // namespace velmo::web
