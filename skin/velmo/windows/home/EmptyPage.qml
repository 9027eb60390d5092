import QtQuick 2.15
import Velmo.Kit 1.0

/// A section that has nothing to show.
Page {
    id: page

    property alias icon: notice.icon
    property alias text: notice.text

    Notice {
        id: notice

        anchors.horizontalCenter: parent.horizontalCenter
        y: 28 * Theme.unit
        title: qsTr("Nothing here yet")
    }

    Button {
        anchors.horizontalCenter: parent.horizontalCenter
        y: 60 * Theme.unit
        focus: true
        text: qsTr("Back")
        onActivated: page.close()
    }
}
