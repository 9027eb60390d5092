/*
 * Moves a web view between pages and turns WebKit's signals into events for the host. Opening,
 * reloading and history steps go through navigate(), which watches that the old page lets go until
 * the next one is committed. Failures and crashes lead through showError() to loadError(), a turn
 * later. The outcome of a load waits in m_nextStatus, becomes m_status when the load starts and is
 * reported by finish(), which clears m_loading so that the host hears of one end for each start.
 */
#include "window/loader.h"

#include "base/files.h"
#include "engine/webkit.h"

namespace velmo::web {

namespace {

using namespace std::chrono_literals;

constexpr auto timeToLetGo = 1500ms;
constexpr auto timeToPaint = 2000ms;
/// Once the document is parsed. Some pictures never come.
constexpr auto timeToComplete = 2000ms;
/// On top of the three seconds after which WebKit calls a process unresponsive.
constexpr auto timeToRecover = 7s;
/// A page's process may be slow to start on a busy box, and there is nothing to be left yet.
constexpr auto timeToStart = 60s;
constexpr auto timeBetweenPlaces = 100ms;
constexpr size_t maxWaitingScripts = 256;

std::string errorPage(const Profile &profile, const std::string &url, const char *reason)
{
    const std::pair<const char *, std::string> gaps[] = {
        {"{language}", profile.language()}, {"{reason}", profile.text(reason)},
        {"{again}", profile.text("Again")}, {"{leave}", profile.text("Leave")},
        {"{host}", partsOf(url).host},
    };
    std::string page = readFile(WebKit::dataFolder() + "/error.html");
    // Each gap is filled at its first place only. The texts are escaped because the host's name
    // comes from the address and would otherwise be read as markup.
    for (const auto &[gap, text] : gaps) {
        if (const size_t at = page.find(gap); at != page.npos)
            page.replace(at, strlen(gap), takeText(g_markup_escape_text(text.c_str(), -1)));
    }
    return page;
}

/// The server has answered with something that is no page.
bool isForeignType(WebKitWebView *view)
{
    WebKitWebResource *resource = webkit_web_view_get_main_resource(view);
    WebKitURIResponse *response = resource ? webkit_web_resource_get_response(resource) : nullptr;
    return response && !webkit_web_view_can_show_mime_type(view, webkit_uri_response_get_mime_type(response));
}

} // namespace

Loader::Loader(WebKitWebView *view, const Profile &profile, History &history, Dialogs &dialogs,
               Notifier notify)
    : m_view(view), m_profile(profile), m_history(history), m_dialogs(dialogs), m_notify(std::move(notify))
{
    m_signals.connect(view, "load-changed", [this](WebKitLoadEvent event) { onLoadChanged(event); });
    m_signals.connect(view, "load-failed", [this](WebKitLoadEvent, const char *url, GError *error) {
        onLoadFailed(url, error);
        // True tells WebKit that the failure is dealt with, so it shows no error page of its own.
        return gboolean(true);
    });
    m_signals.connect(view, "load-failed-with-tls-errors",
                      [this](const char *url, GTlsCertificate *certificate, GTlsCertificateFlags) {
                          onUntrusted(url, certificate);
                          return gboolean(true);
                      });
    m_signals.connect(view, "web-process-terminated",
                      [this](WebKitWebProcessTerminationReason reason) { onProcessEnded(reason); });
    m_signals.connect(view, "notify::is-web-process-responsive",
                      [this](GParamSpec *) { watchResponsiveness(); });
    m_signals.connect(view, "notify::uri", [this](GParamSpec *) { reportPlace(); });
    m_signals.connect(view, "notify::estimated-load-progress", [this](GParamSpec *) { reportProgress(); });
    m_signals.connect(webkit_web_view_get_back_forward_list(view), "changed",
                      [this](WebKitBackForwardListItem *, void *) { reportPlace(); });
}

void Loader::open(const std::string &url)
{
    // Scripts still waiting were meant for the page before. Clearing m_isComplete makes later ones
    // wait while the view is loading.
    m_waitingScripts.clear();
    m_isComplete = false;
    navigate([this, url] { webkit_web_view_load_uri(m_view, url.c_str()); });
}

void Loader::openMissing()
{
    navigate([this] { loadError({}, "Unreachable"); });
}

bool Loader::goBack()
{
    return goTo(m_history.pageBefore());
}

bool Loader::goForward()
{
    return goTo(m_history.pageAfter());
}

bool Loader::goTo(WebKitBackForwardListItem *item)
{
    if (item) {
        // The step holds its own reference to the item, as it may be taken a second time, when
        // WebKit could have dropped the item from its list.
        navigate([this, item = std::shared_ptr<WebKitBackForwardListItem>(share(item))] {
            webkit_web_view_go_to_back_forward_list_item(m_view, item.get());
        });
    }
    return item;
}

void Loader::reload()
{
    navigate([this] { webkit_web_view_reload(m_view); });
}

void Loader::stop()
{
    // Both come before the call: the watch would otherwise take the step again, and onLoadFailed()
    // needs the flag to tell a stop from a failure.
    m_leaving.stop();
    m_isStopped = true;
    webkit_web_view_stop_loading(m_view);
}

void Loader::run(const std::string &script)
{
    // During a load that isn't complete, scripts wait for runWaitingScripts(). Once 256 are
    // waiting, further ones are dropped.
    if (m_isComplete || !webkit_web_view_is_loading(m_view))
        webkit_web_view_run_javascript(m_view, script.c_str(), nullptr, nullptr, nullptr);
    else if (m_waitingScripts.size() < maxWaitingScripts)
        m_waitingScripts.push_back(script);
}

void Loader::runWaitingScripts()
{
    // Set before the loop, or run() could put the scripts back in the queue that has just been
    // emptied.
    m_isComplete = true;
    for (const std::string &script : std::exchange(m_waitingScripts, {}))
        run(script);
}

void Loader::navigate(std::function<void()> step)
{
    m_dialogs.cancelAll();
    // An error page that is still pending must not replace this load. The status is reset before
    // the step, not after it, because the step of openMissing() sets it in loadError().
    m_nextStep.stop();
    m_nextStatus = GOGI_LOAD_DONE;
    step();
    // With no page committed there is nothing that could refuse to let go.
    if (m_page.empty())
        return;
    ping();
    m_stepAway = step;
    // Each answered ping is followed by another while the view is loading. A page that answers
    // within the first 1.5 seconds and then hangs is thus ended at 3 seconds, and the step is
    // taken again without it.
    m_leaving.every(timeToLetGo, [this, step] {
        if (m_pingIsAnswered)
            return webkit_web_view_is_loading(m_view) ? ping() : m_leaving.stop();
        logLine("The page doesn't let go, and is ended");
        m_leaving.stop();
        webkit_web_view_terminate_web_process(m_view);
        step();
    });
}

void Loader::ping()
{
    m_pingIsAnswered = false;
    // The script does nothing; it counts that the process gets round to running it. A page caught
    // in an endless loop leaves the flag false.
    webkit_web_view_run_javascript_in_world(
        m_view, "0", "engine", m_calls.cancellable(), Calls::ready,
        m_calls.then([this](GAsyncResult *) { m_pingIsAnswered = true; }));
}

void Loader::onLoadChanged(WebKitLoadEvent event)
{
    m_isPageLeft = event == WEBKIT_LOAD_STARTED || event == WEBKIT_LOAD_REDIRECTED;
    if (event == WEBKIT_LOAD_STARTED) {
        m_dialogs.cancelAll();
        // The timer of the load before would otherwise report this one as finished.
        m_overduePicture.stop();
        m_paint = Paint::Pending;
        m_isComplete = m_isStopped = false;
        // Taking the status puts the default back, so that a load which the page itself starts
        // later isn't counted as an error page.
        m_status = std::exchange(m_nextStatus, GOGI_LOAD_DONE);
        // A load that starts before the last one was reported gives no second start; the host sees
        // both as one.
        if (!std::exchange(m_loading, true))
            m_notify(GOGI_EVENT_LOADING_STARTED, {});
    } else if (event == WEBKIT_LOAD_COMMITTED) {
        m_leaving.stop();
        // A pending step or an open question may still bring another load, so the host goes on
        // waiting for that one's end.
        m_page = orEmpty(webkit_web_view_get_uri(m_view));
    } else if (event == WEBKIT_LOAD_FINISHED && m_loading && !m_nextStep.isActive() && !m_dialogs.anyOpen()) {
        runWaitingScripts();
        // The host hears of a new page when there is something to see.
        const bool isNew = m_status == GOGI_LOAD_DONE || m_status == GOGI_LOAD_FAILED;
        // A new page gets up to two seconds to show its picture. One that is painted already, or a
        // load that left the old page in place, is reported in the next turn.
        m_overduePicture.after(isNew && m_paint != Paint::Done ? timeToPaint : 0ms,
                               [this] { finish(m_status); });
    }
}

void Loader::parsed()
{
    // Sets a limit for pages whose resources never arrive; painted() can bring the report forward.
    if (m_loading && !m_nextStep.isActive())
        m_overduePicture.after(timeToComplete, [this] { finish(m_status); });
}

void Loader::painted()
{
    // Until painting() has been called, a picture may still be the old page's. Later pictures of
    // the same page change nothing here.
    if (m_paint != Paint::Begun)
        return;
    m_paint = Paint::Done;
    if (m_overduePicture.isActive()) // In a later turn, so that this picture is flushed first.
        m_overduePicture.after({}, [this] { finish(m_status); });
}

void Loader::onLoadFailed(const char *url, const GError *error)
{
    // WebKit may blame a policy when it is stopped early.
    if (m_isStopped || g_error_matches(error, WEBKIT_NETWORK_ERROR, WEBKIT_NETWORK_ERROR_CANCELLED)) {
        // Only the status is noted. WebKit still signals the end of a failed load, and
        // onLoadChanged() then reports it.
        m_status = GOGI_LOAD_STOPPED;
    } else if (error->domain == WEBKIT_POLICY_ERROR && isForeignType(m_view)) {
        // The host takes a failed load for the network's fault, so this page speaks for itself.
        showError(url, "Unshowable", GOGI_LOAD_DONE);
    } else if (error->domain == WEBKIT_POLICY_ERROR && !m_page.empty()) {
        // The address led to no page, for instance to a download, so the present page stays.
        m_status = GOGI_LOAD_NO_PAGE;
    } else {
        logLine("Can't load a page from " + partsOf(url).scheme + "://" + partsOf(url).host + ": " +
                shortened(error->message, 200));
        showError(url, "Unreachable");
    }
}

void Loader::onUntrusted(const std::string &url, GTlsCertificate *certificate)
{
    // The signal only lends the certificate, while the answer may come much later.
    const std::shared_ptr<GTlsCertificate> kept = share(certificate);
    m_dialogs.askAbout(certificate, url, [this, url, kept](bool trusted) {
        if (!trusted)
            return showError(url, "Untrusted");
        webkit_web_context_allow_tls_certificate_for_host(webkit_web_view_get_context(m_view), kept.get(),
                                                          partsOf(url).host.c_str());
        // open() cancels the dialogs, so it waits until the answer to this one has returned.
        m_nextStep.after({}, [this, url] { open(url); });
    });
}

void Loader::onProcessEnded(WebKitWebProcessTerminationReason reason)
{
    m_dialogs.cancelAll();
    m_overdueAnswer.stop();
    // With m_page empty, navigate() no longer watches for a page to let go.
    const std::string page = std::exchange(m_page, {});
    // Whoever ended the process through the API, navigate() or watchResponsiveness(), goes on with
    // the next step itself.
    if (reason == WEBKIT_WEB_PROCESS_TERMINATED_BY_API)
        return;
    logLine("The page's process has ended");
    if (m_leaving.isActive()) { // It was the old page's doing, and the new one is still wanted.
        m_leaving.stop();
        return m_nextStep.after({}, m_stepAway);
    }
    // An error page that brings its process down must not be followed by another.
    if (m_status == GOGI_LOAD_FAILED || m_nextStatus == GOGI_LOAD_FAILED)
        finish(GOGI_LOAD_FAILED);
    else
        showBroken(page);
}

void Loader::watchResponsiveness()
{
    if (webkit_web_view_get_is_web_process_responsive(m_view))
        return m_overdueAnswer.stop();
    m_overdueAnswer.after(m_page.empty() ? timeToStart : timeToRecover, [this] {
        // A page can't answer while it waits for a dialog, so its time starts anew.
        if (m_dialogs.anyOpen())
            return watchResponsiveness();
        logLine("The page doesn't answer, and is ended");
        // Copied first, because onProcessEnded() empties m_page.
        const std::string page = m_page;
        webkit_web_view_terminate_web_process(m_view);
        showBroken(page);
    });
}

void Loader::showBroken(const std::string &url)
{
    // Must be set before the error page loads, since the history does its marking when the list
    // next gains an entry.
    m_history.passOverPage();
    showError(url, "Broken");
}

void Loader::showError(const std::string &url, const char *reason, GOGI_LoadStatus status)
{
    m_leaving.stop();
    // While this is pending, onLoadChanged() doesn't report the failed load, so the host hears of
    // the error page's end instead. The reason is kept as a bare pointer and has to outlive the
    // turn, as literals do.
    m_nextStep.after({}, [this, url, reason, status] { loadError(url, reason, status); });
}

void Loader::loadError(const std::string &url, const char *reason, GOGI_LoadStatus status)
{
    m_nextStatus = status;
    // The error page stands under the address that failed, so that is also the address the host is
    // told.
    const char *address = url.empty() ? "about:blank" : url.c_str();
    webkit_web_view_load_alternate_html(m_view, errorPage(m_profile, url, reason).c_str(), address, address);
}

void Loader::finish(GOGI_LoadStatus status)
{
    GogiOperaEventData data;
    data.loadStatus = status;
    runWaitingScripts();
    // Ends the pause so that reportPlace() speaks at once, and the host knows address and history
    // before it hears of the end.
    m_quietTime.stop();
    reportPlace();
    if (std::exchange(m_loading, false))
        m_notify(GOGI_EVENT_LOADING_FINISHED, data);
}

void Loader::reportPlace()
{
    // The first change is reported at once and those in the next 100 ms are gathered. Changes at
    // 0, 30 and 60 ms give one report at 0 and one at 100 ms, with the latest state.
    m_placeIsStale = m_quietTime.isActive();
    if (m_placeIsStale)
        return;
    m_quietTime.after(timeBetweenPlaces, [this] {
        if (m_placeIsStale)
            reportPlace();
    });

    const std::string url = shortened(webkit_web_view_get_uri(m_view), maxTextSize);
    GogiOperaEventData data;
    data.canGoBack = m_history.pageBefore();
    data.canGoForward = m_history.pageAfter();
    m_notify(GOGI_EVENT_HISTORY, data);
    data.url = url.c_str();
    // The exchange yields the address reported before, so the host hears of an address only when
    // it differs.
    if (std::exchange(m_reportedUrl, url) != url)
        m_notify(GOGI_EVENT_URL_CHANGED, data);
}

void Loader::reportProgress()
{
    // The fraction is cut, not rounded: 0.456 on example.org gives "example.org: 45%".
    const int percent = int(100 * webkit_web_view_get_estimated_load_progress(m_view));
    const std::string host = partsOf(orEmpty(webkit_web_view_get_uri(m_view))).host;
    const std::string text = (host.empty() ? "" : host + ": ") + std::to_string(percent) + '%';
    GogiOperaEventData data;
    data.text = text.c_str();
    if (m_loading)
        m_notify(GOGI_EVENT_STATUS_TEXT, data);
}

} // namespace velmo::web
