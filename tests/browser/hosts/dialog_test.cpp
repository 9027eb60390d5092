/*
 * Checks the query that describes a dialog to its page, the page's answer on its way back to the
 * engine, and script calls built around arbitrary text. Two callbacks stand in for the engine's
 * and write what they get into g_answer. A prompt answers with allocated strings and a certificate
 * warning with numbers in the pointers, so each needs the callback that reads them so.
 */
#include "notes.h"

#include <standalone/dialog.h>
#include <standalone/scriptcall.h>

namespace velmo::test {
namespace {

using namespace browser;

std::string g_answer;

void takeTexts(void *, int button, void *first, void *second)
{
    g_answer = std::to_string(button);
    for (void *value : {first, second}) {
        // The callback owns the strings and frees them. A null pointer shows as none, which sets
        // it apart from an empty text.
        g_answer += "|" + std::string(value ? static_cast<char *>(value) : "none");
        free(value);
    }
}

void takeNumbers(void *, int button, void *first, void *second)
{
    g_answer = QString("%1|%2|%3").arg(button).arg(intptr_t(first)).arg(intptr_t(second)).toStdString();
}

TEST(Dialog, NoTextCanAddToTheQuery)
{
    GOGI_DialogData data{GOGI_DIALOG_PROMPT, "a&b=c", "é#", 0x480};
    data.defaultText = "x,y:z";
    EXPECT_EQ(AsyncDialog(data).query(), "title=a%26b%3Dc&message=%C3%A9%23&inputs=:x%2Cy%3Az&buttons=yes,no"
                                         "&remember=false&certificates=");

    // Fields are divided by a backslash and an n, certificates by four bars, so both characters
    // are encoded inside a name.
    const GOGI_Certificate certificates[] = {{1, {"a|", "b", nullptr, "d\\n"}}, {2, {}}};
    data = {GOGI_DIALOG_CERTIFICATE_CHOICE, nullptr, nullptr, 3, nullptr, nullptr, nullptr, 2, certificates};
    EXPECT_EQ(AsyncDialog(data).query(), R"(title=&message=&inputs=&buttons=ok,cancel&remember=true)"
                                         R"(&certificates=1\na%7C\nb\n\nd%5Cn||||2\n\n\n\n)");

    // The user name is filled in only for GOGI_AUTH_SERVER_AGAIN.
    for (const auto &[kind, user] : {std::pair{GOGI_AUTH_SERVER, ""}, {GOGI_AUTH_SERVER_AGAIN, "m%2Ce"}}) {
        EXPECT_EQ(AuthDialog({nullptr, nullptr, kind, "t", "m,e", "m"}).query(),
                  "title=t&message=m&inputs=user:" + std::string(user) + ",password:&buttons=ok,cancel");
    }
}

TEST(Dialog, AnswersReachTheEngine)
{
    const AsyncDialog prompt({GOGI_DIALOG_PROMPT, "", "", 3, nullptr, takeTexts});
    const AsyncDialog warning({GOGI_DIALOG_CERTIFICATE_WARNING, "", "", 3, nullptr, takeNumbers});
    // Without a known button the answer is 2, and an unknown one does not replace an earlier ok.
    // The last of two equal names wins. In a broken escape %4Z yields the byte 4, while %2 and %
    // at the end stay as they are.
    const std::tuple<const Dialog &, const char *, const char *> cases[] = {
        {prompt, "", "2|none|none"},
        {prompt, "button=yes&value1=a+b%21", "128|a b!|none"},
        {prompt, "value1=x&&value1=y&value2=&button=ok&button=okay", "1|y|"},
        {prompt, "value1=%4Z%2&value2=%", "2|\x04%2|%"},
        {prompt, "remember&certificate=2&button=ok", "1|none|none"},
        {warning, "remember&certificate=2&button=ok", "1|1|2"},
        {warning, "value1=x&certificate=", "2|0|0"},
    };
    for (const auto &[dialog, text, answer] : cases) {
        dialog.answer(text);
        EXPECT_EQ(g_answer, answer) << text;
    }
}

TEST(ScriptCall, StaysWholeWhateverTheText)
{
    EXPECT_EQ(scriptCall("f", "a');\\\r\n"), R"(f('a\');\\\r\n');)");

    // After the filler there is room for one more byte. An escaped quote and é take two each, so
    // they are left out whole instead of being split.
    const std::string filler(992, 'x');
    EXPECT_EQ(scriptCall("f", filler + "yz"), "f('" + filler + "y');");
    EXPECT_EQ(scriptCall("f", filler + "'"), "f('" + filler + "');");
    EXPECT_EQ(scriptCall("f", filler + "é"), "f('" + filler + "');");
}

} // namespace
} // namespace velmo::test
