import QtQuick 2.15

/// A picture with a caption below it, for rows of tiles and grids. The caption hangs below the
/// tile's own height.
Focusable {
    id: tile

    property alias text: caption.text
    property alias textSize: caption.size
    property alias picture: picture
    /// Stands in while there is no picture.
    property string icon

    width: 21 * Theme.unit
    height: 14 * Theme.unit
    frameGap: 2 * Theme.frameWidth

    Icon {
        anchors.centerIn: parent
        name: picture.status === Image.Ready ? "" : tile.icon
        large: true
        opacity: Theme.quiet
    }

    Image {
        id: picture

        anchors.fill: parent
    }

    ScrollingLabel {
        id: caption

        y: parent.height + 1.5 * Theme.unit
        anchors.horizontalCenter: parent.horizontalCenter
        width: parent.width + Theme.unit
        // The names that cameras give differ only at their ends.
        elide: Text.ElideMiddle
        revealing: tile.activeFocus
        horizontalAlignment: moving ? Text.AlignLeft : Text.AlignHCenter
        color: tile.activeFocus ? Theme.text : Theme.note
        font.weight: Font.Medium
    }
}
