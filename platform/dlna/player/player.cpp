#include "player.h"

#include <algorithm>
#include <utility>

namespace velmo::bdlna {

namespace {

using namespace std::chrono_literals;

constexpr char mediaServerType[] = "urn:schemas-upnp-org:device:MediaServer:1";
/// What GSSDP calls a message that wasn't asked for.
constexpr int announcementKind = 2;
/// The time over which devices spread their answers.
constexpr int answerSpreadSeconds = 1;
/// A server with two addresses seems to leave whenever the other one is announced. This is the time that it
/// has to describe itself there.
constexpr auto farewellTime = 4s;

void activate(GSSDPResourceBrowser *browser)
{
    gssdp_resource_browser_set_mx(browser, answerSpreadSeconds);
    gssdp_resource_browser_set_active(browser, true);
}

/// GSSDP tells servers apart by this.
std::string withoutVersion(std::string_view usn)
{
    return std::string(usn.substr(0, usn.rfind(':')));
}

std::string udnOf(const std::string &name)
{
    return name.substr(0, name.find("::"));
}

} // namespace

Player::Player(int searchPeriod, Listener listener)
    : m_listener(std::move(listener)),
      m_searching(Source::every(std::chrono::seconds(searchPeriod), [this] { search(); }))
{
}

void Player::join(GUPnPContext *context)
{
    Interface &interface = m_interfaces[context];
    // The control point hears the same later.
    g_signal_connect_swapped(context, "message-received", G_CALLBACK(onMessage), this);
    GUPnPControlPoint *controlPoint = gupnp_control_point_new(context, mediaServerType);
    interface.controlPoint.reset(controlPoint);
    g_signal_connect_swapped(controlPoint, "resource-available", G_CALLBACK(onAnnounced), &interface);
    g_signal_connect_swapped(controlPoint, "resource-unavailable", G_CALLBACK(onWithdrawn), &interface);
    g_signal_connect_swapped(controlPoint, "device-proxy-available", G_CALLBACK(onAvailable), this);
    g_signal_connect_swapped(controlPoint, "device-proxy-unavailable", G_CALLBACK(onUnavailable), this);
    activate(GSSDP_RESOURCE_BROWSER(controlPoint));
}

void Player::leave(GUPnPContext *context)
{
    Interface &interface = m_interfaces.at(context);
    g_signal_handlers_disconnect_by_data(context, this);
    g_signal_handlers_disconnect_by_data(interface.controlPoint.get(), &interface);
    g_signal_handlers_disconnect_by_data(interface.controlPoint.get(), this);
    m_interfaces.erase(context);
    for (auto entry = m_sightings.begin(); entry != m_sightings.end();)
        entry = entry->second.server->context() == context ? m_sightings.erase(entry) : std::next(entry);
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
    Server *leaving = nullptr;
    for (const auto &[device, sighting] : m_sightings) {
        Server *server = sighting.server.get();
        if (server->description().info.udn != udn || !server->isPresent())
            continue;
        if (!sighting.farewell)
            return server;
        leaving = server;
    }
    return leaving;
}

bool Player::isDescribed(const std::string &udn) const
{
    return std::any_of(m_sightings.begin(), m_sightings.end(),
                       [&](const auto &entry) { return entry.second.server->description().info.udn == udn; });
}

void Player::onMessage(Player *self, const char *address, unsigned port, int, SoupMessageHeaders *headers,
                       GSSDPClient *client)
{
    Interface &interface = self->m_interfaces.at(GUPNP_CONTEXT(client));
    interface.speaker = address;
    const char *usn = soup_message_headers_get_one(headers, "USN");
    if (!usn)
        return;
    AnnouncedNames &names = interface.names;
    const std::string name = withoutVersion(usn);
    const auto now = std::chrono::steady_clock::now();
    // GUPnP gives up a description that doesn't come, while its server may only have slept, or just started.
    const bool isNewAgain = names.hadItsTime(name, now) && !self->isDescribed(udnOf(name));
    if (!isNewAgain && names.hasPlaceFor(name))
        return;
    const auto isAnswering = [self](const std::string &known) { return self->find(udnOf(known)) != nullptr; };
    const std::string leaving = isNewAgain ? name : names.dispensable(address, now, isAnswering);
    if (leaving.empty())
        return g_signal_stop_emission_by_name(client, "message-received");
    // GSSDP forgets only who says goodbye, and the goodbye comes by here, too.
    names.remove(leaving);
    SoupMessageHeaders *goodbye = soup_message_headers_new(SOUP_MESSAGE_HEADERS_REQUEST);
    soup_message_headers_append(goodbye, "NT", mediaServerType);
    soup_message_headers_append(goodbye, "NTS", "ssdp:byebye");
    soup_message_headers_append(goodbye, "USN", (leaving + ":1").c_str());
    g_signal_emit_by_name(client, "message-received", address, port, announcementKind, goodbye);
    soup_message_headers_unref(goodbye);
}

void Player::onAnnounced(Interface *interface, const char *usn)
{
    interface->names.add(withoutVersion(usn), interface->speaker, std::chrono::steady_clock::now());
}

void Player::onWithdrawn(Interface *interface, const char *usn)
{
    interface->names.remove(withoutVersion(usn));
}

void Player::onAvailable(Player *self, GUPnPDeviceProxy *device)
{
    const auto server = std::make_shared<Server>(
        device, Server::Listener{[self] { self->reportChanges(); }, self->m_listener.propertyChanged});
    self->m_sightings[device] = {server, {}};
    server->knock();
}

void Player::onUnavailable(Player *self, GUPnPDeviceProxy *device)
{
    const auto found = self->m_sightings.find(device);
    if (found == self->m_sightings.end())
        return;
    found->second.farewell = Source::every(farewellTime, [=] { self->forget(device); });
    // One that has really left may be found out at once.
    found->second.server->knock();
}

void Player::forget(GUPnPDeviceProxy *device)
{
    const std::shared_ptr<Server> server = m_sightings.at(device).server;
    // What it was asked before it moved is still to be answered.
    if (server->isBusy() && find(server->description().info.udn) != server.get())
        return;
    m_sightings.erase(device);
    reportChanges();
}

void Player::reportChanges()
{
    for (const std::string &udn : std::set(m_reported)) {
        if (!find(udn) && m_reported.erase(udn))
            m_listener.removed(udn);
    }
    for (const auto &[device, sighting] : m_sightings) {
        const Description &description = sighting.server->description();
        if (find(description.info.udn) != sighting.server.get())
            continue;
        m_reported.insert(description.info.udn);
        m_listener.present(description);
    }
}

} // namespace velmo::bdlna
