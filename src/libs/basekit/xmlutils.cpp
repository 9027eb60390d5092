#include "xmlutils.h"

#include "logger.h"

#include <kvtree/json.h>

#include <QDomDocument>
#include <QXmlStreamReader>

namespace velmo {
namespace {

constexpr int maxDepth = 100;

/// Reads on over the entities of HTML, which metadata holds without declaring them: those of Latin-1 become
/// their characters, all others nothing.
class LenientReader : private QXmlStreamEntityResolver, public QXmlStreamReader {
public:
    explicit LenientReader(const QString &xml) : QXmlStreamReader(xml)
    {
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
        const int index = fromA0.indexOf(name);
        return index < 0 ? QString("") : QString(QChar(0xA0 + index));
    }
};

/// The document tree is walked and freed recursively, so its depth must be known to be small beforehand.
bool isTooDeep(const QString &xml)
{
    LenientReader reader(xml);
    for (int depth = 0; !reader.atEnd();) {
        reader.readNext();
        depth += int(reader.isStartElement()) - int(reader.isEndElement());
        if (depth > maxDepth)
            return true;
    }
    return false;
}

QString keyOf(const QDomNode &node)
{
    return node.nodeName().replace(':', '_');
}

QString firstText(const QDomElement &element)
{
    QDomNode child = element.firstChild();
    while (!child.isNull() && !child.isText())
        child = child.nextSibling();
    return child.toText().data();
}

QVariant convert(const QDomElement &element)
{
    QMap<QString, QVariantList> members;
    const QDomNamedNodeMap attributes = element.attributes();
    for (int index = 0; index < attributes.count(); ++index)
        members['_' + keyOf(attributes.item(index))] = {attributes.item(index).nodeValue()};
    for (QDomElement child = element.firstChildElement(); !child.isNull(); child = child.nextSiblingElement())
        members[keyOf(child)].append(convert(child));

    const QString text = firstText(element);
    if (!text.isEmpty()) {
        if (members.isEmpty())
            return text;
        members["__text"] = {text};
    }
    QVariantMap map;
    for (auto member = members.cbegin(); member != members.cend(); ++member)
        map.insert(member.key(), member->size() == 1 ? member->first() : QVariant(*member));
    return map;
}

void removeTags(QString &text)
{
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
        const int digits = start + 2 + hexadecimal;
        const int end = text.indexOf(';', digits);
        if (end < 0 || end - digits > 6)
            return;
        const uint code = text.midRef(digits, end - digits).toUInt(nullptr, hexadecimal ? 16 : 10);
        if (code == 0)
            return;
        text.replace(text.mid(start, end - start + 1), QChar(ushort(code)));
    }
}

} // namespace

QVariant XmlUtils::toVariant(const QString &xmlString)
{
    QDomDocument document;
    QString error;
    int line = 0;
    LenientReader reader(xmlString);
    if (isTooDeep(xmlString))
        logWarning() << "XML is nested deeper than" << maxDepth << "levels";
    else if (!xmlString.isEmpty() && !document.setContent(&reader, false, &error, &line))
        logWarning() << "broken XML in line" << line << error;
    const QDomElement root = document.documentElement();
    return QVariantMap{{keyOf(root), convert(root)}};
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
    text.replace("&nbsp;", " ");
    removeTags(text);
    text = text.trimmed();
    for (const auto &[entity, character] : entities)
        text.replace(entity, character);
    replaceNumericReferences(text);
    return text;
}

} // namespace velmo
