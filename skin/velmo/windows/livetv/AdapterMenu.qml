import QtQuick 2.15
import Velmo.Kit 1.0
import Velmo.State 1.0

/// The tuning adapters of the home network, which are searched for as long as it is shown.
FocusScope {
    id: menu

    property var adapters: []

    signal chosen(string uuid)
    signal givenUp()

    Component.onCompleted: Adapter.client.startScanning()
    Component.onDestruction: Adapter.client.stopScanning()

    Connections {
        target: Adapter.client

        function onDeviceListChanged() { menu.adapters = Adapter.client.getEdtaDevices() }
    }

    Collection {
        id: list

        width: parent.width
        height: 4 * cellHeight
        focus: menu.adapters.length > 0
        model: menu.adapters.length

        delegate: ListRow {
            readonly property var adapter: menu.adapters[index] || { friendlyName: "" }

            width: list.width
            icon: "server"
            text: adapter.friendlyName
            mark: "chevron"
            onActivated: menu.chosen(adapter.uuid)
        }
    }

    Menu {
        width: parent.width
        focus: !menu.adapters.length
        visible: !menu.adapters.length

        ListRow { icon: "keyback"; text: qsTr("Choose another source"); onActivated: menu.givenUp() }
    }

    Spinner {
        anchors.horizontalCenter: parent.horizontalCenter
        y: Theme.rowHeight + 5 * Theme.unit
        running: !menu.adapters.length
        text: qsTr("Looking for adapters…")
    }
}
