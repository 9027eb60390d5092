// The manager's start, the library's events, the status and the scan.

#include "brcmnetworkmanager.h"

#include "accesspoints.h"

#include <basekit/logger.h>

#include <QTimer>

namespace velmo {

BrcmNetworkManager::BrcmNetworkManager(LocalSettings &settings, QObject *parent)
    : NetworkManager(parent), m_settings(settings)
{
    // Both slots are connected before the library opens, so no early event is missed. Because they
    // are connected here, ahead of outside listeners, refreshIpStatus() has already fetched the
    // new addresses when a later-connected slot hears networkUp on this thread.
    connect(this, &BrcmNetworkManager::wifiConnected, this, &BrcmNetworkManager::onWifiConnected);
    connect(this, &NetworkManager::networkUp, this, &BrcmNetworkManager::refreshIpStatus);

    // The library hands this pointer back with its events; that is how the static callback finds
    // its object.
    const NETAPP_OPEN_SETTINGS open{netappStaticCallback, this};
    NETAPP_INIT_SETTINGS initSettings;
    NETAPP_SETTINGS netappSettings;
    // Both structures start uninitialised, so the library must fill in its defaults before they
    // are passed to NetAppOpen().
    NetAppGetDefaultInitSettings(&initSettings);
    NetAppGetDefaultSettings(&netappSettings);
    const int result = NetAppOpen(&hNetApp, &open, &initSettings, &netappSettings);
    logInfo() << "NetAppOpen" << result;
    if (result != NETAPP_SUCCESS)
        logError() << "failed to init broadcom netapp (error" << result << ")";
    // With the manager as the timer's context, init() is not called if the manager is destroyed
    // within that second.
    QTimer::singleShot(std::chrono::seconds(1), this, &BrcmNetworkManager::init);
}

BrcmNetworkManager::~BrcmNetworkManager()
{
    NetAppClose(hNetApp);
}

void BrcmNetworkManager::init()
{
    logInfo() << "calling NetAppGetIfaceInfo(hNetApp, &ifaceInfo, &listLength)";
    // Null and zero are the values for a failed call that writes nothing: the loop then does no
    // round and free() ignores the null.
    NETAPP_IFACE_INFO *list = nullptr;
    uint32_t count = 0;
    if (NetAppGetIfaceInfo(hNetApp, &list, &count) != NETAPP_SUCCESS)
        logError() << "unable to obtain interfaces list";
    else
        logInfo() << "obtained interfaces list (" << count << ")";
    // Wired and wireless are both queried, not just the active one, since the two MAC address
    // properties read from these records whichever interface is in use.
    for (uint32_t i = 0; i < count; ++i) {
        if (!list[i].present)
            logDebug() << "intf" << int(list[i].iface) << "not present";
        else if (statusOf(list[i].iface))
            getNetworkStatus(list[i].iface);
        else
            logError() << "unknown interface type" << int(list[i].iface);
    }
    free(list);

    // The configuration is loaded last, when the status records have been filled and the access
    // point list is empty.
    m_accessPoints.clear();
    loadNetworkConfig();
}

// Moves an event to the manager's thread: the lambda runs at once if the library calls on that
// thread, and is queued otherwise. A queued call is dropped if the manager dies first. The lambda
// copies the pointer in data but not what it points to, so the handler may print that address but
// must not read through it.
void BrcmNetworkManager::netappStaticCallback(void *parameter, NETAPP_CB_TYPE type, const void *data,
                                              unsigned value, NETAPP_RETCODE result, NETAPP_IFACE iface)
{
    auto *manager = static_cast<BrcmNetworkManager *>(parameter);
    QMetaObject::invokeMethod(manager, [=] { manager->netappCallback(type, data, value, result, iface); });
}

// Hands the event to its handler. A link event carries its state in value, while the other handled
// types report through result.
void BrcmNetworkManager::netappCallback(NETAPP_CB_TYPE type, const void *data, unsigned value,
                                        NETAPP_RETCODE result, NETAPP_IFACE iface)
{
    logInfo() << "netapp callback - callback type" << int(type) << "callback result" << int(result)
              << "callback interface" << int(iface);
    switch (type) {
    case NETAPP_CB_LINK:
        return linkStateChanged(iface, NETAPP_LINK_STATE(value));
    case NETAPP_CB_CONNECT:
        return wirelessConnectComplete(iface, result);
    case NETAPP_CB_SCAN_RESULTS:
        return readScanResults(result);
    case NETAPP_CB_FETCHED_APINFO:
        logInfo() << "Received NETAPP_CB_FETCHED_APINFO, result =" << int(result);
        return;
    case NETAPP_CB_SETSETTINGS:
        return settingsApplied(iface, result);
    }
    logInfo() << "unhandled cb type" << data << value << int(result) << int(iface);
}

// Turns a link event into a change of the network state, for the active interface only: a cable
// pulled out while Wi-Fi is active is logged and goes no further. While an address is being
// acquired, the last known state stays as it is.
void BrcmNetworkManager::linkStateChanged(NETAPP_IFACE iface, NETAPP_LINK_STATE state)
{
    const bool up = state == NETAPP_LINK_UP, down = state == NETAPP_LINK_DOWN;
    logInfo() << "iface" << int(iface) << ",iface state"
              << (up     ? "up"
                  : down ? "down"
                         : "acquiring")
              << ",is active iface?" << (iface == m_activeIface);
    if (iface != m_activeIface)
        return;
    if (up || down) {
        logInfo() << (up ? "emit networkUp" : "emit networkDown");
        setNetworkState(up);
    } else if (state == NETAPP_LINK_ACQUIRING) {
        emit ifaceAcquiring();
    }
}

// Takes the outcome of applying settings as the new network state, with three exceptions: another
// interface, a success while m_networkConfigured is false, and a cancelled request leave the state
// alone. A failure on the active interface reports networkDown whether or not the network is
// configured.
void BrcmNetworkManager::settingsApplied(NETAPP_IFACE iface, NETAPP_RETCODE result)
{
    logInfo() << "got NETAPP_CB_SETSETTINGS for iface" << int(iface) << "result " << int(result)
              << "network configured" << m_networkConfigured;
    if (iface != m_activeIface)
        logInfo() << "not the active iface, ignore";
    else if (result == NETAPP_SUCCESS && !m_networkConfigured)
        logInfo() << "network not configured, doing nothing";
    else if (result != NETAPP_CANCELED)
        setNetworkState(result == NETAPP_SUCCESS);
}

// The state is stored before the signal goes out, so that a slot calling readNetworkState() sees
// the new value. The signal is sent even when the state is the same as before.
void BrcmNetworkManager::setNetworkState(bool up)
{
    m_networkState = up;
    if (up)
        emit networkUp();
    else
        emit networkDown();
}

// Maps an interface to the record that holds its last fetched settings. Callers must expect null,
// the result for an interface that is neither wired nor wireless.
NETAPP_IP_SETTINGS *BrcmNetworkManager::statusOf(NETAPP_IFACE iface)
{
    return iface == NETAPP_IFACE_WIRED      ? &m_wiredStatus
           : iface == NETAPP_IFACE_WIRELESS ? &m_wirelessStatus
                                            : nullptr;
}

// Formats one address of the active interface, with the member pointer choosing the field. A zero
// address counts as missing and gives the fallback: readIpv4Addr() then shows "N/A", while
// readMask() returns a null string.
QString BrcmNetworkManager::statusText(NETAPP_IPV4_ADDR NETAPP_IP_SETTINGS::*member, const QString &none)
{
    const NETAPP_IP_SETTINGS *status = statusOf(m_activeIface);
    return status && status->*member ? NetAppNtoA(status->*member) : none;
}

// Fetches the settings of one interface into its record, from which the address properties are
// read. The signal follows a failed query too, so it tells listeners to read again, not that
// something has changed.
void BrcmNetworkManager::getNetworkStatus(NETAPP_IFACE iface)
{
    logInfo() << "get network status for iface" << int(iface);
    if (!statusOf(iface)) {
        logError() << "unknown iface" << int(iface);
        return;
    }
    logInfo() << "calling NetAppGetNetworkSettings(hNetApp, iface, ipSettings)";
    if (NetAppGetNetworkSettings(hNetApp, iface, statusOf(iface)) != NETAPP_SUCCESS)
        logError() << "unable to get network status for iface" << int(iface);
    emit networkStatusChanged();
    logInfo() << "get network status for iface" << int(iface);
}

NetworkManager::InterfaceType BrcmNetworkManager::readConfiguredInterface()
{
    return m_activeIface == NETAPP_IFACE_WIRED      ? WiredIface
           : m_activeIface == NETAPP_IFACE_WIRELESS ? WirelessIface
                                                    : NoneIface;
}

NetworkManager::IpAddrType BrcmNetworkManager::readIpAddrType()
{
    return m_ipMode == NETAPP_IP_MODE_STATIC    ? StaticIp
           : m_ipMode == NETAPP_IP_MODE_DYNAMIC ? DynamicIp
                                                : NoIp;
}

// Asks the library at each read instead of using a stored value. A signal level of 3 becomes 75;
// without a connected access point, or on an error, the result is 0.
int BrcmNetworkManager::readSignalStrength()
{
    logInfo() << "calling NetAppWiFiGetConnectedApInfo(hNetApp, &apInfo)";
    NETAPP_WIFI_AP_INFO point;
    return NetAppWiFiGetConnectedApInfo(hNetApp, &point) == NETAPP_SUCCESS ? point.signalLevel * 25 : 0;
}

void BrcmNetworkManager::startScan()
{
    logInfo() << "about to start scanning (" << m_scanning << ")";
    // The exchange sets the flag and returns its old value, so a second start during a scan does
    // not reach the library.
    if (std::exchange(m_scanning, true))
        return;
    logInfo() << "calling NetAppWiFiStartScan(hNetApp, 4000, 200);";
    const int result = NetAppWiFiStartScan(hNetApp, 4000, 200);
    logInfo() << "scanning started (" << result << ")";
}

void BrcmNetworkManager::stopScan()
{
    logInfo() << "about to stop scanning (" << m_scanning << ")";
    // The flag is cleared before the library is told to stop, so results that still arrive are
    // dropped by readScanResults().
    if (!std::exchange(m_scanning, false))
        return;
    logInfo() << "calling NetAppWiFiStopScan(hNetApp);";
    const int result = NetAppWiFiStopScan(hNetApp);
    logInfo() << "scanning stopped(" << result << ")";
}

void BrcmNetworkManager::readScanResults(NETAPP_RETCODE result)
{
    logInfo() << "Received NETAPP_CB_SCAN_RESULTS, result =" << int(result);
    logInfo() << "calling NetAppWiFiGetScanResults(hNetApp, &apInfoList, &ulCount) == NETAPP_SUCCESS)";
    NETAPP_WIFI_AP_INFO *records = nullptr;
    uint32_t count = 0;
    // The order matters: the library is asked for records only while a scan is wanted and the
    // event reports success. Otherwise the previous list stays and scanComplete() is not emitted.
    if (!m_scanning || result != NETAPP_SUCCESS ||
        NetAppWiFiGetScanResults(hNetApp, &records, &count) != NETAPP_SUCCESS) {
        logInfo() << "no scan results, result" << int(result);
        return;
    }
    logInfo() << "Received" << count << "access points";
    // The list is built before the records are freed, as it is made from them.
    m_accessPoints = listAccessPoints(records, count);
    free(records);

    for (const QVariant &point : qAsConst(m_accessPoints)) {
        // The two encodings agree only for pure ASCII. A byte such as 0xE9 stands in the name as
        // one character, which is two bytes in UTF-8 but one in Latin-1, so that name is
        // remembered. The set ignores repeats, and this loop only adds to it.
        if (const QString ssid = point.toMap()["ssid"].toString(); ssid.toUtf8() != ssid.toLatin1())
            m_listedNames << ssid;
    }
    emit scanComplete();
}

} // namespace velmo

#include "moc_brcmnetworkmanager.cpp"
