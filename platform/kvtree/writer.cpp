/*
 * Turns a tree of JSON values into text, either compact or spread over indented lines. Both
 * writers start the same recursion, append, which adds to one string and is steered by lineStart
 * alone: empty for compact text, otherwise a line break plus the indent of the current depth.
 * Containers recurse with a deeper lineStart, while scalars go through scalarText, which hands
 * strings to quoted and real numbers to fraction.
 */
#include <kvtree/json.h>

#include <QLocale>

namespace velmo::json {
namespace {

QString quoted(const QString &text)
{
    QString result = "\"";
    for (const QChar character : text) {
        const int escape = QLatin1String("\"\\\b\f\n\r\t").indexOf(character);
        if (escape >= 0)
            result += QStringLiteral("\\") + "\"\\bfnrt"[escape];
        else if (character < QChar(' '))
            result += QString::asprintf("\\u%04x", character.unicode());
        else
            result += character;
    }
    return result + '"';
}

/// The shortest text that reads back as the same number, and as a fraction.
QString fraction(double number)
{
    // 5 becomes "5.0", so that it doesn't read back as an integer, and 0 becomes "0.0". 1e15 is
    // outside the plain range and becomes "1e+15".
    const bool plain = number == 0 || (qAbs(number) >= 1e-5 && qAbs(number) < 1e15);
    const QString text = QString::number(number, plain ? 'f' : 'e', QLocale::FloatingPointShortest);
    return plain && !text.contains('.') ? text + ".0" : text;
}

QString scalarText(const Value &value)
{
    switch (value.type()) {
    case intValue:
        return QString::number(value.asInt64());
    case uintValue:
        return QString::number(value.asUInt64());
    case realValue:
        return fraction(value.asDouble());
    case stringValue:
        return quoted(value.asQString());
    case booleanValue:
        return value.asBool() ? "true" : "false";
    default:
        return "null";
    }
}

/// lineStart stands before the value's closing bracket; it is empty for compact text.
void append(QString &text, const Value &value, const QString &lineStart)
{
    if (!value.isArray() && !value.isObject()) {
        text += scalarText(value);
        return;
    }

    const bool styled = !lineStart.isEmpty();
    // From "\n" at the top, members get a line break and three spaces, and their own members six.
    const QString inner = styled ? lineStart + "   " : QString();
    const QStringList names = value.memberNames();
    text += value.isArray() ? '[' : '{';
    for (unsigned index = 0; index < value.size(); ++index) {
        if (index > 0)
            text += ',';
        text += inner;
        if (value.isObject())
            text += quoted(names[index]) + (styled ? " : " : ":");
        append(text, value.isArray() ? value.get(index) : value.get(names[index]), inner);
    }
    // Without members the brackets stay together, as [] or {}, in styled text too.
    if (value.size() > 0)
        text += lineStart;
    text += value.isArray() ? ']' : '}';
}

QString toText(const Value &value, const QString &lineStart)
{
    QString text;
    append(text, value, lineStart);
    return text;
}

} // namespace

QString FastWriter::write(const Value &value) const
{
    return toText(value, {});
}

QString StyledWriter::write(const Value &value) const
{
    return toText(value, "\n");
}

} // namespace velmo::json
