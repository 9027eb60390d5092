#include "jsonrpcserver.h"

#include <basekit/logger.h>

#include <QUuid>

#include <optional>

namespace velmo {
namespace {

/// The first thing that is wrong with the parameters.
std::optional<JsonError> check(const JsonParams &params, const QList<JsonParamDesc> &described)
{
    if (params.paramsNum() != described.size())
        return JsonError(JsonError::InvalidParams, "Invalid num of args");
    for (int index = 0; index < described.size(); ++index) {
        const JsonParamDesc &param = described[index];
        QVariant value = params.paramByIndex(index);
        if (params.isNamedParams() && !params.paramByName(param.name, value))
            return JsonError(JsonError::InvalidParams, "Missing param", param.name);
        if (param.type != value.type())
            return JsonError(JsonError::InvalidParams, "Incorrect param type", value);
    }
    return {};
}

} // namespace

JsonRpcServer::JsonRpcServer(const QString &name)
{
    m_description.name = name;
    m_description.id = QUuid::createUuid().toString();
    m_description.sdversion = "1.0";
}

void JsonRpcServer::registerMethod(JsonRpcHandler handler, const JsonProcDesc &desc, const QString &interface)
{
    if (!handler) {
        logError() << "Trying to set " << desc.name << " to NULL.";
        return;
    }
    QWriteLocker lock(&m_lock);
    m_handlers.insert(desc.name, handler);
    m_description.procs.insert(desc.name, desc);
    logDebug() << "Registered method: " << desc.name << " to interface: " << interface;
}

void JsonRpcServer::deregisterMethod(const JsonProcDesc &desc, const QString &interface)
{
    QWriteLocker lock(&m_lock);
    m_handlers.remove(desc.name);
    m_description.procs.remove(desc.name);
    logDebug() << "Deregistered method: " << desc.name << " from interface: " << interface;
}

QSharedPointer<JsonResponse> JsonRpcServer::handleRequest(QSharedPointer<JsonRequest> request)
{
    QReadLocker lock(&m_lock);
    const QString method = request->method();
    if (method == QLatin1String(SERVICE_DESCRIPTION_METHOD_NAME))
        return handleServiceDescriptionRequest(*request);

    const auto handler = m_handlers.constFind(method);
    if (handler == m_handlers.constEnd()) {
        logError() << "Trying to call unrecognized method: " << method
                   << " in request: " << request->toString();
        return errorFor(*request, {JsonError::MethodNotFound, "Method not found", method});
    }
    if (const auto error = check(request->params(), m_description.procs.value(method).params))
        return errorFor(*request, *error);

    logInfo() << "About to call: " << method << " with the arguments: " << request->params().toString();
    QSharedPointer<JsonResponse> response = (*handler)(request);
    logInfo() << "Method: " << method << " returned with the result: " << response->toString();
    return response;
}

QSharedPointer<JsonResponse> JsonRpcServer::handleServiceDescriptionRequest(const JsonRequest &request) const
{
    logInfo() << QStringLiteral("About to call: %1 with the arguments: %2")
                     .arg(request.method(), request.params().toString());
    const auto error = check(request.params(), {});
    auto response = error ? errorFor(request, *error) : resultFor(request, m_description.generateRaw());
    logInfo() << request.method() << " returned with the result: " << response->toString();
    return response;
}

} // namespace velmo
