import QtQuick 2.15

/// A short message at the top of the screen that leaves by itself and never takes the focus.
Plate {
    property alias text: label.text
    property alias iconName: icon.name
    property bool shown: stay.running

    function show(text, iconName) {
        label.text = text
        icon.name = iconName
        stay.restart()
    }

    x: Math.round((Theme.width - width) / 2)
    y: Theme.marginY + Theme.unit
    width: content.width + 2 * Theme.padding
    height: Theme.rowHeight
    color: Theme.sheet
    borderColor: Theme.line
    borderWidth: Theme.hairline
    opacity: shown ? 1 : 0

    Behavior on opacity {
        NumberAnimation { duration: Theme.pageTime; easing.type: Theme.easing }
    }

    Timer { id: stay; interval: Theme.glanceTime }

    Row {
        id: content

        anchors.centerIn: parent
        spacing: 1.5 * Theme.unit

        Icon { id: icon }

        Label {
            id: label

            width: Math.min(implicitWidth, 80 * Theme.unit)
            // What is too long is the name within it.
            elide: Text.ElideMiddle
            anchors.verticalCenter: parent.verticalCenter
        }
    }
}
