import QtQuick 2.15
import Velmo.Kit 1.0

/// Holds the focus while a list is on its way, and keeps the arrows and OK for it. In a long wait
/// OK doesn't count: it was pressed out of impatience, and would open something unseen.
Item {
    id: typeAhead

    property bool waiting
    property var keys: []

    /// A kept key is due; `event` has the members of a KeyEvent that Pace reads.
    signal replayed(var event)

    function forget() {
        keys = []
    }

    function replay() {
        while (keys.length && !waiting)
            replayed({ key: keys.shift(), isAutoRepeat: false })
    }

    Keys.onPressed: {
        event.accepted = event.key === Qt.Key_Return ? patience.running
            : [Qt.Key_Up, Qt.Key_Down, Qt.Key_Left, Qt.Key_Right].includes(event.key)
        if (event.accepted && !event.isAutoRepeat)
            keys.push(event.key)
    }

    // Later, so that the list stands and its manager has finished announcing it.
    onWaitingChanged: {
        patience.running = waiting
        Qt.callLater(replay)
    }

    Timer { id: patience; interval: Theme.longPatience; onTriggered: typeAhead.keys = typeAhead.keys.filter(key => key !== Qt.Key_Return) }
}
