import QtQuick 2.15
import Velmo.Kit 1.0
import Velmo.State 1.0
import VelmoRuntime 1.0

/// The address of the connection in use: automatic, or entered by hand.
Page {
    id: page

    property bool automatic

    component AddressRow: ListRow {
        id: row

        mark: selectable ? "chevron" : ""
        onActivated: Navigator.enterText({
            title: text,
            layout: "address",
            text: value,
            maximumLength: 15,
            check: address => isAddress(address) ? "" : qsTr("An address looks like 192.168.1.20."),
            action: address => row.value = address,
        })

        function isAddress(text) {
            return /^(0|[1-9]\d*)(\.(0|[1-9]\d*)){3}$/.test(text) && text.split(".").every(number => number < 256)
        }
    }

    function apply() {
        const missing = [address, mask, gateway, dns].find(row => !row.isAddress(row.value))
        if (!automatic && missing) {
            missing.focus = true
            missing.activated()
            return
        }
        const choices = Network.wireless ? {} : automatic ? { ipAddrType: NetworkManager.DynamicIp }
            : { ipAddrType: NetworkManager.StaticIp, ipAddr: address.value, mask: mask.value, gateway: gateway.value, dns: dns.value }
        Network.join(Object.assign({}, VelmoRuntime.LocalSettings.networkConfig, choices), close)
    }

    title: qsTr("IP address")

    Component.onCompleted: automatic = Network.wireless || VelmoRuntime.LocalSettings.networkConfig.ipAddrType !== NetworkManager.StaticIp

    Paragraph {
        x: Theme.marginX
        y: Theme.contentTop + 2 * Theme.unit
        width: Theme.sidebarWidth
        text: Network.wireless ? qsTr("Wi-Fi always gets its addresses automatically.")
                               : qsTr("Enter addresses by hand only if your network requires it.")
    }

    Menu {
        x: Theme.paneX
        y: Theme.contentTop
        width: Theme.paneWidth
        focus: true

        SwitchRow { text: qsTr("Automatic"); checked: page.automatic; selectable: !Network.wireless; onActivated: page.automatic = !checked }
        AddressRow { id: address; text: qsTr("IP address"); value: Network.link.mask ? Network.link.ipv4Addr : ""; selectable: !page.automatic }
        AddressRow { id: mask; text: qsTr("Subnet mask"); value: Network.link.mask; selectable: !page.automatic }
        AddressRow { id: gateway; text: qsTr("Router"); value: Network.link.gateway; selectable: !page.automatic }
        AddressRow { id: dns; text: qsTr("DNS server"); value: Network.link.primaryNameserver; selectable: !page.automatic }
        ListRow { text: qsTr("Connect"); mark: "chevron"; onActivated: page.apply() }
    }
}
