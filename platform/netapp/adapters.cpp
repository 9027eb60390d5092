#include "adapters.h"

#include <algorithm>
#include <cstring>
#include <linux/rtnetlink.h>
#include <poll.h>
#include <sys/eventfd.h>
#include <sys/inotify.h>
#include <sys/socket.h>
#include <unistd.h>
#include <utility>

namespace velmo::netapp {

namespace {

constexpr std::chrono::milliseconds associationTime(400);
constexpr char wirelessMac[] = "02:00:5e:10:00:03";

int listenToFiles()
{
    const int changes = inotify_init1(IN_CLOEXEC | IN_NONBLOCK);
    inotify_add_watch(changes, Surroundings::folder, IN_MOVED_TO | IN_CLOSE_WRITE | IN_DELETE);
    return changes;
}

int listenToKernel()
{
    const int news = socket(AF_NETLINK, SOCK_RAW | SOCK_CLOEXEC | SOCK_NONBLOCK, NETLINK_ROUTE);
    const sockaddr_nl groups{AF_NETLINK, 0, 0, RTMGRP_LINK | RTMGRP_IPV4_IFADDR | RTMGRP_IPV4_ROUTE};
    if (bind(news, reinterpret_cast<const sockaddr *>(&groups), sizeof groups) != 0)
        std::perror("netapp: changes of the PC's network will go unnoticed");
    return news;
}

NETAPP_WIFI_AP_INFO beaconOf(const AccessPoint &point)
{
    NETAPP_WIFI_AP_INFO info{};
    if (!point.hidden)
        point.ssid.copy(info.ssid, sizeof info.ssid - 1);
    const auto number = unsigned(std::hash<std::string>()(point.ssid));
    std::snprintf(info.bssid, sizeof info.bssid, "02:00:5e:20:%02x:%02x", number >> 8 & 255, number & 255);
    info.signalLevel = point.level;
    info.modes = 2 | 4 | 8;
    info.security = point.password.empty() ? NETAPP_WIFI_SECURITY_NONE : NETAPP_WIFI_SECURITY_WPA2_PSK_AES;
    info.channel = 1 + 5 * int(number % 3);
    info.rate = 300;
    info.noise = -92;
    return info;
}

} // namespace

Adapters::Adapters(const NETAPP_OPEN_SETTINGS &listener)
    : m_listener(listener),
      m_calls(eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK)),
      m_fileChanges(listenToFiles()),
      m_kernelNews(listenToKernel()),
      m_surroundings(Surroundings::read()),
      m_real(RealInterface::read())
{
    m_wired.link = m_surroundings.cable && m_real.connected;
    m_thread = std::thread(&Adapters::watch, this);
}

Adapters::~Adapters()
{
    std::unique_lock lock(m_mutex);
    m_closing = true;
    lock.unlock();
    wake();
    m_thread.join();
    for (const int descriptor : {m_calls, m_fileChanges, m_kernelNews})
        close(descriptor);
}

bool Adapters::hasLink(NETAPP_IFACE iface)
{
    const std::lock_guard lock(m_mutex);
    return interface(iface).link;
}

NETAPP_IP_SETTINGS Adapters::settings(NETAPP_IFACE iface)
{
    const std::lock_guard lock(m_mutex);
    const Interface &adapter = interface(iface);
    NETAPP_IP_SETTINGS settings{};
    // Whichever adapter is in use, the real address is the one under which phones reach the box.
    if (adapter.mode == NETAPP_IP_MODE_DYNAMIC && adapter.link)
        settings = m_real.settings;
    else if (adapter.mode == NETAPP_IP_MODE_STATIC)
        settings = adapter.staticSettings;
    std::strcpy(settings.mac, iface == NETAPP_IFACE_WIRED ? m_real.settings.mac : wirelessMac);
    return settings;
}

void Adapters::configure(NETAPP_IFACE iface, NETAPP_IP_MODE mode, const NETAPP_IP_SETTINGS &settings)
{
    const std::lock_guard lock(m_mutex);
    interface(iface) = {interface(iface).link, mode, settings, true};
    wake();
}

void Adapters::startScan(std::chrono::milliseconds interval, std::chrono::milliseconds duration)
{
    const std::lock_guard lock(m_mutex);
    m_scanInterval = interval;
    m_scanEnds = Clock::now() + duration;
    wake();
}

void Adapters::stopScan()
{
    const std::lock_guard lock(m_mutex);
    m_scanEnds = never;
}

std::vector<NETAPP_WIFI_AP_INFO> Adapters::scanResults()
{
    const std::lock_guard lock(m_mutex);
    std::vector<NETAPP_WIFI_AP_INFO> results;
    for (const AccessPoint &point : m_surroundings.accessPoints) {
        if (!point.off)
            results.push_back(beaconOf(point));
    }
    return results;
}

void Adapters::connect(const std::optional<AccessPoint> &network)
{
    const std::lock_guard lock(m_mutex);
    m_wanted = network;
    m_wireless.link = false;
    m_attemptEnds = network ? Clock::now() + associationTime : never;
    wake();
}

std::optional<NETAPP_WIFI_AP_INFO> Adapters::connectedAccessPoint()
{
    const std::lock_guard lock(m_mutex);
    return m_wireless.link ? std::optional(beaconOf(*wantedAccessPoint())) : std::nullopt;
}

void Adapters::wake() const
{
    eventfd_write(m_calls, 1);
}

void Adapters::watch()
{
    std::unique_lock lock(m_mutex);
    while (!m_closing) {
        const std::vector<Event> events = takeEvents();
        const Clock::time_point deadline = std::min(m_attemptEnds, m_scanEnds);
        lock.unlock();
        for (const Event &event : events)
            m_listener.callback(m_listener.parameter, event.type, nullptr, event.value, event.result,
                                event.iface);
        waitForChange(deadline);
        lock.lock();
    }
}

void Adapters::waitForChange(Clock::time_point deadline) const
{
    pollfd sources[] = {{m_calls, POLLIN, 0}, {m_fileChanges, POLLIN, 0}, {m_kernelNews, POLLIN, 0}};
    const auto left = std::chrono::ceil<std::chrono::milliseconds>(deadline - Clock::now()).count();
    poll(sources, std::size(sources), deadline == never ? -1 : int(std::max<long>(0, left)));
    for (const pollfd &source : sources) {
        for (char bytes[4096]; source.revents && read(source.fd, bytes, sizeof bytes) > 0;) {
        }
    }
}

std::vector<Adapters::Event> Adapters::takeEvents()
{
    const NETAPP_IP_SETTINGS before = m_real.settings;
    m_real = RealInterface::read();
    m_surroundings = Surroundings::read();
    const bool newLease = std::memcmp(&before, &m_real.settings, sizeof before) != 0;

    std::vector<Event> events;
    const bool plugged = m_surroundings.cable && m_real.connected;
    if (std::exchange(m_wired.link, plugged) != plugged)
        events.push_back({NETAPP_CB_LINK, NETAPP_IFACE_WIRED, NETAPP_SUCCESS, plugged});
    followWireless(events);

    for (const NETAPP_IFACE iface : {NETAPP_IFACE_WIRED, NETAPP_IFACE_WIRELESS}) {
        Interface &adapter = interface(iface);
        const bool renewed = newLease && adapter.link && adapter.mode == NETAPP_IP_MODE_DYNAMIC;
        if (std::exchange(adapter.settingsUnreported, false) || renewed) {
            const bool done = adapter.link || adapter.mode == NETAPP_IP_MODE_OFF;
            events.push_back({NETAPP_CB_SETSETTINGS, iface, done ? NETAPP_SUCCESS : NETAPP_TIMEOUT});
        }
    }
    if (Clock::now() >= m_scanEnds) {
        m_scanEnds = Clock::now() + m_scanInterval;
        events.push_back({NETAPP_CB_SCAN_RESULTS, NETAPP_IFACE_WIRELESS});
    }
    return events;
}

void Adapters::followWireless(std::vector<Event> &events)
{
    if (m_attemptEnds != never && Clock::now() < m_attemptEnds)
        return;
    const bool attempted = std::exchange(m_attemptEnds, never) != never;
    const AccessPoint *point = wantedAccessPoint();
    const bool admitted = point && point->password == m_wanted->password;
    const bool changed = std::exchange(m_wireless.link, admitted) != admitted;

    if (attempted || (changed && admitted)) {
        events.push_back({NETAPP_CB_CONNECT, NETAPP_IFACE_WIRELESS,
                          admitted ? NETAPP_SUCCESS
                          : point  ? NETAPP_INCORRECT_PASSWORD
                                   : NETAPP_NOT_FOUND});
    } else if (changed) {
        events.push_back({NETAPP_CB_LINK, NETAPP_IFACE_WIRELESS, NETAPP_SUCCESS, NETAPP_LINK_DOWN});
    }
}

const AccessPoint *Adapters::wantedAccessPoint() const
{
    for (const AccessPoint &point : m_surroundings.accessPoints) {
        if (m_wanted && !point.off && point.ssid == m_wanted->ssid)
            return &point;
    }
    return nullptr;
}

} // namespace velmo::netapp
