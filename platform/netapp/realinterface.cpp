#include "realinterface.h"

#include <fstream>
#include <ifaddrs.h>
#include <memory>
#include <net/if.h>
#include <netinet/in.h>
#include <sstream>

namespace velmo::netapp {

namespace {

struct Route {
    std::string interface;
    NETAPP_IPV4_ADDR gateway = 0;
};

Route defaultRoute()
{
    std::ifstream table("/proc/net/route");
    for (std::string line; std::getline(table, line);) {
        Route route;
        uint32_t destination = 0;
        if (std::istringstream(line) >> route.interface >> std::hex >> destination >> route.gateway &&
            !destination)
            return route;
    }
    return {};
}

void readNameServers(NETAPP_IP_SETTINGS &settings)
{
    std::ifstream file("/etc/resolv.conf");
    for (std::string line; !settings.secondaryDns && std::getline(file, line);) {
        if (std::string key, value; std::istringstream(line) >> key >> value && key == "nameserver")
            (settings.primaryDns ? settings.secondaryDns : settings.primaryDns) = NetAppAtoN(value.c_str());
    }
}

NETAPP_IPV4_ADDR numberOf(const sockaddr *address)
{
    return reinterpret_cast<const sockaddr_in *>(address)->sin_addr.s_addr;
}

} // namespace

RealInterface RealInterface::read()
{
    ifaddrs *list = nullptr;
    getifaddrs(&list);
    const std::unique_ptr<ifaddrs, decltype(&freeifaddrs)> owner(list, freeifaddrs);

    const Route route = defaultRoute();
    for (const ifaddrs *entry = list; entry; entry = entry->ifa_next) {
        if (!entry->ifa_addr || entry->ifa_addr->sa_family != AF_INET || entry->ifa_flags & IFF_LOOPBACK ||
            (!route.interface.empty() && route.interface != entry->ifa_name))
            continue;
        RealInterface real{
            (entry->ifa_flags & IFF_RUNNING) != 0,
            {{}, numberOf(entry->ifa_addr), numberOf(entry->ifa_netmask), route.gateway, 0, 0}};
        std::ifstream(std::string("/sys/class/net/") + entry->ifa_name + "/address")
            .getline(real.settings.mac, sizeof real.settings.mac);
        readNameServers(real.settings);
        return real;
    }
    return {};
}

} // namespace velmo::netapp
