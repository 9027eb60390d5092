import QtQuick 2.15
import Velmo.Kit 1.0
import Velmo.State 1.0
import VelmoRuntime 1.0

Menu {
    /// What the box announces itself as.
    readonly property string name: Prefs.device.deviceName || VelmoRuntime.DeviceInfo.serialNumber

    ListRow {
        text: qsTr("Name")
        help: qsTr("Phones on your network find this Velmo by its name.")
        value: name
        mark: "chevron"
        onActivated: Navigator.enterText({
            title: qsTr("Name of this Velmo"),
            text: name,
            maximumLength: 40,
            action: entered => Prefs.setDevice({ deviceName: entered.trim() }),
        })
    }

    ListRow {
        text: qsTr("Phone as a remote")
        help: qsTr("Control Velmo and type text from your phone.")
        mark: "chevron"
        onActivated: Navigator.ask({
            icon: "phone",
            title: text,
            text: Network.link.networkState
                  ? qsTr("Join the same network with your phone, open its remote app and choose “%1”.").arg(name)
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
