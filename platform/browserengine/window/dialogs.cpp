/*
 * Turns script dialogs, log-in requests and certificate warnings into events for the host, and
 * brings its answers back to WebKit. A question is filed by add under a fresh id before show
 * announces it; the host's callbacks hand that id to resolve, which takes the question out and
 * runs its answer. Refusals, cancelling and the window's end go through resolve too, so a question
 * is answered at most once. All windows share the table, so each question names its owner.
 */
#include "window/dialogs.h"

#include "base/files.h"

namespace velmo::web {

namespace {

using Clock = std::chrono::steady_clock;

/// A page that keeps on asking is answered without the user, until it pauses.
constexpr int maxInARow = 5;
constexpr std::chrono::milliseconds pause(500);

// Takes over the reference to time. A certificate without that date gives an empty text, otherwise
// one like 2031-05-09.
std::string dateText(GDateTime *time)
{
    const Owned<GDateTime, g_date_time_unref> owned(time);
    return time ? takeText(g_date_time_format(time, "%F")) : "";
}

} // namespace

// Never destroyed: a host may exit with questions open.
std::map<void *, Dialogs::Question> &Dialogs::s_questions = *new std::map<void *, Question>;

Dialogs::Dialogs(WebKitWebView *view, const Profile &profile, Notifier notify)
    : m_view(view), m_profile(profile), m_notify(std::move(notify))
{
    m_signals.connect(view, "script-dialog", [this](WebKitScriptDialog *dialog) -> gboolean {
        askForScript(dialog);
        return true;
    });
    m_signals.connect(view, "authenticate", [this](WebKitAuthenticationRequest *request) -> gboolean {
        askForLogIn(request);
        return true;
    });
    m_signals.connect(view, "run-file-chooser", [](WebKitFileChooserRequest *request) -> gboolean {
        webkit_file_chooser_request_cancel(request);
        return true;
    });
}

Dialogs::~Dialogs()
{
    // A question holds a bare pointer to its owner, so it must not outlast it. openIds returns a
    // copy, so resolve can take entries out of the table during the loop.
    for (void *id : openIds())
        resolve(id, false);
}

bool Dialogs::anyOpen() const
{
    return !openIds().empty();
}

void Dialogs::cancelAll()
{
    for (void *id : openIds()) {
        // Resolved before the event, so if the host still answers this id, nothing is found and
        // nothing happens.
        resolve(id, false);
        GogiOperaEventData data;
        data.dialog.id = id;
        m_notify(GOGI_EVENT_CANCEL_DIALOG, data);
    }
}

void Dialogs::askForScript(WebKitScriptDialog *dialog)
{
    const WebKitScriptDialogType type = webkit_script_dialog_get_dialog_type(dialog);
    if (type == WEBKIT_SCRIPT_DIALOG_BEFORE_UNLOAD_CONFIRM) { // A page can always be left.
        webkit_script_dialog_confirm_set_confirmed(dialog, true);
        return;
    }

    const std::string title = partsOf(orEmpty(webkit_web_view_get_uri(m_view))).host;
    const std::string message = shortened(webkit_script_dialog_get_message(dialog), maxTextSize);
    std::string defaultText;
    GogiOperaEventData data;
    data.dialog.title = title.c_str();
    data.dialog.message = message.c_str();
    data.dialog.buttons =
        type == WEBKIT_SCRIPT_DIALOG_ALERT ? GOGI_DIALOG_OK : GOGI_DIALOG_OK | GOGI_DIALOG_CANCEL;
    data.dialog.callback = answerWithTexts;
    if (type == WEBKIT_SCRIPT_DIALOG_CONFIRM) {
        data.dialog.kind = GOGI_DIALOG_CONFIRM;
    } else if (type == WEBKIT_SCRIPT_DIALOG_PROMPT) {
        defaultText = shortened(webkit_script_dialog_prompt_get_default_text(dialog), maxTextSize);
        data.dialog.kind = GOGI_DIALOG_PROMPT;
        data.dialog.defaultText = defaultText.c_str();
    }

    webkit_script_dialog_ref(dialog);
    // A cancelled prompt sets no text, so the script gets null; one accepted without a text gives
    // an empty string.
    data.dialog.id = add([dialog, type](bool accepted, const char *text, const char *) {
        if (type == WEBKIT_SCRIPT_DIALOG_CONFIRM)
            webkit_script_dialog_confirm_set_confirmed(dialog, accepted);
        else if (type == WEBKIT_SCRIPT_DIALOG_PROMPT && accepted)
            webkit_script_dialog_prompt_set_text(dialog, text ? text : "");
        // The last reference sends the answer. Closing it inside its own signal would crash WebKit.
        webkit_script_dialog_unref(dialog);
    });
    show(GOGI_EVENT_DIALOG, data.dialog.id, data);
}

void Dialogs::askForLogIn(WebKitAuthenticationRequest *request)
{
    using Credential = Owned<WebKitCredential, webkit_credential_free>;
    const WebKitAuthenticationScheme scheme = webkit_authentication_request_get_scheme(request);
    if (scheme == WEBKIT_AUTHENTICATION_SCHEME_CLIENT_CERTIFICATE_REQUESTED ||
        scheme == WEBKIT_AUTHENTICATION_SCHEME_CLIENT_CERTIFICATE_PIN_REQUESTED) {
        webkit_authentication_request_authenticate(request, nullptr);
        return;
    }

    const Credential proposed(webkit_authentication_request_get_proposed_credential(request));
    const std::string realm = shortened(webkit_authentication_request_get_realm(request), maxTextSize);
    GogiOperaEventData data;
    GOGI_AuthenticationData &question = data.authentication;
    // Adding 1 for a retry counts on each retry kind following directly on its first-time kind.
    question.kind =
        (webkit_authentication_request_is_for_proxy(request) ? GOGI_AUTH_PROXY : GOGI_AUTH_SERVER) +
        (webkit_authentication_request_is_retry(request) ? 1 : 0);
    question.title = webkit_authentication_request_get_host(request);
    question.message = realm.c_str();
    question.userName = proposed ? webkit_credential_get_username(proposed.get()) : "";
    question.callback = answerWithTexts;

    g_object_ref(request);
    question.context = add([request](bool accepted, const char *user, const char *password) {
        // Without a credential the server's own refusal is shown.
        const Credential credential(accepted
                                        ? webkit_credential_new(user ? user : "", password ? password : "",
                                                                WEBKIT_CREDENTIAL_PERSISTENCE_FOR_SESSION)
                                        : nullptr);
        webkit_authentication_request_authenticate(request, credential.get());
        g_object_unref(request);
    });
    show(GOGI_EVENT_AUTHENTICATION, question.context, data);
}

// answered also gets false when cancelAll or the destructor ends the question, and when show
// refuses it, which can be before askAbout returns.
void Dialogs::askAbout(GTlsCertificate *certificate, const std::string &url,
                       std::function<void(bool)> answered)
{
    const std::string title = partsOf(url).host;
    const std::string message = m_profile.text("Untrusted");
    // The array owns the texts that shown points at, so it has to live until show returns; the
    // host can use them only during the event.
    const std::string texts[] = {takeText(g_tls_certificate_get_subject_name(certificate)),
                                 takeText(g_tls_certificate_get_issuer_name(certificate)),
                                 dateText(g_tls_certificate_get_not_valid_before(certificate)),
                                 dateText(g_tls_certificate_get_not_valid_after(certificate))};
    const GOGI_Certificate shown = {0,
                                    {texts[0].c_str(), texts[1].c_str(), texts[2].c_str(), texts[3].c_str()}};

    GogiOperaEventData data;
    data.dialog.kind = GOGI_DIALOG_CERTIFICATE_WARNING;
    data.dialog.title = title.c_str();
    data.dialog.message = message.c_str();
    data.dialog.buttons = GOGI_DIALOG_OK | GOGI_DIALOG_CANCEL;
    data.dialog.callback = answerWithNumbers;
    data.dialog.certificateCount = 1;
    data.dialog.certificates = &shown;
    data.dialog.id = add([answered](bool accepted, const char *, const char *) { answered(accepted); });
    show(GOGI_EVENT_DIALOG, data.dialog.id, data);
}

void *Dialogs::add(Answer answer)
{
    // Counted up before use, so the first id is 1 and null never names a question.
    static uintptr_t lastId = 0;
    void *id = reinterpret_cast<void *>(++lastId);
    s_questions[id] = {this, std::move(answer)};
    return id;
}

void Dialogs::show(GOGI_Event event, void *id, GogiOperaEventData data)
{
    // The question is in the table already, so more than one open id means that another still
    // waits. After a pause the count is 0; the next four questions, each within 500 ms of an
    // answer, make it 1 to 4, and the sixth reaches 5 and is refused. A refusal sets m_lastAnswer
    // as well, so a page that doesn't pause stays refused.
    m_inARow = Clock::now() - m_lastAnswer < pause || openIds().size() > 1 ? m_inARow + 1 : 0;
    if (m_inARow >= maxInARow || !m_notify(event, data))
        resolve(id, false);
}

// Oldest first, since ids only grow and the map is sorted by them.
std::vector<void *> Dialogs::openIds() const
{
    std::vector<void *> ids;
    for (const auto &[id, question] : s_questions) {
        if (question.owner == this)
            ids.push_back(id);
    }
    return ids;
}

void Dialogs::answerWithNumbers(void *id, int button, void *, void *)
{
    resolve(id, button == GOGI_DIALOG_OK);
}

void Dialogs::answerWithTexts(void *id, int button, void *value1, void *value2)
{
    // Both values are the host's malloc memory, handed over with the call. Owned here, they are
    // freed even if the question is gone.
    const Owned<char, free> first(static_cast<char *>(value1)), second(static_cast<char *>(value2));
    resolve(id, button == GOGI_DIALOG_OK || button == GOGI_DIALOG_YES, first.get(), second.get());
}

void Dialogs::resolve(void *id, bool accepted, const char *value1, const char *value2)
{
    // The question leaves the table before its answer runs, so a repeated or unknown id does
    // nothing. The time is set first because the answer may lead straight to the next question,
    // which show measures against it.
    if (const auto question = s_questions.extract(id)) {
        question.mapped().owner->m_lastAnswer = Clock::now();
        question.mapped().answer(accepted, value1, value2);
    }
}

} // namespace velmo::web
