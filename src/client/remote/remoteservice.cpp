/*
 * Registers the methods before the announcement starts, so a phone that finds the box can call
 * them.
 */
#include "remoteservice.h"

#include "jsonrpcapi.h"

#include <rpcline/jsonrpcserver.h>

namespace velmo {

constexpr short port = 4715;

RemoteService::RemoteService()
    : m_server(new JsonRpcServer("velmo")), m_broker(m_server.get(), port), m_announcement(8800, port)
{
    JsonRPCAPI::registerAPI(m_server);
    m_announcement.start();
}

} // namespace velmo
