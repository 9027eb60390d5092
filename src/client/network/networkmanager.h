#pragma once

#include <QObject>
#include <QVariantList>

namespace velmo {

/// How the interface configures and observes the box's network connection. Owned by the application; lives
/// on the GUI thread. The properties have no change signals: read them again after one of the signals.
class NetworkManager : public QObject {
    Q_OBJECT
    Q_PROPERTY(QVariantList accessPoints READ readAccessPoints)
    Q_PROPERTY(QString ethernetMacAddress READ readEthernetMacAddr)
    Q_PROPERTY(QString wifiMacAddress READ readWifiMacAddr)
    Q_PROPERTY(QString ipv4Addr READ readIpv4Addr)
    Q_PROPERTY(QString mask READ readMask)
    Q_PROPERTY(QString ssid READ readSsid)
    Q_PROPERTY(QString gateway READ readGateway)
    Q_PROPERTY(int signalStrength READ readSignalStrength)
    Q_PROPERTY(InterfaceType configuredInterface READ readConfiguredInterface)
    Q_PROPERTY(bool networkState READ readNetworkState)
    Q_PROPERTY(QString primaryNameserver READ readPrimaryNameserver)
    Q_PROPERTY(QString secondaryNameserver READ readSecondaryNameserver)
    Q_PROPERTY(int wifiState READ readWifiState)

public:
    enum InterfaceType { WirelessIface, WiredIface, NoneIface };
    Q_ENUM(InterfaceType)
    enum IpAddrType { DynamicIp, StaticIp, NoIp };
    Q_ENUM(IpAddrType)
    enum WirelessAuthType : int {
        AuthNone,
        AuthGuess,
        AuthWep,
        AuthWpaPskAes,
        AuthWpaPskTkip,
        AuthWpa2PskAes,
        AuthWpa2PskTkip
    };
    Q_ENUM(WirelessAuthType)
    enum WirelessRetCode { NoError, WrongPassword, GeneralFailure };
    Q_ENUM(WirelessRetCode)

    explicit NetworkManager(QObject *parent = nullptr);

    Q_INVOKABLE virtual void stopScan() = 0;
    /// iface is an InterfaceType, addrType an IpAddrType; the four addresses are dotted decimal and count for
    /// a static address only. True when the configuration was accepted.
    Q_INVOKABLE virtual bool setNetworkConfig(int iface, int addrType, QString ipAddr, QString mask,
                                              QString gateway, QString dns, QString ssid, QString password,
                                              WirelessAuthType authType) = 0;
    /// Scans for Wi-Fi access points again and again; each round ends with scanComplete().
    Q_INVOKABLE virtual void startScan() = 0;
    /// Whether the configured interface is up.
    Q_INVOKABLE virtual bool readNetworkState() = 0;
    virtual InterfaceType readConfiguredInterface() = 0;
    virtual IpAddrType readIpAddrType() = 0;
    virtual QString readEthernetMacAddr() = 0;
    virtual QString readWifiMacAddr() = 0;
    virtual QString readIpv4Addr() = 0;
    virtual QString readMask() = 0;
    virtual QString readSsid() = 0;
    virtual QString readGateway() = 0;
    virtual QString readPrimaryNameserver() = 0;
    virtual QString readSecondaryNameserver() = 0;
    virtual int readSignalStrength() = 0;
    /// One map for each access point, with "ssid", "signalStrength" and "security" (a WirelessAuthType).
    virtual QVariantList readAccessPoints() = 0;
    /// How the last attempt to join a Wi-Fi network ended, as a WirelessRetCode.
    virtual int readWifiState() = 0;

signals:
    void scanComplete();
    void networkUp();
    void networkDown();
    /// The address properties may have new values.
    void networkStatusChanged();
};

} // namespace velmo
