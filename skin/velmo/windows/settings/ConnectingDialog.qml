import QtQuick 2.15
import Velmo.Kit 1.0
import Velmo.State 1.0
import VelmoRuntime 1.0

/// Applies a network configuration and waits for the outcome.
Dialog {
    id: dialog

    property var config
    /// Is called when the network is up.
    property var connected
    readonly property bool wireless: config.iface === NetworkManager.WirelessIface

    function fail() {
        close()
        Navigator.ask({
            icon: "warning",
            title: qsTr("Couldn’t connect"),
            text: !wireless ? qsTr("Check that the cable is plugged in and the router is on.")
                : Network.manager.wifiState === NetworkManager.WrongPassword ? qsTr("The password is wrong. Choose the network again to correct it.")
                : qsTr("Check that the router is on and not too far away."),
        })
    }

    busy: true
    title: wireless ? qsTr("Connecting to “%1”…").arg(config.ssid) : qsTr("Connecting…")
    buttons: [{ text: qsTr("Close") }]

    Timer {
        interval: 1
        running: true
        onTriggered: {
            const c = dialog.config
            if (Network.manager.setNetworkConfig(c.iface, c.ipAddrType, c.ipAddr, c.mask, c.gateway, c.dns, c.ssid, c.password, c.security))
                deadline.start()
            else
                dialog.fail()
        }
    }

    Timer { id: deadline; interval: 45000; onTriggered: dialog.fail() }

    Connections {
        target: Network.manager
        enabled: deadline.running

        function onNetworkUp() {
            dialog.close()
            Navigator.toast(qsTr("Connected"), "check")
            if (dialog.connected)
                dialog.connected()
        }

        // The old connection going down is no failure.
        function onNetworkDown() {
            if (dialog.wireless && Network.manager.wifiState !== NetworkManager.NoError)
                dialog.fail()
        }
    }
}
