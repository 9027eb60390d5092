#pragma once

#include "engine/profile.h"
#include "window/notifier.h"

#include <wpe/webkit.h>

namespace velmo::web {

/// Passes a page's questions on to the host, and the host's answers back. Owned by its window.
class Dialogs {
public:
    Dialogs(WebKitWebView *view, const Profile &profile, Notifier notify);
    /// Cancels what is open, without telling the host.
    ~Dialogs();

    /// Whether the page waits for the user.
    bool anyOpen() const;
    void cancelAll();

    /// Asks whether to trust that certificate at that address.
    void askAbout(GTlsCertificate *certificate, const std::string &url, std::function<void(bool)> answered);

private:
    using Answer = std::function<void(bool accepted, const char *value1, const char *value2)>;
    struct Question {
        Dialogs *owner;
        Answer answer;
    };

    static void answerWithNumbers(void *id, int button, void *, void *);
    static void answerWithTexts(void *id, int button, void *value1, void *value2);
    static void resolve(void *id, bool accepted, const char *value1 = nullptr, const char *value2 = nullptr);

    void askForScript(WebKitScriptDialog *dialog);
    void askForLogIn(WebKitAuthenticationRequest *request);
    /// Answers the question's id.
    void *add(Answer answer);
    void show(GOGI_Event event, void *id, GogiOperaEventData data);
    std::vector<void *> openIds() const;

    /// Of all windows, since an answer names nothing but its question. An id is never used twice.
    static std::map<void *, Question> &s_questions;

    WebKitWebView *const m_view;
    const Profile &m_profile;
    const Notifier m_notify;
    /// How many questions have followed straight upon an answer.
    int m_inARow = 0;
    std::chrono::steady_clock::time_point m_lastAnswer;
    Signals m_signals;
};

} // namespace velmo::web
