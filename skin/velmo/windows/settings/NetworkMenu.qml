import QtQuick 2.15
import Velmo.Kit 1.0
import Velmo.State 1.0

Menu {
    ListRow { selectable: false; text: qsTr("Status"); value: Network.summary }

    ListRow {
        text: qsTr("Wi-Fi")
        help: qsTr("Choose a wireless network.")
        value: Network.wireless ? Network.name : ""
        mark: "chevron"
        onActivated: Navigator.open("settings/WifiPage")
    }

    ListRow {
        readonly property bool inUse: Network.wired && Network.link.networkState

        text: qsTr("Network cable")
        help: qsTr("Connect through the cable at the back of your Velmo.")
        value: inUse ? qsTr("In use") : ""
        mark: inUse ? "check" : "chevron"
        onActivated: Network.useCable()
    }

    ListRow {
        text: qsTr("IP address")
        help: qsTr("Most networks hand out addresses automatically.")
        value: Network.link.networkState ? Network.link.ipv4Addr : ""
        mark: "chevron"
        onActivated: Navigator.open("settings/AddressPage")
    }

    ListRow {
        selectable: false
        text: qsTr("MAC address")
        value: Network.wireless ? Network.link.wifiMacAddress : Network.link.ethernetMacAddress
    }
}
