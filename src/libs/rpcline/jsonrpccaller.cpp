#include "jsonrpccaller.h"

#include <basekit/logger.h>

namespace velmo {

QSharedPointer<JsonResponse> JsonRpcCaller::callRpcServer(QSharedPointer<JsonRequest> request)
{
    logInfo() << (request->isNotification() ? "Got a JSON-RPC notification. Request got was: "
                                            : "Got a JSON-RPC request. Request got was: ")
              << request->toString();
    if (!request->parsedOk()) {
        logError() << "Error trying to parse a JSON-RPC request. Request got was: " << request->toString();
        return errorFor(*request, {JsonError::ParseError, "JSON-RPC request parse error"});
    }
    if (request->invalidRequest()) {
        logError() << "Got an invalid JSON-RPC request. Request got was: " << request->toString()
                   << " Error was: " << request->invalidRequestDescription();
        return errorFor(*request, {JsonError::InvalidRequest, request->invalidRequestDescription()});
    }
    return m_server->handleRequest(request);
}

} // namespace velmo
