/*
 * Turns XML into nested variants or JSON, and escaped text with tags into plain text. An element
 * that holds only text becomes a string, any other a map of its attributes, with an underscore
 * before their names, and its children. The XML path goes through a lenient reader and a recursive
 * conversion, and starts over with bare ampersands escaped if the first reading fails. The plain
 * text path uses no parser, only replacements whose order matters.
 */
#include "xmlutils.h"

#include "logger.h"

#include <kvtree/json.h>

#include <QRegularExpression>
#include <QXmlStreamReader>

namespace velmo {
namespace {

/// Keeps the recursion shallow.
constexpr int maxDepth = 100;

/// Reads on over the entities of HTML, which metadata holds without declaring them: those of Latin-1 become
/// their characters, all others nothing.
class LenientReader : private QXmlStreamEntityResolver, public QXmlStreamReader {
public:
    explicit LenientReader(const QString &xml) : QXmlStreamReader(xml)
    {
        // Prefixes then stay part of the name and need no declaration; keyOf() makes "dc_title" of
        // "dc:title".
        setNamespaceProcessing(false);
        setEntityResolver(this);
    }

private:
    QString resolveUndeclaredEntity(const QString &name) override
    {
        static const QStringList fromA0 =
            QString("nbsp iexcl cent pound curren yen brvbar sect uml copy ordf laquo not shy reg macr deg "
                    "plusmn sup2 sup3 acute micro para middot cedil sup1 ordm raquo frac14 frac12 frac34 "
                    "iquest Agrave Aacute Acirc Atilde Auml Aring AElig Ccedil Egrave Eacute Ecirc Euml "
                    "Igrave Iacute Icirc Iuml ETH Ntilde Ograve Oacute Ocirc Otilde Ouml times Oslash Ugrave "
                    "Uacute Ucirc Uuml Yacute THORN szlig agrave aacute acirc atilde auml aring aelig ccedil "
                    "egrave eacute ecirc euml igrave iacute icirc iuml eth ntilde ograve oacute ocirc otilde "
                    "ouml divide oslash ugrave uacute ucirc uuml yacute thorn yuml")
                .split(' ');
        // The list follows the code points from U+00A0 on, so its order must not change: "copy"
        // has index 9 and gives U+00A9.
        const int index = fromA0.indexOf(name);
        return index < 0 ? QString("") : QString(QChar(0xA0 + index));
    }
};

QString keyOf(const QStringRef &name)
{
    return name.toString().replace(':', '_');
}

/// Reads the element whose start has just been read, to its end.
QVariant convert(QXmlStreamReader &reader, int depth = 1)
{
    // An error makes atEnd() true, which stops the loop at every level and unwinds the recursion.
    if (depth > maxDepth)
        reader.raiseError(QString("nested deeper than %1 levels").arg(maxDepth));
    QMap<QString, QVariantList> members;
    for (const QXmlStreamAttribute &attribute : reader.attributes())
        members['_' + keyOf(attribute.qualifiedName())] = {attribute.value().toString()};
    QString text;
    // Each child's end is consumed by the call that converts it, so the end seen here is this
    // element's own.
    while (!reader.atEnd() && reader.readNext() != QXmlStreamReader::EndElement) {
        if (reader.isStartElement()) {
            const QString key = keyOf(reader.qualifiedName());
            members[key].append(convert(reader, depth + 1));
        } else if (text.isEmpty() && reader.isCharacters() && !reader.isWhitespace()) {
            // Only the first piece of text that isn't blank is kept: "one<br/>two" gives "one".
            text = reader.text().toString();
        }
    }

    if (!text.isEmpty()) {
        if (members.isEmpty())
            return text;
        // Text beside attributes or children needs a key of its own: an element with id 7 and the
        // text "one" gives _id and __text.
        members["__text"] = {text};
    }
    QVariantMap map;
    // A name that occurs once maps to its value, a repeated one to a list, so callers must expect
    // both.
    for (auto member = members.cbegin(); member != members.cend(); ++member)
        map.insert(member.key(), member->size() == 1 ? member->first() : QVariant(*member));
    return map;
}

void removeTags(QString &text)
{
    // Each turn removes at least the bracket it found, so the loop ends. An opening bracket that
    // is never closed takes the rest of the text with it.
    for (int open; (open = text.indexOf('<')) >= 0;) {
        const int close = text.indexOf('>');
        text.remove(open, close > open ? close - open + 1 : text.size());
    }
}

/// Stops at the first reference that is malformed.
void replaceNumericReferences(QString &text)
{
    for (int start; (start = text.indexOf("&#")) >= 0;) {
        const bool hexadecimal = text.midRef(start + 2).startsWith('x', Qt::CaseInsensitive);
        // In "&#x41;" the x moves the digits to index 3 and the semicolon is at 5, which leaves
        // "41", the letter A.
        const int digits = start + 2 + hexadecimal;
        const int end = text.indexOf(';', digits);
        if (end < 0 || end - digits > 6)
            return;
        const uint code = text.midRef(digits, end - digits).toUInt(nullptr, hexadecimal ? 16 : 10);
        // Text that is no number gives 0 as well. The loop must end here, as it would find the
        // same reference again.
        if (code == 0)
            return;
        text.replace(text.mid(start, end - start + 1), QChar(ushort(code)));
    }
}

} // namespace

QVariant XmlUtils::toVariant(const QString &xmlString)
{
    QString root;
    QVariant tree = QVariantMap();
    LenientReader reader(xmlString);
    while (!xmlString.isEmpty() && !reader.atEnd()) {
        if (reader.readNext() == QXmlStreamReader::StartElement) {
            root = keyOf(reader.qualifiedName());
            tree = convert(reader);
        }
    }
    if (reader.hasError()) {
        // As titles and addresses hold it that nobody has escaped. In a sound document it may stand in CDATA.
        static const QRegularExpression bareAmpersand("&(?!#?\\w+;)");
        // Happens once at most, since an escaped ampersand no longer matches the pattern.
        if (xmlString.contains(bareAmpersand))
            return toVariant(QString(xmlString).replace(bareAmpersand, "&amp;"));
        logWarning() << "broken XML in line" << reader.lineNumber() << reader.errorString();
    }
    // Too deep a document loses its partial tree; after other errors, what was read of the tree is
    // returned.
    const bool isTooDeep = reader.error() == QXmlStreamReader::CustomError;
    return isTooDeep ? QVariantMap{{"", QVariantMap()}} : QVariantMap{{root, tree}};
}

QString XmlUtils::toJson(const QString &xmlString)
{
    return json::Value(toVariant(xmlString)).toStyledString();
}

QString XmlUtils::unprotect(const QString &protectedString)
{
    static constexpr std::pair<const char *, const char *> entities[] = {
        {"\\&", "&"}, {"&quot;", "\""}, {"&amp;", "&"}, {"&nbsp;", " "}, {"&gt;", ">"}, {"&lt;", "<"}};

    if (!protectedString.contains('&') && !protectedString.contains('<'))
        return protectedString.trimmed();

    QString text = protectedString;
    // Comes before trimming, so that such spaces at either end go too.
    text.replace("&nbsp;", " ");
    // Tags must go before the entities are resolved, or an escaped "&lt;b&gt;" would be removed as
    // a tag.
    removeTags(text);
    text = text.trimmed();
    // Works down the table, "&amp;" before "&lt;", so the doubly escaped "&amp;lt;" ends as a
    // plain bracket.
    for (const auto &[entity, character] : entities)
        text.replace(entity, character);
    replaceNumericReferences(text);
    return text;
}

} // namespace velmo

#include "moc_xmlutils.cpp"
