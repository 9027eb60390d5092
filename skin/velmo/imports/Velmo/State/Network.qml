pragma Singleton
import QtQuick 2.15
import Velmo.Kit 1.0
import VelmoRuntime 1.0

/// The connection as it is now, and the way to another.
QtObject {
    readonly property QtObject manager: VelmoRuntime.NetworkManager

    /// A copy, since the manager's properties don't announce their changes.
    property var link: ({})
    readonly property bool wireless: link.configuredInterface === NetworkManager.WirelessIface
    readonly property bool wired: link.configuredInterface === NetworkManager.WiredIface
    readonly property bool online: VelmoRuntime.NetworkMonitor.networkState === NetworkMonitor.NetworkUp

    readonly property string name: readable(link.ssid || "")
    readonly property string summary: link.networkState ? (online ? qsTr("Connected") : qsTr("No internet"))
                                    : wired ? qsTr("The network cable is unplugged") : !wireless ? qsTr("Not connected")
                                    : link.wifiState === NetworkManager.WrongPassword ? qsTr("Wrong password for “%1”").arg(name)
                                    : qsTr("“%1” is out of range").arg(name)
    /// The connection broke by itself, and the viewer has been told.
    property bool lost
    readonly property string icon: !link.networkState ? "offline" : wireless ? signalIcon(link.signalStrength) : "ethernet"

    function signalIcon(strength) {
        return strength > 60 ? "wifi3" : strength > 30 ? "wifi2" : "wifi1"
    }

    /// Names are listed with a character for each byte; nearly all of them are UTF-8.
    function readable(ssid) {
        try {
            return decodeURIComponent(escape(ssid))
        } catch (notUtf8) {
            return ssid
        }
    }

    function apply(config) {
        return manager.setNetworkConfig(config.iface, config.ipAddrType, config.ipAddr, config.mask, config.gateway,
                                        config.dns, config.ssid, config.password, config.security)
    }

    /// Connects with these members of the stored "networkConfig"; the others mean wired, automatic
    /// and open. `connected` is called when the network is up, `refused` when the viewer wants to correct a
    /// wrong password.
    function join(choices, connected, refused) {
        Navigator.open("settings/ConnectingDialog", {
            config: Object.assign({
                iface: NetworkManager.WiredIface, ipAddrType: NetworkManager.DynamicIp,
                ipAddr: "", mask: "", gateway: "", dns: "",
                ssid: "", password: "", security: NetworkManager.AuthNone,
            }, choices),
            connected: connected,
            refused: refused,
        })
    }

    function readLink() {
        const values = {}
        for (const name of ["configuredInterface", "networkState", "ssid", "signalStrength", "ipv4Addr", "mask",
                            "gateway", "primaryNameserver", "ethernetMacAddress", "wifiMacAddress", "wifiState"])
            values[name] = manager[name]
        link = values
    }

    Component.onCompleted: readLink()

    readonly property Connections changes: Connections {
        target: manager

        function onNetworkUp() {
            readLink()
            if (lost && !Navigator.find("settings/ConnectingDialog"))
                Navigator.toast(qsTr("Connected again"), icon)
            lost = false
        }

        function onNetworkDown() {
            const wasUp = link.networkState
            readLink()
            if (wasUp && !Navigator.find("settings/ConnectingDialog")) {
                lost = true
                Navigator.toast(summary, "offline")
            }
        }

        function onNetworkStatusChanged() { readLink() }
    }
}
