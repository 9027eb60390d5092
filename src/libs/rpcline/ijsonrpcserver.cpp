#include "ijsonrpcserver.h"

namespace velmo {

QSharedPointer<JsonResponse> resultFor(const JsonRequest &request, const QVariant &result)
{
    auto response = QSharedPointer<JsonResponse>::create(request.id(), QStringLiteral("2.0"));
    response->setResult(result);
    return response;
}

QSharedPointer<JsonResponse> errorFor(const JsonRequest &request, const JsonError &error)
{
    auto response = resultFor(request, {});
    response->setError(error);
    return response;
}

} // namespace velmo
