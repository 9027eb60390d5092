#pragma once

#include "networkmanager.h"

#include <QTimer>

namespace velmo {

class LocalSettings;

/// The network manager of stand-alone runs: it leaves the platform's network alone, says that it is up, and
/// makes its access points up.
class NullNetworkManager : public NetworkManager {
    Q_OBJECT

public:
    explicit NullNetworkManager(const LocalSettings &settings, QObject *parent = nullptr);

    void stopScan() override;
    bool setNetworkConfig(int iface, int addrType, QString ipAddr, QString mask, QString gateway, QString dns,
                          QString ssid, QString password, WirelessAuthType authType) override;
    void startScan() override;
    bool readNetworkState() override { return true; }
    InterfaceType readConfiguredInterface() override { return WirelessIface; }
    IpAddrType readIpAddrType() override { return DynamicIp; }
    QString readEthernetMacAddr() override { return "00:11:22:33:44:55"; }
    QString readWifiMacAddr() override { return "99:88:77:66:55:44"; }
    QString readIpv4Addr() override { return "1.1.1.111"; }
    QString readMask() override { return "255.0.0.0"; }
    QString readSsid() override { return "velmo"; }
    QString readGateway() override { return "1.1.1.2"; }
    QString readPrimaryNameserver() override { return "8.8.8.8"; }
    QString readSecondaryNameserver() override { return "8.8.4.4"; }
    int readSignalStrength() override { return 88; }
    /// Another list at each call.
    QVariantList readAccessPoints() override;
    int readWifiState() override { return WrongPassword; }

private:
    QTimer m_scanTimer{this};
};

} // namespace velmo
