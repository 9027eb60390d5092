/*
 * Turns a message into a log line with its texts masked. logText() goes through the top-level
 * members and hands most values to withoutTexts(), which descends through maps and lists and keeps
 * their keys, numbers and structure.
 */
#include "logtext.h"

#include <kvtree/json.h>

namespace velmo {
namespace {

template <typename Container>
Container eachWithoutTexts(Container values)
{
    for (QVariant &value : values)
        value = withoutTexts(value);
    return values;
}

} // namespace

QVariant withoutTexts(const QVariant &value)
{
    switch (value.type()) {
    case QVariant::Map:
        return eachWithoutTexts(value.toMap());
    case QVariant::List:
        return eachWithoutTexts(value.toList());
    case QVariant::String:
    case QVariant::Url:
        // An empty text stays, so the log still shows that nothing was there: {"a": "x", "b": "",
        // "c": 3} becomes {"a": "***", "b": "", "c": 3}.
        return value.toString().isEmpty() ? value : QStringLiteral("***");
    default:
        return value;
    }
}

QString logText(QVariantMap message)
{
    for (auto member = message.begin(); member != message.end(); ++member) {
        const QString &key = member.key();
        if (key == u"error" && member->toMap().contains("data")) {
            QVariantMap error = member->toMap();
            error["data"] = withoutTexts(error["data"]);
            *member = error;
        } else if (key != u"jsonrpc" && key != u"id" && key != u"method" && key != u"error") {
            *member = withoutTexts(*member);
        }
    }
    return json::FastWriter().write(QVariant(message));
}

} // namespace velmo
