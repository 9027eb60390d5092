import QtQuick 2.15
import Velmo.Kit 1.0
import Velmo.State 1.0
import VelmoRuntime 1.0

/// The wireless networks in reach, and a last row for hidden ones.
Page {
    id: page

    /// Is called when a network has been joined.
    property var connected
    property var networks: []
    property bool searching: true

    /// Known networks keep their places, and the focus stays on its own.
    function merge(found) {
        const sameAs = one => other => one.ssid === other.ssid && one.security === other.security
        const focused = networks[view.currentIndex]
        const kept = networks.map(known => found.find(sameAs(known))).filter(Boolean)
        const list = kept.concat(found.filter(network => !kept.some(sameAs(network))))
        const place = focused ? list.findIndex(sameAs(focused)) : networks.length ? list.length : 0
        const index = place < 0 ? view.currentIndex : place
        networks = list
        view.jumpTo(index)
    }

    function join(ssid, security, password) {
        Network.join({ iface: NetworkManager.WirelessIface, ssid: ssid, security: security, password: password }, () => {
            close()
            if (connected)
                connected()
        }, () => choose(ssid, security, password))
    }

    function choose(ssid, security, typed) {
        if (security === NetworkManager.AuthNone && typed === undefined)
            return join(ssid, security, "")
        Navigator.enterText({
            title: qsTr("Password for “%1”").arg(Network.readable(ssid)),
            text: typed || "",
            secret: true,
            action: password => join(ssid, security === NetworkManager.AuthNone ? NetworkManager.AuthGuess : security, password),
        })
    }

    function chooseHidden() {
        const securities = [
            { text: "WPA2", value: NetworkManager.AuthWpa2PskAes },
            { text: "WPA", value: NetworkManager.AuthWpaPskTkip },
            { text: "WEP", value: NetworkManager.AuthWep },
            { text: qsTr("None"), value: NetworkManager.AuthNone }]
        Navigator.enterText({
            title: qsTr("Name of the network"),
            maximumLength: 32,
            check: ssid => ssid ? "" : qsTr("Enter a name."),
            action: ssid => Navigator.pick({ title: qsTr("Security"), options: securities, action: security => choose(ssid, security) }),
        })
    }

    title: qsTr("Wi-Fi")

    onClosed: Network.manager.stopScan()
    // Each attempt to connect ends the scan.
    onActiveFocusChanged: if (activeFocus) Network.manager.startScan()
    Component.onCompleted: merge(Network.manager.accessPoints)

    Connections {
        target: Network.manager

        function onScanComplete() {
            page.searching = false
            page.merge(Network.manager.accessPoints)
        }
    }

    Paragraph {
        x: Theme.marginX
        y: Theme.contentTop + 2 * Theme.unit
        width: Theme.sidebarWidth
        text: page.searching || page.networks.length
            ? qsTr("Choose your network. Its name and password are often printed on the router.")
            : qsTr("No network is in range. Move Velmo closer to the router, or use a cable.")
    }

    Spinner { anchors.centerIn: view; running: page.searching && !page.networks.length }

    Label {
        x: view.x + Theme.padding
        y: view.y + view.height + 2 * Theme.unit
        size: Theme.noteSize
        visible: page.searching
        text: qsTr("Looking for networks…")
    }

    Collection {
        id: view

        x: Theme.paneX
        y: Theme.contentTop
        width: Theme.paneWidth
        height: Theme.contentHeight
        focus: true
        model: page.networks.length + 1

        delegate: ListRow {
            readonly property var network: page.networks[index]

            width: view.width
            icon: network ? Network.signalIcon(network.signalStrength) : "plus"
            text: network ? Network.readable(network.ssid) : qsTr("Hidden network")
            value: network && Network.wireless && Network.link.networkState && network.ssid === Network.link.ssid ? qsTr("Connected") : ""
            mark: network && network.security !== NetworkManager.AuthNone ? "lock" : ""
            onActivated: network ? page.choose(network.ssid, network.security) : page.chooseHidden()
        }
    }
}
