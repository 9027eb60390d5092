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

    /// Known networks keep their places, so that nothing moves under the focus.
    function merge(found) {
        const list = networks.slice()
        for (const network of found.filter(network => network.ssid)) {
            const place = list.findIndex(known => known.ssid === network.ssid)
            list[place < 0 ? list.length : place] = network
        }
        const index = networks.length && view.currentIndex === networks.length ? list.length : view.currentIndex
        networks = list
        view.jumpTo(index)
    }

    function join(ssid, security, password) {
        Network.join({ iface: NetworkManager.WirelessIface, ssid: ssid, security: security, password: password }, () => {
            close()
            if (connected)
                connected()
        })
    }

    function choose(ssid, security) {
        if (security === NetworkManager.AuthNone)
            return join(ssid, security, "")
        Navigator.enterText({
            title: qsTr("Password for “%1”").arg(ssid),
            secret: true,
            action: password => join(ssid, password ? security : NetworkManager.AuthNone, password),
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
    Component.onCompleted: {
        Network.manager.startScan()
        merge(Network.manager.accessPoints)
    }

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
            : qsTr("No network is in reach. Move Velmo closer to the router, or use a cable.")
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
            text: network ? network.ssid : qsTr("Hidden network")
            value: network && Network.wireless && Network.link.networkState && network.ssid === Network.link.ssid ? qsTr("Connected") : ""
            mark: network && network.security !== NetworkManager.AuthNone ? "lock" : ""
            onActivated: network ? page.choose(network.ssid, network.security) : page.chooseHidden()
        }
    }
}
