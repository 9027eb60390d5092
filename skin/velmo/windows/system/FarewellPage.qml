import QtQuick 2.15
import Velmo.Kit 1.0

/// The last picture before the box goes down. It takes no keys.
Page {
    id: page

    property string text
    property string warning
    /// Takes the box down, once the page has been drawn; answers false when it could not.
    property var action

    backdrop: "none"

    Keys.onPressed: event.accepted = true
    back: () => {}

    Timer {
        interval: Theme.patience
        running: true
        onTriggered: {
            if (page.action() !== false)
                return
            Navigator.toast(qsTr("That didn’t work. Please try again."), "warning")
            page.close()
        }
    }

    Rectangle { anchors.fill: parent; color: Theme.surface }

    Column {
        anchors.centerIn: parent
        spacing: 3 * Theme.unit

        Image { source: Theme.texture("logo"); anchors.horizontalCenter: parent.horizontalCenter }
        Label { text: page.text; size: Theme.chosenSize; anchors.horizontalCenter: parent.horizontalCenter }
        Label { text: page.warning; color: Theme.warning; anchors.horizontalCenter: parent.horizontalCenter }
    }
}
