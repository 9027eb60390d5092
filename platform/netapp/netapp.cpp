#include "adapters.h"

#include <arpa/inet.h>
#include <cstring>
#include <map>

using velmo::netapp::AccessPoint;
using velmo::netapp::Adapters;

namespace {

std::mutex handlesMutex;
/// Handles are numbers that are never given out twice.
std::map<NETAPP_HANDLE, std::unique_ptr<Adapters>> handles;
uintptr_t lastHandle = 0;

/// Refuses a stale handle, and wrong arguments. A call that answers nothing has succeeded.
template <typename Call>
NETAPP_RETCODE with(NETAPP_HANDLE handle, bool argumentsFit, Call call)
{
    const std::lock_guard lock(handlesMutex);
    const auto entry = handles.find(handle);
    if (entry == handles.end())
        return NETAPP_NULL_PTR;
    if (!argumentsFit)
        return NETAPP_INVALID_PARAMETER;
    if constexpr (std::is_void_v<decltype(call(*entry->second))>) {
        call(*entry->second);
        return NETAPP_SUCCESS;
    } else {
        return call(*entry->second);
    }
}

bool exists(NETAPP_IFACE iface)
{
    return iface == NETAPP_IFACE_WIRED || iface == NETAPP_IFACE_WIRELESS;
}

template <typename Record>
void handOut(const std::vector<Record> &records, Record **list, uint32_t *count)
{
    *list = static_cast<Record *>(std::calloc(records.size() + 1, sizeof(Record)));
    *count = uint32_t(records.size());
    std::copy(records.begin(), records.end(), *list);
}

template <size_t size>
std::string textOf(const char (&field)[size])
{
    return {field, strnlen(field, size)};
}

} // namespace

NETAPP_RETCODE NetAppGetDefaultInitSettings(NETAPP_INIT_SETTINGS *settings)
{
    return settings ? NETAPP_SUCCESS : NETAPP_NULL_PTR;
}

NETAPP_RETCODE NetAppGetDefaultSettings(NETAPP_SETTINGS *settings)
{
    return settings ? NETAPP_SUCCESS : NETAPP_NULL_PTR;
}

NETAPP_RETCODE NetAppOpen(NETAPP_HANDLE *handle, const NETAPP_OPEN_SETTINGS *open,
                          const NETAPP_INIT_SETTINGS *, const NETAPP_SETTINGS *)
{
    if (!handle || !open || !open->callback)
        return NETAPP_NULL_PTR;
    const std::lock_guard lock(handlesMutex);
    *handle = reinterpret_cast<NETAPP_HANDLE>(++lastHandle);
    handles[*handle] = std::make_unique<Adapters>(*open);
    return NETAPP_SUCCESS;
}

NETAPP_RETCODE NetAppClose(NETAPP_HANDLE handle)
{
    std::unique_lock lock(handlesMutex);
    const auto closed = handles.extract(handle);
    lock.unlock(); // The callback that it waits for may call.
    return closed ? NETAPP_SUCCESS : NETAPP_NULL_PTR;
}

NETAPP_RETCODE NetAppGetIfaceInfo(NETAPP_HANDLE handle, NETAPP_IFACE_INFO **list, uint32_t *count)
{
    return with(handle, list && count, [=](Adapters &) {
        handOut({{NETAPP_IFACE_WIRED, true}, {NETAPP_IFACE_WIRELESS, true}}, list, count);
    });
}

NETAPP_RETCODE NetAppGetNetworkSettings(NETAPP_HANDLE handle, NETAPP_IFACE iface,
                                        NETAPP_IP_SETTINGS *settings)
{
    return with(handle, exists(iface) && settings,
                [=](Adapters &adapters) { *settings = adapters.settings(iface); });
}

NETAPP_RETCODE NetAppSetNetworkSettings(NETAPP_HANDLE handle, NETAPP_IFACE iface, NETAPP_IP_MODE mode,
                                        const NETAPP_IP_SETTINGS *settings)
{
    return with(handle, exists(iface) && (settings || mode != NETAPP_IP_MODE_STATIC),
                [=](Adapters &adapters) {
                    adapters.configure(iface, mode, settings ? *settings : NETAPP_IP_SETTINGS{});
                });
}

NETAPP_RETCODE NetAppGetLinkState(NETAPP_HANDLE handle, NETAPP_IFACE iface, NETAPP_LINK_STATE *state)
{
    return with(handle, exists(iface) && state, [=](Adapters &adapters) {
        *state = adapters.hasLink(iface) ? NETAPP_LINK_UP : NETAPP_LINK_DOWN;
    });
}

NETAPP_RETCODE NetAppSetIfaceUp(NETAPP_HANDLE handle, NETAPP_IFACE iface, bool up)
{
    // The PC's interface is always raised, and not the box's to lower.
    return with(handle, exists(iface), [=](Adapters &) { return up ? NETAPP_SUCCESS : NETAPP_FAILURE; });
}

NETAPP_RETCODE NetAppWiFiStartScan(NETAPP_HANDLE handle, int intervalMs, int scanMs)
{
    return with(handle, intervalMs > 0 && scanMs >= 0, [=](Adapters &adapters) {
        adapters.startScan(std::chrono::milliseconds(intervalMs), std::chrono::milliseconds(scanMs));
    });
}

NETAPP_RETCODE NetAppWiFiStopScan(NETAPP_HANDLE handle)
{
    return with(handle, true, [](Adapters &adapters) { adapters.stopScan(); });
}

NETAPP_RETCODE NetAppWiFiGetScanResults(NETAPP_HANDLE handle, NETAPP_WIFI_AP_INFO **list, uint32_t *count)
{
    return with(handle, list && count,
                [=](Adapters &adapters) { handOut(adapters.scanResults(), list, count); });
}

NETAPP_RETCODE NetAppWiFiGetConnectedApInfo(NETAPP_HANDLE handle, NETAPP_WIFI_AP_INFO *info)
{
    return with(handle, info, [=](Adapters &adapters) {
        const auto connected = adapters.connectedAccessPoint();
        *info = connected.value_or(NETAPP_WIFI_AP_INFO{});
        return connected ? NETAPP_SUCCESS : NETAPP_NOT_FOUND;
    });
}

NETAPP_RETCODE NetAppWiFiConnect(NETAPP_HANDLE handle, const NETAPP_WIFI_AP_INFO *info)
{
    return with(handle, info, [=](Adapters &adapters) {
        const bool open = info->security == NETAPP_WIFI_SECURITY_NONE;
        adapters.connect(AccessPoint{textOf(info->ssid), open ? "" : textOf(info->password)});
    });
}

NETAPP_RETCODE NetAppWiFiDisconnect(NETAPP_HANDLE handle)
{
    return with(handle, true, [](Adapters &adapters) { adapters.connect({}); });
}

NETAPP_IPV4_ADDR NetAppAtoN(const char *text)
{
    in_addr address{};
    return text && inet_pton(AF_INET, text, &address) == 1 ? address.s_addr : 0;
}

const char *NetAppNtoA(NETAPP_IPV4_ADDR address)
{
    thread_local char text[INET_ADDRSTRLEN];
    return inet_ntop(AF_INET, &address, text, sizeof text);
}
