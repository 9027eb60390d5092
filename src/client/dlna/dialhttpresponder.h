#pragma once

#include <basekit/taskqueue.h>
#include <bdlna/httpserver.h>

namespace velmo {

/// The DIAL service, through which a phone starts, asks about and ends the one application, "YouTube".
/// It keeps no state: the application runs while the browser shows its page. Owned by Dlna; GUI thread.
class DialHttpResponder {
public:
    static constexpr int port = 12789;

    DialHttpResponder();

private:
    using Server = bdlna::HttpServer;

    static void handleDialRequest(const Server::Request &request, const Server::Reply &reply);

    TaskQueue m_requests;
    Server m_server;
};

} // namespace velmo
