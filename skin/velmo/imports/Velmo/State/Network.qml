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

    readonly property string summary: online ? qsTr("Connected") : link.networkState ? qsTr("No internet") : qsTr("Not connected")
    readonly property string icon: !link.networkState ? "offline" : wireless ? signalIcon(link.signalStrength) : "ethernet"

    function signalIcon(strength) {
        return strength > 60 ? "wifi3" : strength > 30 ? "wifi2" : "wifi1"
    }

    /// Connects with these members of the stored "networkConfig"; the others mean wired, automatic
    /// and open. `connected` is called when the network is up.
    function join(choices, connected) {
        Navigator.open("settings/ConnectingDialog", {
            config: Object.assign({
                iface: NetworkManager.WiredIface, ipAddrType: NetworkManager.DynamicIp,
                ipAddr: "", mask: "", gateway: "", dns: "",
                ssid: "", password: "", security: NetworkManager.AuthNone,
            }, choices),
            connected: connected,
        })
    }

    function readLink() {
        const values = {}
        for (const name of ["configuredInterface", "networkState", "ssid", "signalStrength", "ipv4Addr", "mask",
                            "gateway", "primaryNameserver", "ethernetMacAddress", "wifiMacAddress"])
            values[name] = manager[name]
        link = values
    }

    Component.onCompleted: readLink()

    readonly property Connections changes: Connections {
        target: manager

        function onNetworkUp() { readLink() }
        function onNetworkDown() { readLink() }
        function onNetworkStatusChanged() { readLink() }
    }
}
