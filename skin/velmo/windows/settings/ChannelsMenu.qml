import QtQuick 2.15
import Velmo.Kit 1.0
import Velmo.State 1.0

Menu {
    ListRow {
        text: qsTr("Scan for channels")
        help: qsTr("Scan again when you have moved the antenna, or when channels are missing.")
        value: !Live.allChannels.length ? ""
             : ({ "8VSB": qsTr("Antenna"), QAM_256: qsTr("Cable"), EDTA: qsTr("Tuning adapter") })[VelmoRuntime.DeviceSettings.modulation] || ""
        mark: "chevron"
        onActivated: Navigator.open("livetv/ScanPage")
    }

    ListRow {
        text: qsTr("Edit channels")
        help: qsTr("Hide the channels that you never watch.")
        value: qsTr("%1 of %2 shown").arg(Live.channels.length).arg(Live.allChannels.length)
        mark: "chevron"
        selectable: Live.allChannels.length > 0
        visible: selectable
        onActivated: Live.editChannels()
    }
}
