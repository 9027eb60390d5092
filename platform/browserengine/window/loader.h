#pragma once

#include "window/dialogs.h"
#include "window/history.h"

namespace velmo::web {

/// Takes a window from page to page and tells the host how that goes. Whatever a page does, it can be left;
/// one that fails, crashes or stops answering gives way to an error page. Owned by its window.
class Loader {
public:
    Loader(WebKitWebView *view, const Profile &profile, History &history, Dialogs &dialogs, Notifier notify);

    void open(const std::string &url);
    /// In place of a file that isn't there.
    void openMissing();
    /// These two answer whether there is such a page.
    bool goBack();
    bool goForward();
    void reload();
    void stop();
    void run(const std::string &script);
    bool isLoading() const { return m_loading; }
    /// The next one has yet to come, and WebKit paints this one no more.
    bool isPageLeft() const { return m_isPageLeft; }

    /// The document is there, though not yet all that belongs to it.
    void parsed();
    /// The page has loaded and is about to be painted; and the window has a new picture.
    void painting() { m_paint = Paint::Begun; }
    void painted();

private:
    /// Takes that step, and again in a new process if the page stops answering before the next one is there.
    void navigate(std::function<void()> step);
    void ping();
    void runWaitingScripts();
    bool goTo(WebKitBackForwardListItem *item);
    void onLoadChanged(WebKitLoadEvent event);
    void onLoadFailed(const char *url, const GError *error);
    void onUntrusted(const std::string &url, GTlsCertificate *certificate);
    void onProcessEnded(WebKitWebProcessTerminationReason reason);
    void watchResponsiveness();
    void showBroken(const std::string &url);
    /// Both take the key of the text, and as what the host is to hear of the load.
    void showError(const std::string &url, const char *reason, GOGI_LoadStatus status = GOGI_LOAD_FAILED);
    void loadError(const std::string &url, const char *reason, GOGI_LoadStatus status = GOGI_LOAD_FAILED);
    void finish(GOGI_LoadStatus status);
    /// Address and history; not too often, since a page can change both in a loop.
    void reportPlace();
    void reportProgress();

    WebKitWebView *const m_view;
    const Profile &m_profile;
    History &m_history;
    Dialogs &m_dialogs;
    const Notifier m_notify;

    /// Whether the host waits for the end of a load, and how that one has gone so far.
    bool m_loading = false;
    GOGI_LoadStatus m_status = GOGI_LOAD_DONE;
    /// Scripts for the page may run. Single pictures may still come.
    bool m_isComplete = false;
    bool m_isStopped = false;
    bool m_isPageLeft = false;
    /// The address of the page that has been committed last.
    std::string m_page;
    /// Of the load that is about to begin.
    GOGI_LoadStatus m_nextStatus = GOGI_LOAD_DONE;
    enum class Paint { Pending, Begun, Done } m_paint = Paint::Pending;
    bool m_pingIsAnswered = false;
    bool m_placeIsStale = false;
    std::string m_reportedUrl;
    std::vector<std::string> m_waitingScripts;

    Source m_leaving;
    std::function<void()> m_stepAway;
    Source m_overduePicture;
    Source m_overdueAnswer;
    Source m_nextStep;
    Source m_quietTime;
    Calls m_calls;
    Signals m_signals;
};

} // namespace velmo::web
