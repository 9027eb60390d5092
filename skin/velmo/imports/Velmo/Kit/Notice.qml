import QtQuick 2.15

/// Stands where there is nothing to show, and says why.
Column {
    id: notice

    property string icon
    property string title
    property string text

    width: 72 * Theme.unit
    spacing: 2 * Theme.unit

    Icon { name: notice.icon; large: true; opacity: Theme.quiet; anchors.horizontalCenter: parent.horizontalCenter }
    Label { width: parent.width; text: notice.title; visible: text !== ""; size: Theme.chosenSize; horizontalAlignment: Text.AlignHCenter }
    Paragraph { width: parent.width; text: notice.text; horizontalAlignment: Text.AlignHCenter }
}
