import QtQuick 2.15
import Velmo.Kit 1.0
import Velmo.State 1.0

/// Says why the picture is not the channel's during an emergency alert. It mustn't stay: the alert's own text may run there.
Plate {
    x: Theme.marginX
    y: Theme.marginY + Theme.unit
    width: Theme.contentWidth
    height: Theme.rowHeight
    color: Theme.sheet
    borderColor: Theme.warning
    borderWidth: Theme.hairline

    Row {
        anchors.centerIn: parent
        spacing: 2 * Theme.unit

        Icon { name: "warning" }
        Label { anchors.verticalCenter: parent.verticalCenter; color: Theme.warning; text: qsTr("Emergency alert") }
        Label { anchors.verticalCenter: parent.verticalCenter; text: qsTr("Channel %1 comes back when it is over.").arg(Live.channelId) }
    }
}
