#pragma once

#include "screen/viewport.h"
#include "window/history.h"
#include "window/loader.h"

namespace velmo::web {

/// Leads on with the remote's Back where a page has no answer to it, by the table in docs/apps.md. It may
/// have one that comes late or can't be seen, so nobody is led out without a warning. Owned by its window.
class BackKey {
public:
    BackKey(WebKitWebView *view, History &history, Loader &loader, const Viewport &viewport, Notifier notify);

    /// Before the page gets the key, whichever it is.
    void keyDown(bool isBack);
    /// The page has had Back.
    void passed(bool isPrevented);

private:
    void judge();
    void lead(GOGI_Back back);

    History &m_history;
    Loader &m_loader;
    const Viewport &m_viewport;
    const Notifier m_notify;

    /// Until it is clear where the key leads; and as long as the viewer is warned, since the page may still
    /// answer.
    Source m_judgement;
    /// Of the first key without an answer, of the last one's end in the page, and of the warning that stands;
    /// 0 for none.
    int64_t m_keyTime = 0, m_passTime = 0, m_warningTime = 0;
    bool m_isPrevented = false;
    bool m_wasLoading = false;
    /// The page has asked its server for something since the key.
    bool m_asksServer = false;
    /// The viewer has read the warning.
    bool m_isSecond = false;
    Signals m_signals;
};

} // namespace velmo::web
