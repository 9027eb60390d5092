#include "jsonresponse.h"

#include "logtext.h"

#include <kvtree/json.h>

namespace velmo {

JsonError::JsonError(int code, const QString &message, const QVariant &data)
    : m_error{{QStringLiteral("code"), code}, {QStringLiteral("message"), message}}
{
    if (!data.isNull())
        m_error.insert("data", data);
}

void JsonResponse::setResult(const QVariant &result)
{
    m_result = result;
    m_isError = false;
}

void JsonResponse::setError(const JsonError &error)
{
    m_error = error;
    m_isError = true;
}

QByteArray JsonResponse::serialize() const
{
    return json::StyledWriter().write(QVariant(toMap())).toUtf8();
}

QString JsonResponse::toString() const
{
    return logText(toMap());
}

QVariantMap JsonResponse::toMap() const
{
    QVariantMap map{{QStringLiteral("jsonrpc"), m_version}, {QStringLiteral("id"), m_id}};
    if (m_isError)
        map.insert(QStringLiteral("error"), m_error.rawError());
    else
        map.insert(QStringLiteral("result"), m_result);
    return map;
}

} // namespace velmo
