/*
 * Checks the questions that reach the user from a page or its server: script dialogs, log-ins and
 * unknown certificates. Each arrives as an event carrying a callback and an id or context, and the
 * page or load stays pending until the test calls that callback. The tests therefore start things
 * with calls that don't wait for the end, take the event, answer it, and then look at what the
 * page got.
 */
#include <support/webserver.h>
#include <webhost/webhost.h>

using namespace velmo;
using namespace velmo::test;

namespace {

// The text goes over as a heap copy made by strdup, which isn't freed here.
void answer(const GOGI_DialogData &dialog, int button, const char *text = nullptr)
{
    dialog.callback(dialog.id, button, text ? strdup(text) : nullptr, nullptr);
}

TEST(Dialogs, APageWaitsForTheAnswerWhileOtherWindowsLive)
{
    // The prompt's "a & b" must come back unescaped, and a cancelled prompt gives null even though
    // a text came with the answer.
    const struct {
        const char *call;
        int kind, button;
        const char *text, *result;
    } cases[] = {
        {"alert('Hé')", GOGI_DIALOG_ALERT, GOGI_DIALOG_OK, nullptr, "undefined"},
        {"confirm('Hé')", GOGI_DIALOG_CONFIRM, GOGI_DIALOG_OK, nullptr, "true"},
        {"confirm('Hé')", GOGI_DIALOG_CONFIRM, GOGI_DIALOG_CANCEL, nullptr, "false"},
        {"prompt('Hé', 'x')", GOGI_DIALOG_PROMPT, GOGI_DIALOG_OK, "a & b", "a & b"},
        {"prompt('Hé', 'x')", GOGI_DIALOG_PROMPT, GOGI_DIALOG_CANCEL, "a", "null"},
    };
    WebHost host;
    GOGI_OperaWindow *other = nullptr;
    op_create_window(host.opera, &other, nullptr, host.screen);
    host.open("opera:blank", other);
    host.show("");
    for (const auto &[call, kind, button, text, result] : cases) {
        op_execute_atvef_javascript(host.window, qPrintable(QString("result = ") + call));
        const WebHost::Event asked = host.take(GOGI_EVENT_DIALOG);
        ASSERT_EQ(asked.text, "Hé");
        EXPECT_EQ(asked.data.dialog.kind, kind);
        // The first window's script is standing still in its dialog at this moment, and the other
        // window must still run scripts.
        EXPECT_EQ(host.evaluate("1 + 1", other), "2");
        answer(asked.data.dialog, button, text);
        // A dialog takes one answer; this second one must not change the result.
        answer(asked.data.dialog, GOGI_DIALOG_OK, "a second answer");
        EXPECT_EQ(host.evaluate("result"), result);
    }
}

// The alert comes 700 ms late, after show() has returned. Leaving cancels it under the same id,
// and an answer that arrives after that must be harmless.
TEST(Dialogs, LeavingThePageCancelsIt)
{
    WebHost host;
    host.show("<script>setTimeout(() => alert('stay'), 700)</script>");
    const GOGI_DialogData dialog = host.take(GOGI_EVENT_DIALOG).data.dialog;
    EXPECT_EQ(host.open("opera:blank"), GOGI_LOAD_DONE);
    EXPECT_EQ(host.take(GOGI_EVENT_CANCEL_DIALOG).data.dialog.id, dialog.id);
    answer(dialog, GOGI_DIALOG_OK);
}

TEST(Dialogs, ALogInIsAskedForUntilItIsRight)
{
    WebServer site;
    // The refusal and the success both carry the challenge, so only the status decides. The second
    // question must be of the kind that says the first answer was wrong.
    site.handle("/", [](const HttpRequest &request, QTcpSocket *socket) {
        const bool right = request.headers["authorization"] == "Basic " + QByteArray("ann:secret").toBase64();
        HttpResponse{right ? 200 : 401,
                     "<title>inside</title>",
                     {"Content-Type: text/html", "WWW-Authenticate: Basic realm=\"Club\""}}
            .send(socket);
    });
    WebHost host;
    op_open_url(host.window, qPrintable(site.url()));
    for (const auto &[kind, password] :
         {std::pair{GOGI_AUTH_SERVER, "wrong"}, {GOGI_AUTH_SERVER_AGAIN, "secret"}}) {
        const WebHost::Event asked = host.take(GOGI_EVENT_AUTHENTICATION);
        ASSERT_EQ(asked.text, "Club");
        const GOGI_AuthenticationData &question = asked.data.authentication;
        EXPECT_EQ(question.kind, kind);
        question.callback(question.context, GOGI_DIALOG_OK, strdup("ann"), strdup(password));
    }
    EXPECT_EQ(host.take(GOGI_EVENT_LOADING_FINISHED).data.loadStatus, GOGI_LOAD_DONE);
    EXPECT_EQ(host.evaluate("document.title"), "inside");
}

TEST(Dialogs, AnUnknownCertificateNeedsTheUsersYes)
{
    WebServer site(QUrl("https://127.0.0.1"));
    site.answer("/", {200, "<title>inside</title>", {"Content-Type: text/html"}});
    WebHost host;
    for (const auto &[button, status] :
         {std::pair{GOGI_DIALOG_CANCEL, GOGI_LOAD_FAILED}, {GOGI_DIALOG_OK, GOGI_LOAD_DONE}}) {
        // Zero also in the second round: after the refusal no request may have reached the server,
        // and the refusal isn't remembered.
        EXPECT_EQ(site.count("/"), 0);
        op_open_url(host.window, qPrintable(site.url()));
        const GOGI_DialogData dialog = host.take(GOGI_EVENT_DIALOG).data.dialog;
        ASSERT_EQ(dialog.kind, GOGI_DIALOG_CERTIFICATE_WARNING);
        dialog.callback(dialog.id, button, reinterpret_cast<void *>(1), nullptr);
        EXPECT_EQ(host.take(GOGI_EVENT_LOADING_FINISHED).data.loadStatus, status);
    }
    EXPECT_EQ(host.evaluate("document.title"), "inside");
}

} // namespace
