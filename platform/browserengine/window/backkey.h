#pragma once

#include "screen/viewport.h"
#include "window/history.h"
#include "window/loader.h"

#include <optional>

namespace velmo::web {

/// Judges what has come of the remote's Back where the page has let the key pass, by its window's address and
/// picture. docs/apps.md sets out the rules. Owned by its window.
class BackKey {
public:
    enum Verdict { Answered, Unanswered, Open };

    BackKey(WebKitWebView *view, History &history, const Loader &loader, const Viewport &viewport);

    /// Before the page gets the key, whichever it is.
    void keyDown(bool isBack);
    /// As long as the verdict is open, to be asked again. The page may be about to begin an animation.
    Verdict judge(bool isAboutToMove);

private:
    History &m_history;
    const Loader &m_loader;
    const Viewport &m_viewport;

    int64_t m_time = 0;
    /// When the key went down.
    bool m_wasLoading = false;
    /// How many times in a row Back may have been answered, or not.
    int m_doubts = 0;
    /// What the page has asked its servers for since then, and still waits for.
    int m_requests = 0;
    std::optional<Signals> m_replies;
    /// When last asked: what has come by then may yet have to be painted.
    bool m_isBusy = false;
    Signals m_signals;
};

} // namespace velmo::web
