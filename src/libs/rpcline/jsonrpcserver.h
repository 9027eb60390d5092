#pragma once

#include "ijsonrpcserver.h"

#include <QReadWriteLock>

namespace velmo {

/// Checks each request against its method's description and calls the handler, on the caller's thread.
/// Answers "system.describe" itself. Any thread may call.
class JsonRpcServer : public IJsonRpcServer {
public:
    static constexpr char SERVICE_DESCRIPTION_METHOD_NAME[] = "system.describe";

    explicit JsonRpcServer(const QString &name);

    QSharedPointer<JsonResponse> handleRequest(QSharedPointer<JsonRequest> request) override;
    void registerMethod(JsonRpcHandler handler, const JsonProcDesc &desc, const QString &interface) override;
    void deregisterMethod(const JsonProcDesc &desc, const QString &interface) override;

private:
    QSharedPointer<JsonResponse> handleServiceDescriptionRequest(const JsonRequest &request) const;

    QMap<QString, JsonRpcHandler> m_handlers;
    JsonSvcDesc m_description;
    QReadWriteLock m_lock;
};

} // namespace velmo
