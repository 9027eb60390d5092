#pragma once

#include "settings/localsettings.h"

#include <clienttest.h>
#include <support/webserver.h>

namespace velmo::test {

/// The maker's server, as the box's settings name it.
class Maker : public WebServer {
public:
    Maker() { client().localSettings()->setServerHost(QUrl(url()).authority()); }

    /// The end of the path and the body of the next post.
    QString nextReport()
    {
        if (!waitUntil([this] { return requests().size() > m_seen; }))
            return {};
        const HttpRequest &request = requests()[m_seen++];
        return request.url.path(QUrl::FullyEncoded).remove("/api/v2/user/current/recordings/") + " " +
               request.body;
    }

private:
    int m_seen = 0;
};

} // namespace velmo::test
