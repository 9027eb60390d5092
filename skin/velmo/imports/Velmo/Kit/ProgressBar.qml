import QtQuick 2.15

Plate {
    /// From 0 to 1.
    property real value

    height: Theme.barHeight
    color: Theme.track

    Plate {
        visible: parent.value > 0
        width: Math.max(height, Math.round(parent.width * Math.min(1, parent.value)))
        height: parent.height
        color: Theme.text
    }
}
