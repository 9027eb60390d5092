import QtQuick 2.15

/// Says what keys do that one wouldn't guess.
Row {
    /// Each has the icon of a `key` and a `text`.
    property var hints: []

    spacing: Theme.padding

    Repeater {
        model: parent.hints

        Row {
            spacing: Theme.gap / 2

            Icon { name: modelData.key; scale: 0.75; opacity: Theme.quiet }
            Label { text: modelData.text; size: Theme.noteSize; anchors.verticalCenter: parent.verticalCenter }
        }
    }
}
