/*
 * Holds a GUPnP context, with a Door at its port, for each pair of interface and IPv4 address in
 * use. start, and later news from netlink, lists the usable pairs afresh; use compares them with
 * the open contexts, closes what has gone and opens what is new. Roles hear of it through join and
 * leave. stop is the same comparison with an empty list, so the roles stay registered for the next
 * start.
 */
#include "network.h"

#include "answers.h"

#include <algorithm>
#include <arpa/inet.h>
#include <ifaddrs.h>
#include <linux/rtnetlink.h>
#include <net/if.h>
#include <unistd.h>
#include <utility>

namespace velmo::bdlna {

namespace {

constexpr size_t maxRequestSize = 1 << 20;

template <typename List, typename Value>
bool contains(const List &list, const Value &value)
{
    return std::find(list.begin(), list.end(), value) != list.end();
}

} // namespace

Network &Network::instance()
{
    static auto *network = new Network;
    return *network;
}

void Network::start()
{
    // Watched before the first listing, so a change between the two isn't missed. A second start
    // keeps the socket it has.
    if (settings->followAddresses && m_netlink < 0)
        watchAddresses();
    use(usableInterfaces());
}

void Network::stop()
{
    // The source goes before its descriptor is closed, as the number could soon belong to another
    // file.
    m_addressChanges = {};
    if (m_netlink >= 0)
        close(std::exchange(m_netlink, -1));
    use({});
}

// An interface with two addresses has two contexts, and is named twice.
std::vector<std::string> Network::interfaces() const
{
    std::vector<std::string> names;
    for (const auto &[interface, context] : m_contexts)
        names.push_back(interface.first);
    return names;
}

void Network::add(Role *role)
{
    m_roles.push_back(role);
    for (const auto &[interface, context] : m_contexts)
        role->join(context.get());
}

void Network::remove(Role *role)
{
    if (!contains(m_roles, role))
        return;
    m_roles.erase(std::find(m_roles.begin(), m_roles.end(), role));
    for (const auto &[interface, context] : m_contexts)
        role->leave(context.get());
}

std::vector<Network::Interface> Network::usableInterfaces() const
{
    std::vector<Interface> found;
    ifaddrs *all = nullptr;
    getifaddrs(&all);
    for (const ifaddrs *entry = all; entry; entry = entry->ifa_next) {
        if (!entry->ifa_addr || entry->ifa_addr->sa_family != AF_INET || !(entry->ifa_flags & IFF_RUNNING))
            continue;
        // Without names in the settings, everything but loopback counts; with names, just those,
        // loopback too if it is among them.
        if (settings->interfaces.empty() ? entry->ifa_flags & IFF_LOOPBACK
                                         : !contains(settings->interfaces, entry->ifa_name))
            continue;
        char address[INET_ADDRSTRLEN];
        inet_ntop(AF_INET, &reinterpret_cast<sockaddr_in *>(entry->ifa_addr)->sin_addr, address,
                  sizeof address);
        found.emplace_back(entry->ifa_name, address);
    }
    freeifaddrs(all);
    return found;
}

void Network::watchAddresses()
{
    m_netlink = socket(AF_NETLINK, SOCK_RAW | SOCK_CLOEXEC | SOCK_NONBLOCK, NETLINK_ROUTE);
    const sockaddr_nl groups{AF_NETLINK, 0, 0, RTMGRP_LINK | RTMGRP_IPV4_IFADDR};
    if (bind(m_netlink, reinterpret_cast<const sockaddr *>(&groups), sizeof groups) != 0) {
        g_warning("cannot follow the interfaces' addresses: %s", g_strerror(errno));
        return;
    }
    m_addressChanges = Source::whenReadable(m_netlink, [this] {
        // What the messages say doesn't matter, as everything is listed again. But they must be
        // read, or the source would fire again at once. The socket doesn't block, so recv fails
        // when none is left.
        for (char news[4096]; recv(m_netlink, news, sizeof news, 0) > 0;)
            continue;
        use(usableInterfaces());
    });
}

// An interface whose address changes is a new pair: its old context is closed and another opened.
// A pair that couldn't be opened isn't kept, and so is tried again at the next call.
void Network::use(const std::vector<Interface> &wanted)
{
    for (auto entry = m_contexts.begin(); entry != m_contexts.end();) {
        if (contains(wanted, entry->first)) {
            ++entry;
            continue;
        }
        GUPnPContext *context = entry->second.get();
        // Told while the context and its door are still there.
        for (Role *role : m_roles)
            role->leave(context);
        // Requests that are still ending keep the context alive, but must not keep its port.
        m_doors.erase(context);
        entry = m_contexts.erase(entry);
    }
    for (const Interface &interface : wanted) {
        if (!m_contexts.count(interface))
            open(interface);
    }
}

void Network::open(const Interface &interface)
{
    const Ref<GInetAddress> address(g_inet_address_new_from_string(interface.second.c_str()));
    const auto openAt = [&](int port, GError **error) {
        return gupnp_context_new_full(interface.first.c_str(), address.get(), port, GSSDP_UDA_VERSION_1_0,
                                      error);
    };
    g_autoptr(GError) error = nullptr;
    GUPnPContext *context = openAt(settings->port, nullptr);
    // If the port in the settings can't be had, 0 lets the system choose a free one.
    if (!context && !(context = openAt(0, &error))) {
        g_warning("cannot use %s: %s", interface.first.c_str(), error ? error->message : "");
        return;
    }
    checkAnnouncements(GSSDP_CLIENT(context));
    // It asks its server for the port only once.
    gupnp_context_get_port(context);
    // Only after the port has been asked for, since the door takes the server off its listeners.
    m_doors.try_emplace(context, gupnp_context_get_server(context), maxRequestSize);
    limitAnswers(gupnp_context_get_session(context));
    // The home network is never behind the environment's proxy.
    soup_session_set_proxy_resolver(gupnp_context_get_session(context), nullptr);
    m_contexts[interface].reset(context);
    for (Role *role : m_roles)
        role->join(context);
}

} // namespace velmo::bdlna
