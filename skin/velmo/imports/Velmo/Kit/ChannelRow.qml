import QtQuick 2.15

/// A channel in a list: its number and name, and if known, a second line with what is on and how far that is.
Focusable {
    id: row

    property string number
    property string text
    property string detail
    /// From 0 to 1; 0 draws no bar.
    property real progress
    /// An icon at the end.
    property string mark
    property bool dimmed

    height: Theme.rowHeight

    Item {
        anchors.fill: parent
        opacity: row.dimmed && !row.activeFocus ? Theme.quiet * Theme.quiet : 1

        Label {
            id: numberLabel

            x: 2 * Theme.unit
            width: Math.max(8 * Theme.unit, implicitWidth + Theme.gap)
            anchors.verticalCenter: parent.verticalCenter
            font.weight: Font.DemiBold
            text: row.number
        }

        Column {
            x: numberLabel.x + numberLabel.width
            width: (bar.visible ? bar.x : row.mark ? markIcon.x : parent.width) - x - Theme.gap
            anchors.verticalCenter: parent.verticalCenter

            ScrollingLabel { width: parent.width; text: row.text; revealing: row.activeFocus }
            ScrollingLabel { width: parent.width; size: Theme.noteSize; text: row.detail; visible: text !== ""; revealing: row.activeFocus }
        }

        ProgressBar {
            id: bar

            x: parent.width - width - 2 * Theme.unit
            width: 6 * Theme.unit
            height: Theme.barHeight * 2 / 3
            anchors.verticalCenter: parent.verticalCenter
            visible: row.progress > 0 && !row.mark
            value: row.progress
        }

        Icon {
            id: markIcon

            x: parent.width - width - 2 * Theme.unit
            anchors.verticalCenter: parent.verticalCenter
            name: row.mark
        }
    }
}
