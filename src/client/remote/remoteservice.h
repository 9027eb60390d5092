#pragma once

#include "jsonbonjourservice.h"

#include <rpcline/jsontcpbroker.h>

namespace velmo {

/// The service for phones: its methods on TCP port 4715, and its announcement on the home network.
/// Owned by the application; on the GUI thread.
class RemoteService {
public:
    RemoteService();

private:
    QSharedPointer<IJsonRpcServer> m_server;
    JsonTcpBroker m_broker;
    JsonBonjourService m_announcement;
};

} // namespace velmo
