#pragma once

/// The box's Ethernet and Wi-Fi. On a PC it reads the real wired interface and only pretends to change it;
/// the cable and the access points are what `tvctl cable` and `tvctl wifi` say. Any thread may call.

#include <cstdint>

enum NETAPP_RETCODE : int {
    NETAPP_SUCCESS = 0,
    NETAPP_FAILURE = 1,
    NETAPP_INVALID_PARAMETER = 2,
    NETAPP_NULL_PTR = 3,
    NETAPP_TIMEOUT = 7,
    NETAPP_NOT_FOUND = 8,
    NETAPP_CANCELED = 9,
    NETAPP_INCORRECT_PASSWORD = 12,
};
enum NETAPP_IFACE : int { NETAPP_IFACE_WIRED = 0, NETAPP_IFACE_WIRELESS = 8, NETAPP_IFACE_MAX = 12 };
enum NETAPP_IP_MODE : int { NETAPP_IP_MODE_OFF, NETAPP_IP_MODE_STATIC, NETAPP_IP_MODE_DYNAMIC };
enum NETAPP_LINK_STATE : int { NETAPP_LINK_DOWN, NETAPP_LINK_UP, NETAPP_LINK_ACQUIRING };
enum NETAPP_WIFI_SECURITY : int {
    NETAPP_WIFI_SECURITY_INVALID,
    NETAPP_WIFI_SECURITY_AUTO_DETECT,
    NETAPP_WIFI_SECURITY_NONE,
    NETAPP_WIFI_SECURITY_WEP,
    NETAPP_WIFI_SECURITY_WPA_PSK_AES,
    NETAPP_WIFI_SECURITY_WPA_PSK_TKIP,
    NETAPP_WIFI_SECURITY_WPA2_PSK_AES,
    NETAPP_WIFI_SECURITY_WPA2_PSK_TKIP,
};
enum NETAPP_CB_TYPE : int {
    /// Its value is a NETAPP_LINK_STATE.
    NETAPP_CB_LINK = 1,
    NETAPP_CB_CONNECT = 2,
    NETAPP_CB_SCAN_RESULTS = 8,
    NETAPP_CB_FETCHED_APINFO = 10,
    NETAPP_CB_SETSETTINGS = 12,
};

/// In network byte order; 0 is no address.
using NETAPP_IPV4_ADDR = uint32_t;

struct NETAPP_IP_SETTINGS {
    char mac[20];
    NETAPP_IPV4_ADDR address, mask, gateway, primaryDns, secondaryDns;
};

struct NETAPP_WIFI_AP_INFO {
    /// Bytes, in no particular encoding; empty for a hidden network.
    char ssid[33];
    char bssid[18];
    char password[65];
    /// From 0 to 4.
    int signalLevel;
    /// 1 is 802.11a, 2 b, 4 g and 8 n.
    unsigned modes;
    NETAPP_WIFI_SECURITY security;
    bool adHoc, wps;
    int channel, rate, noise;
};

struct NETAPP_IFACE_INFO {
    NETAPP_IFACE iface;
    bool present;
};

/// Comes on a thread of the library's own.
using NETAPP_CALLBACK = void (*)(void *parameter, NETAPP_CB_TYPE type, const void *data, unsigned value,
                                 NETAPP_RETCODE result, NETAPP_IFACE iface);
struct NETAPP_OPEN_SETTINGS {
    NETAPP_CALLBACK callback;
    void *parameter;
};
/// These two tune the real adapters, and mean nothing here.
struct NETAPP_INIT_SETTINGS {};
struct NETAPP_SETTINGS {};

using NETAPP_HANDLE = struct NetAppInstance *;

NETAPP_RETCODE NetAppGetDefaultInitSettings(NETAPP_INIT_SETTINGS *settings);
NETAPP_RETCODE NetAppGetDefaultSettings(NETAPP_SETTINGS *settings);
NETAPP_RETCODE NetAppOpen(NETAPP_HANDLE *handle, const NETAPP_OPEN_SETTINGS *open,
                          const NETAPP_INIT_SETTINGS *init, const NETAPP_SETTINGS *settings);
/// Waits for a running callback, and none follows. Not from the callback.
NETAPP_RETCODE NetAppClose(NETAPP_HANDLE handle);

/// The caller frees the list with free().
NETAPP_RETCODE NetAppGetIfaceInfo(NETAPP_HANDLE handle, NETAPP_IFACE_INFO **list, uint32_t *count);
NETAPP_RETCODE NetAppGetNetworkSettings(NETAPP_HANDLE handle, NETAPP_IFACE iface,
                                        NETAPP_IP_SETTINGS *settings);
/// The settings count in the static mode only. NETAPP_CB_SETSETTINGS follows, and fails without a link.
NETAPP_RETCODE NetAppSetNetworkSettings(NETAPP_HANDLE handle, NETAPP_IFACE iface, NETAPP_IP_MODE mode,
                                        const NETAPP_IP_SETTINGS *settings);
NETAPP_RETCODE NetAppGetLinkState(NETAPP_HANDLE handle, NETAPP_IFACE iface, NETAPP_LINK_STATE *state);
NETAPP_RETCODE NetAppSetIfaceUp(NETAPP_HANDLE handle, NETAPP_IFACE iface, bool up);

/// NETAPP_CB_SCAN_RESULTS follows after scanMs, and then every intervalMs.
NETAPP_RETCODE NetAppWiFiStartScan(NETAPP_HANDLE handle, int intervalMs, int scanMs);
NETAPP_RETCODE NetAppWiFiStopScan(NETAPP_HANDLE handle);
/// The caller frees the list with free().
NETAPP_RETCODE NetAppWiFiGetScanResults(NETAPP_HANDLE handle, NETAPP_WIFI_AP_INFO **list, uint32_t *count);
NETAPP_RETCODE NetAppWiFiGetConnectedApInfo(NETAPP_HANDLE handle, NETAPP_WIFI_AP_INFO *info);
/// NETAPP_CB_CONNECT follows. Until the next connect or disconnect the adapter holds on to that network:
/// whenever it comes within reach, NETAPP_CB_CONNECT reports success again.
NETAPP_RETCODE NetAppWiFiConnect(NETAPP_HANDLE handle, const NETAPP_WIFI_AP_INFO *info);
NETAPP_RETCODE NetAppWiFiDisconnect(NETAPP_HANDLE handle);

NETAPP_IPV4_ADDR NetAppAtoN(const char *text);
/// Valid until the thread's next call.
const char *NetAppNtoA(NETAPP_IPV4_ADDR address);
