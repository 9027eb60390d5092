import QtQuick 2.15
import Velmo.Kit 1.0
import Velmo.State 1.0
import VelmoRuntime 1.0

/// Applies a network configuration and waits for the outcome. After a failure the connection that worked
/// comes back.
Dialog {
    id: dialog

    property var config
    /// Is called when the network is up.
    property var connected
    /// Is called to have a wrong password corrected.
    property var refused
    property var working
    readonly property bool wireless: config.iface === NetworkManager.WirelessIface

    function fail() {
        const wrongPassword = wireless && Network.manager.wifiState === NetworkManager.WrongPassword
        deadline.stop()
        if (working)
            Network.apply(working)
        close()
        Navigator.ask({
            icon: "warning",
            title: wrongPassword ? qsTr("The password is wrong") : qsTr("Couldn’t connect"),
            text: !wireless ? qsTr("Check that the cable is plugged in and the router is on.")
                : wrongPassword ? qsTr("It is often printed on the router. Capitals matter.")
                : qsTr("Check the network’s name, and that the router is on and not too far away."),
            buttons: wrongPassword && refused ? [{ text: qsTr("Try again"), action: refused }, { text: qsTr("Cancel") }]
                                              : [{ text: qsTr("OK") }],
        })
    }

    busy: true
    title: wireless ? qsTr("Connecting to “%1”…").arg(Network.readable(config.ssid)) : qsTr("Connecting…")
    buttons: [{ text: qsTr("Close") }]

    Timer {
        interval: 1
        running: true
        onTriggered: {
            const stored = Object.assign({}, VelmoRuntime.LocalSettings.networkConfig)
            dialog.working = Network.link.networkState && "iface" in stored ? stored : null
            if (Network.apply(dialog.config))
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

        function onNetworkDown() { dialog.fail() }
    }
}
