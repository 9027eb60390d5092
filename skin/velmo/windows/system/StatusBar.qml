import QtQuick 2.15
import Velmo.Kit 1.0
import Velmo.State 1.0

/// At the top right: a waiting update, the network and the time.
Row {
    y: Theme.marginY + Theme.unit
    height: Theme.rowHeight
    spacing: 2 * Theme.unit

    Icon {
        anchors.verticalCenter: parent.verticalCenter
        name: Updates.waiting || Updates.downloading ? "download" : ""
        opacity: Theme.quiet
    }

    Icon {
        anchors.verticalCenter: parent.verticalCenter
        name: Network.icon
        opacity: Theme.quiet
    }

    Label {
        anchors.verticalCenter: parent.verticalCenter
        size: Theme.chosenSize
        font.weight: Font.Normal
        text: Clock.time(Clock.now, Prefs.device.time24)
    }
}
