#include "player.h"

#include <utility>

namespace velmo::bdlna {

namespace {

constexpr char mediaServerType[] = "urn:schemas-upnp-org:device:MediaServer:1";
/// The time over which devices spread their answers.
constexpr int answerSpreadSeconds = 1;

void activate(GSSDPResourceBrowser *browser)
{
    gssdp_resource_browser_set_mx(browser, answerSpreadSeconds);
    gssdp_resource_browser_set_active(browser, true);
}

} // namespace

Player::Player(int searchPeriod, Listener listener)
    : m_listener(std::move(listener)),
      m_searching(Source::every(std::chrono::seconds(searchPeriod), [this] { search(); }))
{
}

void Player::join(GUPnPContext *context)
{
    GUPnPControlPoint *controlPoint = gupnp_control_point_new(context, mediaServerType);
    m_interfaces[context].controlPoint.reset(controlPoint);
    g_signal_connect_swapped(controlPoint, "device-proxy-available", G_CALLBACK(onAvailable), this);
    g_signal_connect_swapped(controlPoint, "device-proxy-unavailable", G_CALLBACK(onUnavailable), this);
    activate(GSSDP_RESOURCE_BROWSER(controlPoint));
}

void Player::leave(GUPnPContext *context)
{
    g_signal_handlers_disconnect_by_data(m_interfaces.at(context).controlPoint.get(), this);
    m_interfaces.erase(context);
    for (auto entry = m_servers.begin(); entry != m_servers.end();)
        entry = entry->second->context() == context ? m_servers.erase(entry) : std::next(entry);
    reportChanges();
}

void Player::search()
{
    // The control point hears the answers too. A search of its own it would refuse so soon after the last,
    // and it would drop a server whose answer got lost.
    for (auto &[context, interface] : m_interfaces) {
        interface.lastSearch.reset(gssdp_resource_browser_new(GSSDP_CLIENT(context), mediaServerType));
        activate(interface.lastSearch.get());
    }
}

void Player::forgetServers()
{
    std::vector<GUPnPContext *> contexts;
    for (const auto &[context, interface] : m_interfaces)
        contexts.push_back(context);
    for (GUPnPContext *context : contexts) {
        leave(context);
        join(context);
    }
}

Server *Player::find(const std::string &udn) const
{
    for (const auto &[device, server] : m_servers) {
        if (server->description().info.udn == udn && server->isPresent())
            return server.get();
    }
    return nullptr;
}

void Player::onAvailable(Player *self, GUPnPDeviceProxy *device)
{
    const auto &server = self->m_servers[device] = std::make_shared<Server>(
        device, Server::Listener{[self] { self->reportChanges(); }, self->m_listener.propertyChanged});
    server->knock();
}

void Player::onUnavailable(Player *self, GUPnPDeviceProxy *device)
{
    self->m_servers.erase(device);
    self->reportChanges();
}

void Player::reportChanges()
{
    for (const std::string &udn : std::set(m_reported)) {
        if (!find(udn) && m_reported.erase(udn))
            m_listener.removed(udn);
    }
    for (const auto &[device, server] : m_servers) {
        if (server->isPresent() && m_reported.insert(server->description().info.udn).second)
            m_listener.added(server->description());
    }
}

} // namespace velmo::bdlna
