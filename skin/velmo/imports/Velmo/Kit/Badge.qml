import QtQuick 2.15

/// A word in a frame, such as a rating.
Plate {
    property alias text: label.text
    property alias textColor: label.color

    width: label.width + 2 * Theme.unit
    height: 3.5 * Theme.unit
    radius: Theme.unit
    borderColor: Theme.track
    borderWidth: Theme.hairline
    visible: text !== ""

    Label {
        id: label

        anchors.centerIn: parent
        width: Math.min(implicitWidth, 26 * Theme.unit)
        size: Theme.noteSize
        font.weight: Font.Medium
    }
}
