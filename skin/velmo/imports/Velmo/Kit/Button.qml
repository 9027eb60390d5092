import QtQuick 2.15

/// A button with a text, an icon or both; with an icon alone it is round.
Focusable {
    id: button

    property string text
    property string icon
    /// For a button that is a switch, and off.
    property bool dimmed

    width: text ? Math.max(18 * Theme.unit, content.width + 2 * Theme.padding + Theme.gap) : height
    height: Theme.rowHeight
    radius: height / 2

    Row {
        id: content

        anchors.centerIn: parent
        spacing: Theme.gap
        opacity: button.dimmed ? Theme.quiet * Theme.quiet : 1

        Icon { name: button.icon; anchors.verticalCenter: parent.verticalCenter }

        Label {
            width: Math.min(implicitWidth, 48 * Theme.unit)
            anchors.verticalCenter: parent.verticalCenter
            text: button.text
            font.weight: Font.Medium
        }
    }
}
