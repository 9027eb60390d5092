#pragma once

#include "jsonrequest.h"
#include "jsonresponse.h"
#include "jsonsvcdesc.h"

#include <QSharedPointer>

#include <functional>

namespace velmo {

/// Runs a method whose parameters have been checked. It always answers, and registers no methods itself.
using JsonRpcHandler = std::function<QSharedPointer<JsonResponse>(QSharedPointer<JsonRequest>)>;

/// A table of methods that requests can call. The interface's name only shows in the log.
class IJsonRpcServer {
public:
    virtual QSharedPointer<JsonResponse> handleRequest(QSharedPointer<JsonRequest> request) = 0;
    /// Replaces a method of the same name.
    virtual void registerMethod(JsonRpcHandler handler, const JsonProcDesc &desc,
                                const QString &interface) = 0;
    virtual void deregisterMethod(const JsonProcDesc &desc, const QString &interface) = 0;
    virtual ~IJsonRpcServer() = default;
};

/// A way by which requests reach a server.
class IJsonBroker {
public:
    virtual ~IJsonBroker() = default;
};

/// The two answers that a request can get.
QSharedPointer<JsonResponse> resultFor(const JsonRequest &request, const QVariant &result);
QSharedPointer<JsonResponse> errorFor(const JsonRequest &request, const JsonError &error);

} // namespace velmo
