#pragma once

#include "ijsonrpcserver.h"

namespace velmo {

/// Answers a bad request with its protocol error, and hands a good one to the server.
class JsonRpcCaller {
public:
    explicit JsonRpcCaller(IJsonRpcServer *server) : m_server(server) {}

    QSharedPointer<JsonResponse> callRpcServer(QSharedPointer<JsonRequest> request);

private:
    IJsonRpcServer *m_server;
};

} // namespace velmo
