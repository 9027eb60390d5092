import QtQuick 2.15

/// A scrolling list, or with several `columns` a grid, of any length: only what is seen exists.
/// An arrow key that leads out of it goes to its parent.
FocusScope {
    id: collection

    property alias model: view.model
    property alias delegate: view.delegate
    property int columns: 1
    property alias cellHeight: view.cellHeight
    readonly property alias cellWidth: view.cellWidth
    readonly property alias count: view.count
    readonly property alias currentIndex: view.currentIndex

    /// Puts the focus on an entry at once.
    function jumpTo(index) {
        view.currentIndex = Math.max(0, Math.min(count - 1, index))
        view.positionViewAtIndex(view.currentIndex, GridView.Contain)
    }

    /// Follows an arrow key. False for other keys, and at the edge.
    function move(event) {
        switch (event.key) {
        case Qt.Key_Up: return moveRows(-1, event)
        case Qt.Key_Down: return moveRows(1, event)
        case Qt.Key_Left: return moveColumn(-1)
        case Qt.Key_Right: return moveColumn(1)
        default: return false
        }
    }

    function moveRows(direction, event) {
        const row = Math.floor(currentIndex / columns)
        const lastRow = Math.floor((count - 1) / columns)
        const rows = Pace.steps(event, lastRow / 20)
        const target = Math.max(0, Math.min(lastRow, row + direction * rows))
        const index = Math.min(count - 1, currentIndex + (target - row) * columns)
        if (count === 0 || target === row)
            return false
        if (rows > 2)
            jumpTo(index)
        else
            view.currentIndex = index
        return true
    }

    function moveColumn(direction) {
        const column = currentIndex % columns + direction
        if (column < 0 || column >= columns || currentIndex + direction >= count)
            return false
        view.currentIndex += direction
        return true
    }

    /// For the log of the focus; entries that are out of sight are null.
    function outline() {
        const entries = Array.from({ length: Math.min(count, 100) }, (_, index) => view.itemAtIndex(index))
        return { entries: entries, current: currentIndex, columns: columns }
    }

    Keys.onPressed: event.accepted = move(event)

    // Clips a little outside the entries, so that the focused one can grow.
    Item {
        anchors.fill: parent
        anchors.leftMargin: -view.x
        anchors.rightMargin: -view.x
        anchors.topMargin: -view.y
        clip: true

        GridView {
            id: view

            x: 4 * Theme.unit
            y: collection.columns > 1 ? 2 * Theme.unit : Theme.gap
            width: collection.width
            height: collection.height
            cellWidth: Math.floor(width / collection.columns)
            cellHeight: Theme.rowHeight + Theme.gap
            cacheBuffer: cellHeight
            focus: true
            interactive: false
            highlightRangeMode: GridView.ApplyRange
            preferredHighlightBegin: 0
            preferredHighlightEnd: height
            highlightMoveDuration: Theme.focusTime
        }
    }

    Plate {
        x: parent.width + (collection.columns > 1 ? 1.5 : 4.5) * Theme.unit
        y: (parent.height - Theme.gap - height) * (view.contentY - view.originY) / (view.contentHeight - view.height)
        width: Theme.unit * 2 / 3
        height: Math.max(4 * Theme.unit, parent.height * view.height / view.contentHeight)
        color: Theme.track
        visible: view.contentHeight > view.height
    }
}
