#include "window/backkey.h"

namespace velmo::web {

namespace {

/// How long a viewer waits for what a page has yet to fetch or to begin.
constexpr int64_t patienceUs = 1000000;

} // namespace

BackKey::BackKey(WebKitWebView *view, History &history, const Loader &loader, const Viewport &viewport)
    : m_history(history), m_loader(loader), m_viewport(viewport)
{
    m_signals.connect(view, "resource-load-started", [this](WebKitWebResource *resource, WebKitURIRequest *) {
        if (!m_replies || g_get_monotonic_time() > m_time + patienceUs)
            return;
        ++m_requests;
        m_replies->connect(resource, "finished", [this] { --m_requests; });
    });
}

void BackKey::keyDown(bool isBack)
{
    m_history.keyDown(isBack);
    m_wasLoading = m_loader.isLoading();
    if (!isBack)
        m_doubts = 0;
    const int64_t last = std::exchange(m_time, g_get_monotonic_time());
    // A viewer may press Back again while the page still fetches its answer.
    if (isBack && m_replies && m_time < last + patienceUs)
        return;
    m_isBusy = false;
    m_requests = 0;
    m_replies.reset();
    if (isBack)
        m_replies.emplace();
}

BackKey::Verdict BackKey::judge(bool isAboutToMove)
{
    if (m_history.hasMoved() || (m_loader.isLoading() && !m_wasLoading)) {
        m_doubts = 0;
        return Answered;
    }
    Motion::Answer answer = m_viewport.answer();
    if (answer == Motion::New && m_wasLoading)
        answer = Motion::Restless;
    const int patience = answer == Motion::OverFilm ? 2 : answer == Motion::Restless ? 1 : 0;
    if (answer == Motion::New)
        return Answered;
    if (m_doubts < patience) {
        ++m_doubts;
        return Answered;
    }
    const bool wasBusy = std::exchange(m_isBusy, isAboutToMove || m_requests > 0);
    if (answer == Motion::Nothing && (wasBusy || m_isBusy) && g_get_monotonic_time() < m_time + patienceUs)
        return Open;
    m_doubts = 0;
    return Unanswered;
}

} // namespace velmo::web
