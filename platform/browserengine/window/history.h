#pragma once

#include "base/glib.h"

#include <wpe/webkit.h>

namespace velmo::web {

/// The pages that a window's own has come from. Owned by its window.
class History {
public:
    explicit History(WebKitWebView *view);

    /// Null when there is none. An address that a page has left because of Back is passed over, or the way
    /// back would lead round in circles.
    WebKitBackForwardListItem *pageBefore() const;
    WebKitBackForwardListItem *pageAfter() const;

    void keyDown(bool isBack);
    /// Whether the window has gone to another address since the last key.
    bool hasMoved() const;
    /// The page has stopped working, so that no way leads back to it either.
    void passOverPage() { m_passesOver = true; }

private:
    void passOver(const std::string &address);

    WebKitWebView *const m_view;
    WebKitBackForwardList *const m_list;
    /// The address that the page leaves next.
    bool m_passesOver = false;
    std::string m_urlAtKey;
    Signals m_signals;
};

} // namespace velmo::web
