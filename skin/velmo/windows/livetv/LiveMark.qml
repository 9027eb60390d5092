import QtQuick 2.15
import Velmo.Kit 1.0

Row {
    spacing: Theme.gap

    Plate { width: 1.5 * Theme.unit; height: width; anchors.verticalCenter: parent.verticalCenter; color: Theme.live }
    Label { size: Theme.noteSize; font.weight: Font.DemiBold; font.letterSpacing: 2; text: qsTr("LIVE") }
}
