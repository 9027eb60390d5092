#pragma once

/// What peers may cost the box: anybody on the home network can reach its HTTP servers, and anybody who
/// announces a media server is asked for its description. On the kit's thread.

#include "owners.h"

#include <libsoup/soup.h>

#include <set>

namespace velmo::bdlna {

/// Lets clients in to a server, for as long as it lives: 50 at a time, half of them from one address. Each
/// may ask one thing, and leaves after a silent minute. A body above `maxBodySize` is answered with 413 and
/// not kept.
class Door {
public:
    /// Takes the port over from the server, which must be listening.
    Door(SoupServer *server, size_t maxBodySize);
    /// Also ends the requests under way.
    ~Door();

private:
    using Guests = std::multiset<std::string>;

    void watch();
    void admit();

    const Ref<SoupServer> m_server;
    /// The address of each connection's peer.
    const std::shared_ptr<Guests> m_guests = std::make_shared<Guests>();
    int m_port;
    Source m_arrivals;
};

/// Hangs up on a server whose answer exceeds 8 MB.
void limitAnswers(SoupSession *session);
/// Whether that has become of this request.
bool exceedsLimit(SoupMessage *message);

} // namespace velmo::bdlna
