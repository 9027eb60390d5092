#pragma once

#include "core/network.h"
#include "server.h"

#include <set>

namespace velmo::bdlna {

/// Searches every interface for media servers and keeps those that it finds. Lives on the kit's thread.
class Player : public Role {
public:
    struct Listener {
        std::function<void(const Description &)> added;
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
        Ref<GUPnPControlPoint> controlPoint;
        Ref<GSSDPResourceBrowser> lastSearch;
    };

    static void onAvailable(Player *self, GUPnPDeviceProxy *device);
    static void onUnavailable(Player *self, GUPnPDeviceProxy *device);
    void reportChanges();

    const Listener m_listener;
    std::map<GUPnPContext *, Interface> m_interfaces;
    /// One that two interfaces see is here twice.
    std::map<GUPnPDeviceProxy *, std::shared_ptr<Server>> m_servers;
    std::set<std::string> m_reported;
    Source m_searching;
};

} // namespace velmo::bdlna
