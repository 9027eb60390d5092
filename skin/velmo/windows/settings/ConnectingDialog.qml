import QtQuick 2.15
import Velmo.Kit 1.0
import Velmo.State 1.0
import VelmoRuntime 1.0

/// Shows that Network joins a network, and then the outcome.
Dialog {
    id: dialog

    property var config
    /// Is called when the network is up.
    property var connected
    /// Is called to have a wrong password corrected.
    property var refused
    readonly property bool wireless: config.iface === NetworkManager.WirelessIface

    function end(succeeded) {
        close()
        if (!succeeded)
            return explain(wireless && Network.manager.wifiState === NetworkManager.WrongPassword)
        if (connected)
            connected()
    }

    function explain(wrongPassword) {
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
}
