#pragma once

#include <QObject>
#include <QVariant>

namespace velmo {

/// XML as variant trees, and marked-up text as plain text. Any thread; an object only for QML's sake.
class XmlUtils : public QObject {
    Q_OBJECT

public:
    using QObject::QObject;

    /// A map with the document element under its name. An element is its text, or a map of "_attribute",
    /// children (a list where a name repeats) and "__text"; ":" in names becomes "_". A bare ampersand
    /// is text. Broken XML gives what stood before the fault, and one log line.
    Q_INVOKABLE static QVariant toVariant(const QString &xmlString);
    Q_INVOKABLE static QString toJson(const QString &xmlString);

    /// Removes tags, then replaces entities.
    Q_INVOKABLE static QString unprotect(const QString &protectedString);
};

} // namespace velmo
