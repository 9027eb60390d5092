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
    const bool plain = number == 0 || (qAbs(number) >= 1e-5 && qAbs(number) < 1e15);
    const QString text = QString::number(number, plain ? 'f' : 'e', QLocale::FloatingPointShortest);
    return plain && !text.contains('.') ? text + ".0" : text;
}

/// lineStart stands before the value's closing bracket; it is empty for compact text.
QString toText(const Value &value, const QString &lineStart)
{
    switch (value.type()) {
    case nullValue:
        return "null";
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
    case arrayValue:
    case objectValue:
        break;
    }

    const bool styled = !lineStart.isEmpty();
    const QString inner = styled ? lineStart + "   " : QString();
    QStringList items;
    for (const QString &name : value.memberNames())
        items << quoted(name) + (styled ? " : " : ":") + toText(value.get(name), inner);
    for (unsigned index = 0; value.isArray() && index < value.size(); ++index)
        items << toText(value.get(index), inner);

    const QString content = items.isEmpty() ? QString() : inner + items.join(',' + inner) + lineStart;
    return value.isArray() ? '[' + content + ']' : '{' + content + '}';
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
