import QtQuick 2.15

/// A column of text that is as high as it needs, up to `maximumHeight`, and scrolls when it needs more.
Item {
    id: scroller

    default property alias content: column.data
    property real maximumHeight
    readonly property real hidden: column.height - height
    property real offset

    /// Follows Up and Down. False for other keys.
    function move(event) {
        if (event.key !== Qt.Key_Up && event.key !== Qt.Key_Down)
            return false
        const way = (event.key === Qt.Key_Up ? -1 : 1) * Pace.steps(event, 2) * height / 3
        offset = Math.max(0, Math.min(hidden, offset + way))
        return true
    }

    height: Math.min(column.height, maximumHeight)

    Item {
        anchors.fill: parent
        clip: true

        Column {
            id: column

            y: -scroller.offset
            width: parent.width
            spacing: 2 * Theme.unit

            Behavior on y {
                NumberAnimation { duration: Theme.focusTime; easing.type: Theme.easing }
            }
        }
    }

    Plate {
        x: parent.width + 2 * Theme.unit
        y: (parent.height - height) * -column.y / Math.max(1, scroller.hidden)
        width: Theme.unit * 2 / 3
        height: Math.max(4 * Theme.unit, parent.height * parent.height / Math.max(1, column.height))
        color: Theme.track
        visible: scroller.hidden > 0
    }
}
