import QtQuick 2.15

Rectangle {
    /// From 0 to 1.
    property real value

    height: Theme.barHeight
    radius: height / 2
    color: Theme.track

    Rectangle {
        width: Math.round(parent.width * Math.max(0, Math.min(1, parent.value)))
        height: parent.height
        radius: parent.radius
        color: Theme.text
    }
}
