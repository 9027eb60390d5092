import QtQuick 2.15

/// A column or row of a few Focusables. An arrow key that leads out of it goes to its parent.
FocusScope {
    default property alias entries: layout.data
    property bool horizontal
    property alias spacing: layout.spacing
    /// The entry that has the focus whenever the menu has it.
    readonly property Item current: Array.from(layout.children).find(entry => entry.focus) || null

    function choices() {
        return Array.from(layout.children).filter(entry => entry.selectable)
    }

    function move(direction) {
        const next = choices()[choices().indexOf(current) + direction]
        if (next)
            next.focus = true
        return next !== undefined
    }

    /// For the log of the focus.
    function outline() {
        return { entries: choices(), current: choices().indexOf(current), columns: horizontal ? choices().length : 1 }
    }

    function settle() {
        const first = choices().find(entry => entry.preferred) || choices()[0]
        if (!current && first)
            first.focus = true
    }

    implicitWidth: horizontal ? layout.implicitWidth : 0
    implicitHeight: layout.implicitHeight

    Keys.onUpPressed: event.accepted = !horizontal && move(-1)
    Keys.onDownPressed: event.accepted = !horizontal && move(1)
    Keys.onLeftPressed: event.accepted = horizontal && move(-1)
    Keys.onRightPressed: event.accepted = horizontal && move(1)

    Component.onCompleted: settle()

    // The entry that had the focus is gone.
    Timer { interval: 1; running: !parent.current; onTriggered: parent.settle() }

    Grid {
        id: layout

        width: parent.width
        rows: parent.horizontal ? 1 : -1
        columns: parent.horizontal ? -1 : 1
        spacing: Theme.gap
    }
}
