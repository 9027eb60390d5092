// How the manager applies, stores and loads a configuration, and joins a Wi-Fi network.

#include "brcmnetworkmanager.h"

#include "accesspoints.h"
#include "settings/localsettings.h"

#include <basekit/logger.h>

#include <cstdlib>

namespace velmo {

namespace {

/// Marks a stored name that has one character for each byte, since no scan has run when it is loaded.
constexpr char listedKey[] = "ssidAsListed";

} // namespace

// Replaces the whole configuration, applies it and then stores it. The returned true says nothing
// about the connection: the outcome of joining a Wi-Fi network is handled later, in
// wirelessConnectComplete().
bool BrcmNetworkManager::setNetworkConfig(int iface, int addrType, QString ipAddr, QString mask,
                                          QString gateway, QString dns, QString ssid, QString password,
                                          WirelessAuthType authType)
{
    stopScan();
    // Forgets the failure of an earlier attempt, such as WrongPassword.
    m_wifiState = NoError;
    // Any other number selects neither interface, and applyNetworkSettings() then only shuts down
    // the one that was active.
    m_activeIface = iface == WiredIface      ? NETAPP_IFACE_WIRED
                    : iface == WirelessIface ? NETAPP_IFACE_WIRELESS
                                             : NETAPP_IFACE_MAX;
    m_ipMode = addrType == DynamicIp  ? NETAPP_IP_MODE_DYNAMIC
               : addrType == StaticIp ? NETAPP_IP_MODE_STATIC
                                      : NETAPP_IP_MODE_OFF;
    logDebug() << "translated interface from" << iface << "to" << int(m_activeIface);
    logDebug() << "translated addr from" << addrType << "to" << int(m_ipMode);

    const auto number = [](const QString &address) { return NetAppAtoN(address.toUtf8()); };
    // Filled by position, so address, mask, gateway and DNS server must stay in the order of the
    // library's struct.
    m_ipSettings = {{}, number(ipAddr), number(mask), number(gateway), number(dns), 0};
    m_ssid = ssid;
    m_password = password;
    // An unknown type becomes automatic detection.
    m_security = toNetappSecurityType(authType);

    applyNetworkSettings();
    // Stores the caller's values, not the library's, so that loadNetworkConfig() can pass them
    // through this method again.
    saveNetworkConfig({{"iface", iface},
                       {"ipAddrType", addrType},
                       {"ipAddr", ipAddr},
                       {"mask", mask},
                       {"gateway", gateway},
                       {"dns", dns},
                       {"ssid", ssid},
                       {"password", password},
                       {"security", int(authType)}});
    return true;
}

void BrcmNetworkManager::saveNetworkConfig(QVariantMap config)
{
    // Keeps the origin of the name with it. After a restart m_listedNames would otherwise not know
    // the name, and its bytes would be sent in the wrong encoding.
    if (m_listedNames.contains(m_ssid))
        config[listedKey] = true;
    m_settings.setNetworkConfig(config);
    m_settings.save();
    emit networkStatusChanged();
}

// Ends in setNetworkConfig(), so loading also applies the configuration and writes it back to the
// settings.
void BrcmNetworkManager::loadNetworkConfig()
{
    QVariantMap config = m_settings.getNetworkConfig();
    // With nothing stored, the wired interface is chosen; the missing entries read as 0 or as
    // empty text.
    if (config.isEmpty())
        config["iface"] = int(WiredIface);
    const auto text = [&](const char *key) { return config[key].toString(); };
    // Has to precede setNetworkConfig(), which looks the name up in m_listedNames both when it
    // joins the network and when it saves the mark again.
    if (config[listedKey].toBool())
        m_listedNames << text("ssid");
    setNetworkConfig(config["iface"].toInt(), config["ipAddrType"].toInt(), text("ipAddr"), text("mask"),
                     text("gateway"), text("dns"), text("ssid"), text("password"),
                     WirelessAuthType(config["security"].toInt()));
}

void BrcmNetworkManager::applyNetworkSettings()
{
    logInfo() << "apply network settings";
    // At the start it isn't up yet, and what already plays from a server goes on.
    if (m_networkState)
        setNetworkState(false);

    const bool wired = m_activeIface == NETAPP_IFACE_WIRED, wireless = m_activeIface == NETAPP_IFACE_WIRELESS;
    // exchange() stores the new state and returns the old one, so the block runs only on leaving
    // the wired interface: from wired to wireless it runs, from wired to wired it doesn't.
    if (std::exchange(m_wiredActive, wired) && !wired) {
        logInfo() << "disabling wired interface";
        configIface(NETAPP_IFACE_WIRED, NETAPP_IP_MODE_OFF);
        // Removes the IPv4 address from eth0 in the system as well. The status is ignored, so a
        // failure doesn't hold up the switch to the other interface.
        [[maybe_unused]] const int status = std::system("/sbin/ifconfig eth0 0.0.0.0");
    }
    // The same test for leaving Wi-Fi. Here the access point is released first, while the
    // interface is still configured.
    if (std::exchange(m_wirelessActive, wireless) && !wireless) {
        logInfo() << "disconnecting from wireless";
        stopScan();
        logInfo() << "calling NetAppWiFiDisconnect(hNetApp);";
        NetAppWiFiDisconnect(hNetApp);
        logInfo() << "disabling wireless interface";
        configIface(NETAPP_IFACE_WIRELESS, NETAPP_IP_MODE_OFF);
    }

    // Reached after the interface being left is switched off, so a change never configures the new
    // one first.
    if (wired) {
        logInfo() << "active interface is 'wired'";
        logInfo() << "calling NetAppGetLinkState(hNetApp, NETAPP_IFACE_WIRED, &linkState)";
        // Starts as down: if the query fails without setting it, the interface is brought up all
        // the same.
        NETAPP_LINK_STATE link = NETAPP_LINK_DOWN;
        const int result = NetAppGetLinkState(hNetApp, NETAPP_IFACE_WIRED, &link);
        logInfo() << "NetAppGetLinkState rc" << result << "link state" << int(link);
        if (link == NETAPP_LINK_DOWN) {
            logInfo() << "link is down, set to 'up'";
            logInfo() << "calling NetAppSetIfaceUp(hNetApp, NETAPP_IFACE_WIRED, true)";
            NetAppSetIfaceUp(hNetApp, NETAPP_IFACE_WIRED, true);
        }
        logInfo() << "configuring ip";
        configIface(NETAPP_IFACE_WIRED, m_ipMode, m_ipSettings);
    } else if (wireless) {
        logInfo() << "connecting to wireless access point";
        // Only starts the joining. The interface gets its address in onWifiConnected(), not here.
        connectToWireless();
    }
}

// The settings count in static mode only; in the others the library gets a null pointer. A failure
// is logged and not reported to the caller.
void BrcmNetworkManager::configIface(NETAPP_IFACE iface, NETAPP_IP_MODE mode,
                                     const NETAPP_IP_SETTINGS &settings)
{
    m_networkConfigured = true;
    logInfo() << "set interface" << int(iface) << ", addr mode" << int(mode);
    const bool isStatic = mode == NETAPP_IP_MODE_STATIC;
    logInfo() << "calling NetAppSetNetworkSettings(hNetApp, iface, mode,"
              << (isStatic ? "&settings)" : "NULL)");
    if (const int result = NetAppSetNetworkSettings(hNetApp, iface, mode, isStatic ? &settings : nullptr))
        logError() << (isStatic ? "unable to configure interface" : "failed to configure interface")
                   << result;
    logInfo() << "after interface configuration";
}

void BrcmNetworkManager::connectToWireless()
{
    // Zeroed, so the fields that aren't filled in below, such as the channel, are 0.
    NETAPP_WIFI_AP_INFO point{};
    // A name from the scan list has one character per byte, and Latin-1 restores those bytes; any
    // other name is sent as UTF-8. For the bytes C3 A9, listed as two characters, toUtf8() would
    // give four bytes and match no such network. qstrncpy() cuts an overlong name and always ends
    // it with a zero.
    qstrncpy(point.ssid, m_listedNames.contains(m_ssid) ? m_ssid.toLatin1() : m_ssid.toUtf8(),
             sizeof point.ssid);
    qstrncpy(point.password, m_password.toUtf8(), sizeof point.password);
    point.security = m_security;
    // Logs whether there is a password, never the password itself.
    logInfo() << "associate to AP with SSID" << m_ssid << (m_password.isEmpty() ? "without" : "with")
              << "a password, security" << int(m_security);
    logInfo() << "calling NetAppWiFiConnect(hNetApp, &tApInfo)";
    NetAppWiFiConnect(hNetApp, &point);
}

void BrcmNetworkManager::wirelessConnectComplete(NETAPP_IFACE iface, NETAPP_RETCODE result)
{
    logInfo() << "Received NETAPP_CB_CONNECT result code" << int(result) << int(iface) << int(m_activeIface);
    // A late result must not touch the state once another interface is active: a failed join would
    // otherwise mark a working wired network as down.
    if (iface != NETAPP_IFACE_WIRELESS || m_activeIface != NETAPP_IFACE_WIRELESS)
        return;
    if (result == NETAPP_SUCCESS) {
        m_wifiState = NoError;
        emit wifiConnected();
        return;
    }
    logInfo() << "network down";
    // The library's complaint about an invalid parameter is also shown as a wrong password; every
    // other failure is a general one.
    const bool refused = result == NETAPP_INVALID_PARAMETER || result == NETAPP_INCORRECT_PASSWORD;
    // Set before the network state changes, so that whoever reacts to the change already finds the
    // reason.
    m_wifiState = refused ? WrongPassword : GeneralFailure;
    setNetworkState(false);
}

/// Wi-Fi always takes its address from the network.
void BrcmNetworkManager::onWifiConnected()
{
    logInfo() << "m_activeIface == NETAPP_IFACE_WIRELESS" << (m_activeIface == NETAPP_IFACE_WIRELESS);
    // Checks again, so that Wi-Fi isn't configured if another interface has been selected since
    // the join. The chosen m_ipMode plays no part here.
    if (m_activeIface == NETAPP_IFACE_WIRELESS)
        configIface(NETAPP_IFACE_WIRELESS, NETAPP_IP_MODE_DYNAMIC);
}

} // namespace velmo
