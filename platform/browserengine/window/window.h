#pragma once

#include "bridge/link.h"
#include "engine/webkit.h"
#include "window/backkey.h"
#include "window/gate.h"

namespace velmo::web {

/// A web view on the screen, with web processes of its own. Owned by the engine, on its thread.
class Window {
public:
    /// Windows are numbered from 1, and no number comes twice.
    Window(int number, void *hostData, Screen &screen, const WebKit &webKit, const Profile &profile,
           const std::string &socketName, Notifier notify);

    int number() const { return m_number; }
    void *hostData() const { return m_hostData; }
    Viewport &viewport() { return m_viewport; }
    Loader &loader() { return m_loader; }
    Gate &gate() { return m_gate; }
    BackKey &backKey() { return m_backKey; }

    void sendKey(bool pressed, int key, int modifiers);
    /// Takes what op_open_url does.
    void open(const std::string &address);
    void setTransparent(bool transparent);
    void setZoom(double percent);
    void hideScrollbars();
    void reportLeaving() { m_reportsLeaving = true; }
    /// Empty when the page has none.
    const std::string &iconUrl() const { return m_iconUrl; }

    /// The top document comes and goes. The new one may come before the old one goes.
    void attach(const Script *script);
    void detach(const Script *script);
    /// False when there is no page.
    bool tellPage(const char *name, Fields fields = {}) const;
    /// What the top document's scripts report.
    void hear(const std::string &name, Arguments &arguments);

    /// From a page's pixels to the window's.
    double zoom() const { return webkit_web_view_get_zoom_level(m_view.get()); }

private:
    WebKitWebView *makeView(const WebKit &webKit);

    const int m_number;
    void *const m_hostData;
    const Notifier m_notify;
    Owned<WebKitWebContext> m_context;
    /// Made after the viewport, which it needs, and released after it.
    Owned<WebKitWebView> m_view;
    Viewport m_viewport;
    Gate m_gate;
    History m_history;
    Dialogs m_dialogs;
    Loader m_loader;
    BackKey m_backKey;

    const Script *m_page = nullptr;
    std::string m_iconUrl;
    bool m_reportsLeaving = false;
};

} // namespace velmo::web
