import QtQuick 2.15
import Velmo.Kit 1.0
import Velmo.State 1.0
import VelmoRuntime 1.0

Menu {
    ListRow {
        text: qsTr("Name")
        help: qsTr("Phones on your network find this Velmo by its name.")
        value: Prefs.device.deviceName || qsTr("Not set")
        mark: "chevron"
        onActivated: Navigator.enterText({
            title: qsTr("Name of this Velmo"),
            text: Prefs.device.deviceName,
            maximumLength: 40,
            action: name => Prefs.setDevice({ deviceName: name.trim() }),
        })
    }

    ListRow {
        text: qsTr("Phone as a remote")
        mark: "chevron"
        onActivated: Navigator.ask({
            icon: "phone",
            title: text,
            text: Network.link.networkState
                  ? qsTr("Join the same network with your phone and open its remote app. If it asks for an address, enter %1.").arg(Network.link.ipv4Addr)
                  : qsTr("Connect Velmo to your network first."),
        })
    }

    ListRow {
        // Under the media page, `files` is whichever folder that shows.
        readonly property var drives: !visible ? [] : VelmoRuntime.LocalMedia.files.filter(
            entry => entry.type === LocalSource.SOURCE_TYPE_USB && entry.path === entry.mountPoint)

        text: qsTr("USB drives")
        help: qsTr("Drives appear under Media as soon as you plug them in.")
        value: drives.map(entry => entry.name).join(", ") || qsTr("None")
        mark: "chevron"
        onActivated: Navigator.open("media/MediaPage")
    }
}
