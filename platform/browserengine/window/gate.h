#pragma once

#include "base/glib.h"
#include "window/notifier.h"

#include <wpe/webkit.h>

#include <deque>
#include <set>

namespace velmo::web {

/// Decides where a window's pages may go and which files they may read, and hands their requests for the
/// host's protocols to the host. Owned by its window.
class Gate {
public:
    Gate(WebKitWebView *view, Notifier notify);
    ~Gate();

    /// The host opens this address: if it is a file, its folder is the app as soon as the page is there.
    void admit(const std::string &url);
    /// The window has a new page; of one from the network, the origin will do.
    void enter(const std::string &url);
    /// Empty while the window shows no local app.
    const std::string &appFolder() const { return m_appFolder; }
    bool mayRead(const std::string &url) const;
    /// Takes a real path.
    bool mayOpen(const std::string &path) const;

    void addProtocol(const std::string &scheme);
    /// False when the request is not one of this window's.
    bool finish(GOGI_ProtocolRequest *request, int status);

private:
    bool allows(WebKitNavigationAction *action);
    void openInstead(WebKitNavigationAction *action);
    /// A navigation has no request that waits for an answer.
    void passToHost(const std::string &url, WebKitURISchemeRequest *waiting);

    WebKitWebView *const m_view;
    const Notifier m_notify;
    std::string m_appFolder;
    /// The file that is to be the next page, and its app's folder; until then the last page is still there.
    struct {
        std::string file, folder;
    } m_next;
    /// Which the history may lead back to.
    std::set<std::string> m_earlierApps;
    std::set<std::string> m_protocols;
    std::deque<std::unique_ptr<GOGI_ProtocolRequest>> m_requests;
    Signals m_signals;
};

} // namespace velmo::web
