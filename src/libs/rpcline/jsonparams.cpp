#include "jsonparams.h"

#include "logtext.h"

namespace velmo {

JsonParams::JsonParams(const QVariant &value) : m_isNamed(value.type() == QVariant::Map)
{
    if (m_isNamed)
        m_named = value.toMap();
    else if (value.type() == QVariant::List)
        m_positional = value.toList();
    else
        throw JsonParamsParseException();
}

bool JsonParams::paramByName(const QString &name, QVariant &value) const
{
    value = m_named.value(name, value);
    return m_named.contains(name);
}

QString JsonParams::toString() const
{
    QString text;
    for (auto param = m_named.cbegin(); param != m_named.cend(); ++param)
        text += param.key() + " = " + withoutTexts(*param).toString() + ", ";
    for (const QVariant &value : m_positional)
        text += withoutTexts(value).toString() + ", ";
    return text;
}

} // namespace velmo
