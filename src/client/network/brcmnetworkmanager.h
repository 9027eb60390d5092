#pragma once

#include "networkmanager.h"

#include <netapp/netapp.h>

#include <QSet>

namespace velmo {

class LocalSettings;

/// The box's network manager, over the NetApp library. A second after its start it applies the stored
/// configuration. The library's events come to the GUI thread as values, so nothing here needs a lock.
class BrcmNetworkManager : public NetworkManager {
    Q_OBJECT

public:
    explicit BrcmNetworkManager(LocalSettings &settings, QObject *parent = nullptr);
    ~BrcmNetworkManager() override;

    /// The name of a listed access point leads back to its bytes; any other is sent as UTF-8.
    bool setNetworkConfig(int iface, int addrType, QString ipAddr, QString mask, QString gateway, QString dns,
                          QString ssid, QString password, WirelessAuthType authType) override;
    void startScan() override;
    void stopScan() override;

    bool readNetworkState() override { return m_networkState; }
    InterfaceType readConfiguredInterface() override;
    IpAddrType readIpAddrType() override;
    QString readEthernetMacAddr() override { return m_wiredStatus.mac; }
    QString readWifiMacAddr() override { return m_wirelessStatus.mac; }
    QString readIpv4Addr() override { return statusText(&NETAPP_IP_SETTINGS::address, tr("N/A")); }
    QString readMask() override { return statusText(&NETAPP_IP_SETTINGS::mask); }
    QString readSsid() override { return m_ssid; }
    QString readGateway() override { return statusText(&NETAPP_IP_SETTINGS::gateway); }
    QString readPrimaryNameserver() override { return statusText(&NETAPP_IP_SETTINGS::primaryDns); }
    QString readSecondaryNameserver() override { return statusText(&NETAPP_IP_SETTINGS::secondaryDns); }
    int readSignalStrength() override;
    QVariantList readAccessPoints() override { return m_accessPoints; }
    int readWifiState() override { return m_wifiState; }

signals:
    void wifiConnected();
    void ifaceAcquiring();

private:
    void init();
    static void netappStaticCallback(void *parameter, NETAPP_CB_TYPE type, const void *data, unsigned value,
                                     NETAPP_RETCODE result, NETAPP_IFACE iface);
    void netappCallback(NETAPP_CB_TYPE type, const void *data, unsigned value, NETAPP_RETCODE result,
                        NETAPP_IFACE iface);
    void linkStateChanged(NETAPP_IFACE iface, NETAPP_LINK_STATE state);
    void settingsApplied(NETAPP_IFACE iface, NETAPP_RETCODE result);
    void setNetworkState(bool up);
    void readScanResults(NETAPP_RETCODE result);

    NETAPP_IP_SETTINGS *statusOf(NETAPP_IFACE iface);
    QString statusText(NETAPP_IPV4_ADDR NETAPP_IP_SETTINGS::*member, const QString &none = {});
    void getNetworkStatus(NETAPP_IFACE iface);
    void refreshIpStatus() { getNetworkStatus(m_activeIface); }

    // In brcmnetworkconfig.cpp.
    void loadNetworkConfig();
    void saveNetworkConfig(QVariantMap config);
    void applyNetworkSettings();
    void configIface(NETAPP_IFACE iface, NETAPP_IP_MODE mode, const NETAPP_IP_SETTINGS &settings = {});
    void connectToWireless();
    void wirelessConnectComplete(NETAPP_IFACE iface, NETAPP_RETCODE result);
    void onWifiConnected();

    LocalSettings &m_settings;
    NETAPP_HANDLE hNetApp = nullptr;

    NETAPP_IFACE m_activeIface = NETAPP_IFACE_MAX;
    NETAPP_IP_SETTINGS m_ipSettings{};
    QString m_ssid;
    QString m_password;
    NETAPP_IP_MODE m_ipMode = NETAPP_IP_MODE_OFF;
    NETAPP_WIFI_SECURITY m_security = NETAPP_WIFI_SECURITY_INVALID;

    NETAPP_IP_SETTINGS m_wirelessStatus{};
    NETAPP_IP_SETTINGS m_wiredStatus{};
    bool m_scanning = false;
    QVariantList m_accessPoints;
    /// The names beyond ASCII that scans have listed, with one character for each byte.
    QSet<QString> m_listedNames;
    bool m_networkState = false;
    bool m_wiredActive = false;
    bool m_wirelessActive = false;
    bool m_networkConfigured = false;
    WirelessRetCode m_wifiState = NoError;
};

} // namespace velmo
