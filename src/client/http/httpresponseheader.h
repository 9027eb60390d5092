#pragma once

#include <QHash>
#include <QString>

namespace velmo {

/// The status line and the headers of one HTTP answer. Text that is none has the status 0 and no headers.
class HttpResponseHeader {
public:
    explicit HttpResponseHeader(const QString &text);

    int statusCode() const { return m_statusCode; }
    QString reasonPhrase() const { return m_reasonPhrase; }
    /// Names may have any case.
    bool hasKey(const QString &name) const { return m_values.contains(name.toLower()); }
    QString value(const QString &name) const { return m_values.value(name.toLower()); }

private:
    int m_statusCode = 0;
    QString m_reasonPhrase;
    QHash<QString, QString> m_values;
};

} // namespace velmo
