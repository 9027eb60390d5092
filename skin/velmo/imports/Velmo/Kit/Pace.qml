pragma Singleton
import QtQuick 2.15

/// Makes a held key move faster. The remote sends it as presses and releases in quick succession,
/// so only their timing tells it from single presses.
QtObject {
    property int key
    property int presses

    readonly property Timer release: Timer {
        interval: 260
        onTriggered: presses = 0
    }

    /// The steps that this press is worth: 1 for about a second, then doubling each second up to `most`.
    function steps(event, most) {
        presses = event.isAutoRepeat && event.key === key ? presses + 1 : 0
        key = event.key
        release.restart()
        return Math.max(1, Math.min(Math.floor(most), Math.pow(2, Math.floor(presses / 6))))
    }
}
