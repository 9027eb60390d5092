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
    /// The configuration that is being tried.
    property var attempt: null
    /// The one that worked before; it comes back after a failure, and at the next start if the attempt has no end.
    property var proven: null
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

    /// Connects with these members of the stored "networkConfig". The others mean the cable, an open network, and the
    /// addresses that were last entered for the cable. `connected` is called when the network is up, `refused` when
    /// the viewer wants to correct a wrong password. Who has left the dialog by then gets a message instead.
    function join(choices, connected, refused) {
        const stored = Object.assign({}, VelmoRuntime.LocalSettings.networkConfig)
        if (link.networkState && "iface" in stored)
            proven = stored
        attempt = Object.assign({ ipAddrType: NetworkManager.DynamicIp, ipAddr: "", mask: "", gateway: "", dns: "" }, stored,
                                { iface: NetworkManager.WiredIface, ssid: "", password: "", security: NetworkManager.AuthNone },
                                choices)
        deadline.stop()
        Navigator.open("settings/ConnectingDialog", { config: attempt, connected: connected, refused: refused })
        start.restart()
    }

    function tryOut() {
        if (!apply(attempt))
            return end(false)
        attempt = VelmoRuntime.LocalSettings.networkConfig
        if (proven)
            keep(proven)
        deadline.start()
    }

    function keep(config) {
        VelmoRuntime.LocalSettings.networkConfig = config
        VelmoRuntime.LocalSettings.save()
    }

    function useCable(connected) {
        if (!wired || !link.networkState)
            join({}, connected)
        else if (connected)
            connected()
    }

    function end(succeeded) {
        deadline.stop()
        if (succeeded && proven)
            keep(attempt)
        attempt = null
        lost = false
        const dialog = Navigator.find("settings/ConnectingDialog")
        if (succeeded)
            Navigator.toast(qsTr("Connected"), "check")
        else if (!dialog)
            Navigator.toast(summary, "offline")
        if (dialog)
            dialog.end(succeeded)
        if (!succeeded && proven)
            apply(proven)
        proven = null
    }

    function readLink() {
        const values = {}
        for (const name of ["configuredInterface", "networkState", "ssid", "signalStrength", "ipv4Addr", "mask",
                            "gateway", "primaryNameserver", "ethernetMacAddress", "wifiMacAddress", "wifiState"])
            values[name] = manager[name]
        link = values
    }

    Component.onCompleted: readLink()

    // Applying a configuration can take a moment, and the dialog is to be seen before.
    readonly property Timer start: Timer { interval: 1; onTriggered: tryOut() }
    readonly property Timer deadline: Timer { interval: Theme.connectionPatience; onTriggered: end(false) }

    readonly property Connections changes: Connections {
        target: manager

        function onNetworkUp() {
            readLink()
            if (deadline.running)
                return end(true)
            if (lost)
                Navigator.toast(qsTr("Connected again"), icon)
            lost = false
        }

        function onNetworkDown() {
            const wasUp = link.networkState
            readLink()
            if (deadline.running)
                return end(false)
            if (wasUp && !attempt) {
                lost = true
                Navigator.toast(summary, "offline")
            }
        }

        function onNetworkStatusChanged() { readLink() }
    }
}
