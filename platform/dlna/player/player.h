#pragma once

#include "announcednames.h"
#include "core/network.h"
#include "server.h"

#include <optional>
#include <set>

namespace velmo::bdlna {

/// Searches every interface for media servers and keeps those that it finds. Lives on the kit's thread.
class Player : public Role {
public:
    struct Listener {
        /// Also when what it says of itself has changed.
        std::function<void(const Description &)> present;
        std::function<void(const std::string &udn)> removed;
        decltype(Server::Listener::propertyChanged) propertyChanged;
    };

    Player(int searchPeriod, Listener listener);

    void join(GUPnPContext *context) override;
    void leave(GUPnPContext *context) override;

    void search();
    void forgetServers();
    /// Null unless it is present.
    Server *find(const std::string &udn) const;

private:
    struct Interface {
        AnnouncedNames names;
        /// Whose message is being read.
        std::string speaker;
        Ref<GUPnPControlPoint> controlPoint;
        Ref<GSSDPResourceBrowser> lastSearch;
    };

    struct Sighting {
        std::shared_ptr<Server> server;
        /// Runs once the device is no longer announced.
        std::optional<Source> farewell;
    };

    /// Whether it has ever told what it is, though it may have fallen silent since.
    bool isDescribed(const std::string &udn) const;

    static void onMessage(Player *self, const char *address, unsigned port, int kind,
                          SoupMessageHeaders *headers, GSSDPClient *client);
    static void onAnnounced(Interface *interface, const char *usn);
    static void onWithdrawn(Interface *interface, const char *usn);
    static void onAvailable(Player *self, GUPnPDeviceProxy *device);
    static void onUnavailable(Player *self, GUPnPDeviceProxy *device);
    void forget(GUPnPDeviceProxy *device);
    void reportChanges();

    const Listener m_listener;
    std::map<GUPnPContext *, Interface> m_interfaces;
    /// A server has one for each interface that sees it, and for each address that it has lately named.
    std::map<GUPnPDeviceProxy *, Sighting> m_sightings;
    std::set<std::string> m_reported;
    Source m_searching;
};

} // namespace velmo::bdlna
