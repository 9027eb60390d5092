#include "window/backkey.h"

namespace velmo::web {

namespace {

constexpr auto interval = std::chrono::milliseconds(25);
/// In microseconds: for a page that has had the key, for its server, and for a page that may hang.
constexpr int64_t timeToAnswer = 150000, timeForServer = 1000000, timeToPass = 3000000;
constexpr int64_t timeToRead = 300000, timeOfWarning = 4000000;

} // namespace

BackKey::BackKey(WebKitWebView *view, History &history, Loader &loader, const Viewport &viewport,
                 Notifier notify)
    : m_history(history), m_loader(loader), m_viewport(viewport), m_notify(std::move(notify))
{
    m_signals.connect(view, "resource-load-started",
                      [this](WebKitWebResource *, WebKitURIRequest *) { m_asksServer = true; });
}

void BackKey::keyDown(bool isBack)
{
    m_history.keyDown(isBack);
    if (!isBack) {
        if (m_judgement.isActive())
            lead(GOGI_BACK_STAYS);
        return;
    }
    const int64_t now = g_get_monotonic_time();
    // Pressed again and again, it gives a page that hangs or waits for its server no more time.
    if (!m_judgement.isActive() || (m_warningTime && m_passTime)) {
        m_keyTime = now;
        m_asksServer = false;
    }
    m_passTime = m_loader.isPageLeft() ? now : 0;
    m_isPrevented = false;
    m_wasLoading = m_loader.isLoading();
    m_isSecond = m_warningTime && now > m_warningTime + timeToRead;
    m_judgement.every(interval, [this] { judge(); });
}

void BackKey::passed(bool isPrevented)
{
    m_passTime = g_get_monotonic_time();
    m_isPrevented = isPrevented;
}

void BackKey::judge()
{
    const int64_t now = g_get_monotonic_time();
    const bool isWarned = m_warningTime && !m_isSecond;
    // What shows much later, the page may show by itself.
    const bool isLate = isWarned && now > m_warningTime + timeToRead;
    const Motion::Answer change = m_viewport.answer();
    if ((change == Motion::New && !isLate) || m_history.hasMoved() || (m_loader.isLoading() && !m_wasLoading))
        return lead(GOGI_BACK_STAYS);
    if (isWarned) {
        if (now > m_warningTime + timeOfWarning)
            lead(GOGI_BACK_STAYS);
        return;
    }
    const int64_t time = !m_passTime ? timeToPass : m_asksServer && !m_isSecond ? timeForServer : 0;
    // The viewer knows where the second one leads, and wants to be there.
    if (now < m_keyTime + time || (!m_isSecond && now < m_passTime + timeToAnswer))
        return;
    const bool isLeftAlone = m_passTime && !m_isPrevented;
    if (isLeftAlone && (change == Motion::Nothing || m_isSecond) && m_loader.goBack())
        return lead(GOGI_BACK_RETURNS);
    lead(m_isSecond ? GOGI_BACK_LEAVES : GOGI_BACK_WARNS);
}

void BackKey::lead(GOGI_Back back)
{
    m_warningTime = back == GOGI_BACK_WARNS ? g_get_monotonic_time() : 0;
    if (!m_warningTime)
        m_judgement.stop();
    GogiOperaEventData data;
    data.back = back;
    m_notify(GOGI_EVENT_BACK, data);
}

} // namespace velmo::web
