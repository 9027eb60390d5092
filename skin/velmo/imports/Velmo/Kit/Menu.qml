import QtQuick 2.15

/// A column or row of a few Focusables. An arrow key that leads out of it goes to its parent.
FocusScope {
    default property alias entries: layout.data
    property bool horizontal
    property alias spacing: layout.spacing
    /// The entry that has the focus whenever the menu has it.
    readonly property Item current: Array.from(layout.children).find(entry => entry.focus) || null

    function move(direction) {
        const choices = Array.from(layout.children).filter(entry => entry.selectable)
        const next = choices[choices.indexOf(current) + direction]
        if (next)
            next.focus = true
        return next !== undefined
    }

    implicitWidth: horizontal ? layout.implicitWidth : 0
    implicitHeight: layout.implicitHeight

    Keys.onUpPressed: event.accepted = !horizontal && move(-1)
    Keys.onDownPressed: event.accepted = !horizontal && move(1)
    Keys.onLeftPressed: event.accepted = horizontal && move(-1)
    Keys.onRightPressed: event.accepted = horizontal && move(1)

    onActiveFocusChanged: if (activeFocus && !current) Qt.callLater(settle)
    onCurrentChanged: if (!current) Qt.callLater(settle)
    Component.onCompleted: settle()

    function settle() {
        if (!current)
            move(1)
    }

    Grid {
        id: layout

        width: parent.width
        rows: parent.horizontal ? 1 : -1
        columns: parent.horizontal ? -1 : 1
        spacing: Theme.gap
    }
}
