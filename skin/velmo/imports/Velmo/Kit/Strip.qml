import QtQuick 2.15

/// A row of any length that scrolls sideways, no more than it must. What lies beyond its ends runs on
/// to the edge of the screen. An arrow key that leads out of it goes to its parent.
ListView {
    function move(direction, event) {
        const index = Math.max(0, Math.min(count - 1, currentIndex + direction * Pace.steps(event, count / 20)))
        event.accepted = index !== currentIndex
        currentIndex = index
    }

    orientation: ListView.Horizontal
    spacing: 2 * Theme.unit
    interactive: false
    displayMarginBeginning: Theme.marginX
    displayMarginEnd: Theme.marginX
    cacheBuffer: 0
    highlightRangeMode: ListView.ApplyRange
    preferredHighlightBegin: 0
    preferredHighlightEnd: width
    highlightMoveDuration: Theme.focusTime

    Keys.onLeftPressed: move(-1, event)
    Keys.onRightPressed: move(1, event)
}
