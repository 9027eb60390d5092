// How browser-standalone answers the engine: at once with what is safe inside the engine, and after the
// slice with what drives its windows.

#include "standalonehost.h"

#include "scriptcall.h"

#include <host/log.h>

#include <poll.h>

namespace velmo::browser {

namespace {

using namespace std::chrono_literals;

// How long "Done" stays up before the status window may be hidden.
constexpr auto statusLingers = 1s;
constexpr std::string_view controlPrefix = "operacontrol://";
constexpr std::string_view dialogPrefix = "dialog:///";

void runScript(GOGI_OperaWindow *window, const std::string &script)
{
    // Callers may pass a window that doesn't exist; the script is then dropped.
    if (window)
        op_execute_atvef_javascript(window, script.c_str());
}

std::string_view behind(std::string_view prefix, std::string_view url)
{
    return url.substr(std::min(prefix.size(), url.size()));
}

} // namespace

int StandaloneHost::mainWindowNotification(int event, GogiOperaEventData &data)
{
    // A case that returns has dealt with the event; one that breaks lets Host see it as well. So
    // the loading events go both ways: deferred for the bar and the status window, and on to Host
    // at once.
    switch (event) {
    case GOGI_EVENT_AUTHENTICATION:
        return addDialog(std::make_unique<AuthDialog>(data.authentication));
    case GOGI_EVENT_DIALOG:
        return addDialog(std::make_unique<AsyncDialog>(data.dialog));
    case GOGI_EVENT_LOADING_STARTED:
    case GOGI_EVENT_LOADING_FINISHED:
        defer(m_operaWindow, event, data);
        break;
    case GOGI_EVENT_URL_CHANGED:
    case GOGI_EVENT_STATUS_TEXT:
    case GOGI_EVENT_ICON_CHANGED:
    case GOGI_EVENT_HISTORY:
        return defer(m_operaWindow, event, data);
    case GOGI_EVENT_BACK:
        if (data.back == GOGI_BACK_WARNS)
            LOG_RESULT("Press Back again to leave");
        break;
    case GOGI_EVENT_VIEWPORT_WIDTH:
        if (!m_viewportZoom)
            return GOGI_OK;
        break;
    case GOGI_EVENT_PLATFORM_MESSAGE:
        if (textOf(data.text) == "exit_to_velmo_menu")
            quit_callback();
        return 1;
    }
    return Host::mainWindowNotification(event, data);
}

int StandaloneHost::opera_notification(GOGI_OperaWindow *window, int event, GogiOperaEventData &data)
{
    switch (event) {
    case GOGI_EVENT_WINDOW_CLOSED:
        return GOGI_OK;
    case GOGI_EVENT_HIGHLIGHTED:
    case GOGI_EVENT_NAVIGATION_LEFT:
    case GOGI_EVENT_SUBSCRIBE_FEED:
    case GOGI_EVENT_SHOW_FEEDS:
        return defer(window, event, data);
    case GOGI_EVENT_CANCEL_DIALOG:
        // Only marks the dialog. Its window is closed later by closeFinished(), since that calls
        // the engine.
        if (m_dialogs)
            m_dialogs->cancel(data.dialog.id);
        return GOGI_OK;
    case GOGI_EVENT_PROTOCOL_REQUEST:
        // Only these two schemes are deferred, and serveProtocol() relies on it: it takes what
        // isn't "dialog" for "operacontrol". Serving a request may close a window or quit, hence
        // not at once.
        if (const std::string scheme = textOf(data.scheme); scheme != "operacontrol" && scheme != "dialog")
            return GOGI_NOT_HANDLED;
        return defer(window, event, data);
    case GOGI_EVENT_WAIT_FOR_INPUT:
        if (m_input) {
            pollfd events = {m_input->descriptor(), POLLIN, 0};
            // Waits for as long as the engine allows. A negative time would make poll() wait
            // forever, so it becomes 0. read_input() is false after the power key, which ends the
            // browser.
            if (poll(&events, 1, std::max(data.milliseconds, 0)) > 0 && !m_input->read_input())
                quit_callback();
        }
        break;
    }
    return Host::opera_notification(window, event, data);
}

// A dialog that is not handled counts as cancelled, so its page goes on.
int StandaloneHost::addDialog(std::unique_ptr<Dialog> dialog)
{
    // Without dialog windows, or with a full queue, the engine is told that nobody handles it.
    return m_dialogs && m_dialogs->add(std::move(dialog), m_actionQueue) ? GOGI_OK : GOGI_NOT_HANDLED;
}

// Runs what the two functions above have deferred. Most of it ends as a script in the bar or the
// status window, and either of them may be absent.
void StandaloneHost::opera_deferred_notification_handler(GOGI_OperaWindow *window, int event,
                                                         const GogiOperaEventData &data)
{
    switch (event) {
    case GOGI_EVENT_URL_CHANGED:
        runScript(m_navWindow, scriptCall("urlChange", data.url));
        break;
    case GOGI_EVENT_LOADING_STARTED:
        m_loadingFinished = false;
        runScript(m_navWindow, "loadingStart();");
        if (m_statusWindow) {
            runScript(m_statusWindow, scriptCall("setStatusMessage", "Please wait..."));
            op_show_window(m_statusWindow);
            // A page that starts within the second after "Done" would otherwise have its status
            // window hidden by the previous page's timer.
            m_hideStatusWindow.reset();
        }
        break;
    case GOGI_EVENT_LOADING_FINISHED:
        m_loadingFinished = true;
        runScript(m_navWindow, "loadingFinished();");
        if (m_statusWindow) {
            runScript(m_statusWindow, scriptCall("setStatusMessage", "Done"));
            m_hideStatusWindow = Clock::now() + statusLingers;
            // The time has to be announced, or the host might sleep past it when no event comes.
            wakeBy(*m_hideStatusWindow);
        }
        break;
    case GOGI_EVENT_STATUS_TEXT:
        // The order counts: requestStatusUpdate() uses up the turn, so it is asked last, when the
        // text would really be shown. Texts that arrive after the end of loading must not replace
        // "Done".
        if (!m_loadingFinished && m_statusWindow && requestStatusUpdate())
            runScript(m_statusWindow, scriptCall("setStatusMessage", data.text));
        break;
    case GOGI_EVENT_ICON_CHANGED:
        if (const char *icon = nullptr; op_get_document_icon_url(window, &icon) == GOGI_OK)
            runScript(m_navWindow, scriptCall("setDocumentIcon", icon));
        else
            runScript(m_navWindow, "unsetDocumentIcon();");
        break;
    case GOGI_EVENT_HISTORY:
        runScript(m_navWindow, format("setNavigation(%s, %s);", data.canGoBack ? "true" : "false",
                                      data.canGoForward ? "true" : "false"));
        break;
    case GOGI_EVENT_HIGHLIGHTED:
        // Keeps one highlight between the bar and the page. A highlight in any window but the bar
        // clears the bar's.
        if (m_navWindow && m_operaWindow)
            op_clear_highlight(window == m_navWindow ? m_operaWindow : m_navWindow);
        break;
    case GOGI_EVENT_PROTOCOL_REQUEST:
        serveProtocol(window, data);
        break;
    case GOGI_EVENT_NAVIGATION_LEFT:
        handOverNavigation(window, data.direction, data.x);
        break;
    case GOGI_EVENT_SUBSCRIBE_FEED:
        op_feeds_subscribe(data.url);
        break;
    case GOGI_EVENT_SHOW_FEEDS:
        if (m_operaWindow)
            op_open_url(m_operaWindow, "opera:feeds");
        break;
    default:
        Host::opera_deferred_notification_handler(window, event, data);
    }
}

/// Lets one status text a second through.
bool StandaloneHost::requestStatusUpdate()
{
    const Clock::time_point now = Clock::now();
    if (now < m_nextStatusText)
        return false;
    // The next turn begins with the next full second of the clock, not one second from now. After
    // a text at 10.7 s, one at 10.9 is refused and one at 11.0 passes. A refused text is not kept
    // for later.
    m_nextStatusText = std::chrono::floor<std::chrono::seconds>(now) + 1s;
    return true;
}

void StandaloneHost::serveProtocol(GOGI_OperaWindow *window, const GogiOperaEventData &data)
{
    if (std::string_view(data.scheme) == "dialog")
        m_dialogs->answer(window, data.request, behind(dialogPrefix, data.url));
    else if (behind(controlPrefix, data.url) == "exit")
        quit_callback();
}

/// The arrow keys lead from the bar down into the page, and from the page up into the bar.
void StandaloneHost::handOverNavigation(GOGI_OperaWindow *from, int direction, int x)
{
    // Any other pair of window and direction, such as left from the page or up from the bar,
    // leaves the focus alone.
    const bool down = from == m_navWindow && direction == GOGI_DOWN;
    const bool up = from == m_operaWindow && direction == GOGI_UP;
    if (!m_navWindow || !m_operaWindow || !(down || up))
        return;

    GOGI_OperaWindow *to = down ? m_operaWindow : m_navWindow;
    GOGI_Rect bar;
    op_get_window_rect(m_navWindow, &bar);
    op_reset_navigation(from);
    op_set_focus(to);
    // The search begins at the edge that is crossed: at 0, the top of the page, on the way down,
    // and at the bar's height, its lower edge, on the way up. x is kept, so that the user stays in
    // the same column. If nothing is found, the focus has moved all the same.
    if (op_mark_next_item_in_direction(to, direction, x, down ? 0 : bar.height, 1, 1) != GOGI_OK)
        LOG_ERROR("Failed to mark next item in direction");
}

} // namespace velmo::browser
