#include <basekit/xmlutils.h>

#include <kvtree/json.h>
#include <support/logcapture.h>
#include <support/testing.h>

namespace velmo::test {
namespace {

TEST(XmlUtils, DocumentsBecomeTrees)
{
    const struct {
        QString xml;
        QString json;
        int logLines;
    } cases[] = {
        {R"(<a x="1"><b>t</b><b>u</b><c/>v</a>)", R"({"a":{"__text":"v","_x":"1","b":["t","u"],"c":{}}})", 0},
        {"<item>\n <dc:title>Tom &amp; Jo</dc:title>\n</item>", R"({"item":{"dc_title":"Tom & Jo"}})", 0},
        {R"(<a xmlns:u="urn:u" u:k="v"/>)", R"({"a":{"_u_k":"v","_xmlns_u":"urn:u"}})", 0},
        {"<a><![CDATA[<b>]]></a>", R"({"a":"<b>"})", 0},
        {"<item><dc:title>Tom & Jo</dc:title><res>http://a?b=c&d=e</res></item>",
         R"({"item":{"dc_title":"Tom & Jo","res":"http://a?b=c&d=e"}})", 0},
        {"<a><![CDATA[Tom & Jo]]></a>", R"({"a":"Tom & Jo"})", 0},
        {"<a><t>caf&eacute;&hellip;s</t><u v='&yuml;'>2</u></a>",
         R"({"a":{"t":"cafés","u":{"__text":"2","_v":"ÿ"}}})", 0},
        {"<a>&eacute;" + QString("<a>").repeated(200000), R"({"":{}})", 1},
        {"", R"({"":{}})", 0},
        {"<a><b>t</b><c></a>", R"({"a":{"b":"t","c":{}}})", 1},
        {QString("<a>").repeated(200000), R"({"":{}})", 1},
    };
    for (const auto &c : cases) {
        const LogCapture log;
        EXPECT_EQ(json::FastWriter().write(XmlUtils::toVariant(c.xml)), c.json);
        EXPECT_EQ(log.lines().size(), c.logLines) << c.json.toStdString();
    }
}

TEST(XmlUtils, ProtectedTextBecomesPlain)
{
    const std::pair<QString, QString> cases[] = {
        {"&nbsp;a <b>bold</b> text ", "a bold text"},
        {"x < y", "x"},
        {"a > b <i>c", "a > b"},
        {"&lt;b&gt; &amp;lt; \\& &quot;", "<b> < & \""},
        {"&#65;&#x42;&#65;", "ABA"},
        {"&#0;&#65;", "&#0;&#65;"},
        {"&#1234567;", "&#1234567;"},
        {"&#", "&#"},
    };
    for (const auto &[text, plain] : cases)
        EXPECT_EQ(XmlUtils::unprotect(text), plain);
}

} // namespace
} // namespace velmo::test
