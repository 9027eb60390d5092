import QtQuick 2.15
import QtQuick.Window 2.15

/// With "--log-focus" the log says where the focus is and what lies beside it, so that a test or a developer
/// without a screen can reach an entry by its name.
Item {
    readonly property Item focused: Window.activeFocusItem

    function note() {
        let group = focused
        while (group && !group.outline)
            group = group.parent
        // An app has an engine of its own, whose objects can't be handed over.
        const outline = group && group.outline() || { entries: [] }
        outline.entries = outline.entries.map(entry => entry ? entry.text || entry.icon || "" : null)
        VelmoRuntime.Log.info("focus " + JSON.stringify(outline))
    }

    onFocusedChanged: Qt.callLater(note)
}
