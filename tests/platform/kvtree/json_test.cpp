/*
 * Parses short texts into trees, reads or changes them through handles and compares what the
 * writers give back. The expected texts have their keys in alphabetical order, whatever order they
 * were read or set in. The last test turns to refusal, which must leave a message of one line and
 * an untouched target.
 */
#include <kvtree/json.h>

#include <support/testing.h>

#include <QDateTime>
#include <QUrl>

#include <climits>

namespace velmo::json {
namespace {

Value parsed(const char *text)
{
    Value root;
    EXPECT_TRUE(Reader().parse(text, root)) << text;
    return root;
}

TEST(Json, HandlesShareTheirNodeUntilTheyAreAssigned)
{
    const Value root = parsed(R"({"time":{"zone":"UTC"},"list":[{}]})");
    // get() hands out the node in the tree itself, so set() changes the tree although root is
    // const.
    Value handle = root.get("time");
    handle.set("zone", "Europe/Paris");
    // Assignment points the handle at another node. The time node keeps its new zone and isn't
    // overwritten.
    handle = root.get("list").get(0);
    handle.set("n", 1);
    // A missing key gives a node outside the tree, so this write leaves no trace in the output.
    root.get("absent").set("lost", true);
    EXPECT_EQ(FastWriter().write(root), R"({"list":[{"n":1}],"time":{"zone":"Europe/Paris"}})");
}

TEST(Json, AHandleOutlivesItsTreeAndAValueCanHoldItself)
{
    Value member = parsed(R"({"a":{"b":1}})").get("a");
    // The member is stored as it was before the call, with b alone. Storing the shared node would
    // make a ring that the writer could never finish.
    member.set("self", member);
    EXPECT_EQ(FastWriter().write(member), R"({"b":1,"self":{"b":1}})");
}

TEST(Json, EveryTypeReadsAsEveryOther)
{
    // Numbers are clamped to int, as 18446744073709551615 to INT_MAX, and lose their fraction, as
    // 2.5 gives 2. Digits in a string don't count as a number, so "12" gives 0 and false.
    const struct {
        const char *json;
        QString text;
        int number;
        bool flag;
        QVariant::Type variant;
    } cases[] = {
        {"null", "", 0, false, QVariant::Invalid},
        {"true", "true", 1, true, QVariant::Bool},
        {"0", "0", 0, false, QVariant::ULongLong},
        {"-7", "-7", -7, true, QVariant::LongLong},
        {"18446744073709551615", "18446744073709551615", INT_MAX, true, QVariant::ULongLong},
        {"2.5", "2.5", 2, true, QVariant::Double},
        {"-1e300", "-1e+300", INT_MIN, true, QVariant::Double},
        {R"("12")", "12", 0, false, QVariant::String},
        {"[1]", "", 0, false, QVariant::List},
        {R"({"a":1})", "", 0, false, QVariant::Map},
    };
    for (const auto &c : cases) {
        SCOPED_TRACE(c.json);
        const Value value = parsed(c.json);
        EXPECT_EQ(value.asQString(), c.text);
        EXPECT_EQ(value.asInt(), c.number);
        EXPECT_EQ(value.asBool(), c.flag);
        EXPECT_EQ(value.toQVariant().type(), c.variant);
        // Lookups on the wrong type give null, so a chain of them needs no checks.
        EXPECT_TRUE(value.get("x").get(5).isNull());
    }
}

TEST(Json, VariantsAreWrittenAsStandardText)
{
    const std::pair<QVariant, QString> cases[] = {
        {100.0, "100.0"},
        {0.1f, "0.1"},
        {qQNaN(), "null"},
        {QVariant::fromValue(Qt::Key_A), "65"},
        {QUrl("http://a/b"), R"("http://a/b")"},
        {QStringList{"a", "é"}, R"(["a","é"])"},
        {QString("\"\\\n\x01") + QChar::Null, R"("\"\\\n\u0001\u0000")"},
        {QDateTime::fromMSecsSinceEpoch(1500), R"("1970-01-01T00:00:01.500Z")"},
        {QDateTime(), R"("")"},
    };
    for (const auto &[variant, text] : cases) {
        const Value value(variant);
        EXPECT_EQ(FastWriter().write(value), text);
        // 0.1f has to equal what reading "0.1" gives, though plain widening to double makes it
        // 0.10000000149.
        EXPECT_TRUE(parsed(value.toStyledString().toUtf8()) == value) << text.toStdString();
    }
}

TEST(Json, BadTextIsRefusedInOneLineAndChangesNothing)
{
    // A million open brackets would exhaust the stack of a reader that recursed without a limit.
    // The two quotes take the last text just over maxBytes.
    const std::pair<QByteArray, const char *> cases[] = {
        {"", "Line 1"},
        {R"({"a":)", "Line 1"},
        {"[1,]", "Line 1"},
        {"{}\n{}", "Line 2"},
        {QByteArray(1 << 20, '['), "nested deeper"},
        {'"' + QByteArray(Reader::maxBytes, 'x') + '"', "longer than"},
    };
    for (const auto &[text, message] : cases) {
        Value root("before");
        Reader reader;
        EXPECT_FALSE(reader.parse(text, root));
        EXPECT_THAT(reader.getFormattedErrorMessages().toStdString(), testing::HasSubstr(message));
        EXPECT_FALSE(reader.getFormattedErrorMessages().contains('\n'));
        EXPECT_EQ(root.asQString(), "before");
    }
}

} // namespace
} // namespace velmo::json
