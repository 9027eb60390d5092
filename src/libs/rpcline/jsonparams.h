#pragma once

#include <QVariant>

#include <exception>

namespace velmo {

class JsonParamsParseException : public std::exception {};

/// The parameters of a request, by name or by position.
class JsonParams {
public:
    JsonParams() = default;
    /// Throws JsonParamsParseException unless the value is a map or a list.
    explicit JsonParams(const QVariant &value);

    bool isNamedParams() const { return m_isNamed; }
    int paramsNum() const { return m_isNamed ? m_named.size() : m_positional.size(); }

    /// False leaves the value alone.
    bool paramByName(const QString &name, QVariant &value) const;
    /// Both answer an invalid variant for what is not there.
    QVariant paramByName(const QString &name) const { return m_named.value(name); }
    QVariant paramByIndex(unsigned index) const { return m_positional.value(int(index)); }

    /// For log lines, with texts masked.
    QString toString() const;

private:
    QVariantMap m_named;
    QVariantList m_positional;
    bool m_isNamed = false;
};

} // namespace velmo
