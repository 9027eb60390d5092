#pragma once

#include "owners.h"

#include <libsoup/soup.h>

#include <list>

namespace velmo::bdlna {

/// Lets clients in to a server, for as long as it lives: 50 at a time. For the next, the address with most of
/// them loses its oldest, so nobody can shut the others out. Each may ask one thing, and has
/// HttpServer::longestVisit for it. A body above `maxBodySize` is answered with 413 and not kept; an endless
/// one isn't answered. On the kit's thread.
class Door {
public:
    /// Takes the port over from the server, which must be listening.
    Door(SoupServer *server, size_t maxBodySize);
    /// Also ends the requests under way.
    ~Door();

private:
    struct Guest {
        std::string address;
        GSocket *socket;
        Source deadline;
    };
    struct Guests {
        /// The oldest first.
        std::list<Guest> present;
        /// Also of those who were sent away while an answer was being made for them.
        size_t connections = 0;
    };

    void watch();
    void admit();
    void makeRoom();

    const Ref<SoupServer> m_server;
    const std::shared_ptr<Guests> m_guests = std::make_shared<Guests>();
    int m_port;
    Source m_arrivals;
};

} // namespace velmo::bdlna
