#pragma once

#include "realinterface.h"
#include "surroundings.h"

#include <chrono>
#include <mutex>
#include <optional>
#include <thread>

namespace velmo::netapp {

/// The wired and the wireless adapter behind one handle. Calls only note what is wanted; a thread of its own
/// compares that with the surroundings whenever either changes, and reports the differences.
class Adapters {
public:
    explicit Adapters(const NETAPP_OPEN_SETTINGS &listener);
    ~Adapters();

    bool hasLink(NETAPP_IFACE iface);
    NETAPP_IP_SETTINGS settings(NETAPP_IFACE iface);
    void configure(NETAPP_IFACE iface, NETAPP_IP_MODE mode, const NETAPP_IP_SETTINGS &settings);

    void startScan(std::chrono::milliseconds interval, std::chrono::milliseconds duration);
    void stopScan();
    std::vector<NETAPP_WIFI_AP_INFO> scanResults();
    /// With nothing it disconnects.
    void connect(const std::optional<AccessPoint> &network);
    std::optional<NETAPP_WIFI_AP_INFO> connectedAccessPoint();

private:
    using Clock = std::chrono::steady_clock;
    static constexpr Clock::time_point never = Clock::time_point::max();

    struct Interface {
        bool link = false;
        NETAPP_IP_MODE mode = NETAPP_IP_MODE_OFF;
        NETAPP_IP_SETTINGS staticSettings{};
        bool settingsUnreported = false;
    };
    struct Event {
        NETAPP_CB_TYPE type;
        NETAPP_IFACE iface;
        NETAPP_RETCODE result = NETAPP_SUCCESS;
        unsigned value = 0;
    };

    void wake() const;
    void watch();
    void waitForChange(Clock::time_point deadline) const;
    // These four run with the lock held.
    std::vector<Event> takeEvents();
    void followWireless(std::vector<Event> &events);
    const AccessPoint *wantedAccessPoint() const;
    Interface &interface(NETAPP_IFACE iface) { return iface == NETAPP_IFACE_WIRED ? m_wired : m_wireless; }

    const NETAPP_OPEN_SETTINGS m_listener;
    /// They turn readable when a call wants something, when the surroundings change, and the real network.
    const int m_calls, m_fileChanges, m_kernelNews;

    std::mutex m_mutex;
    Surroundings m_surroundings;
    RealInterface m_real;
    Interface m_wired, m_wireless;
    std::optional<AccessPoint> m_wanted;
    Clock::time_point m_attemptEnds = never;
    Clock::time_point m_scanEnds = never;
    std::chrono::milliseconds m_scanInterval{};
    bool m_closing = false;
    std::thread m_thread;
};

} // namespace velmo::netapp
