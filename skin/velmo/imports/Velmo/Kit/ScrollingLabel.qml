import QtQuick 2.15

/// A Label that, while `revealing`, moves a text that is too long for it past the viewer, a few times.
Item {
    id: frame

    property alias text: label.text
    property alias size: label.size
    property alias color: label.color
    property alias font: label.font
    property alias horizontalAlignment: label.horizontalAlignment
    property int elide: Text.ElideRight
    property bool revealing

    readonly property real excess: label.implicitWidth - width
    /// How long the text moves until its end is in sight.
    readonly property int revealTime: Math.max(0, excess) / Theme.readingSpeed * 1000
    readonly property bool moving: label.x < 0

    implicitWidth: label.implicitWidth
    implicitHeight: label.implicitHeight
    clip: moving

    onTextChanged: if (passage.item) passage.item.restart()

    Label {
        id: label

        // Not moved by the passage itself, which takes one more step after it was let go.
        x: passage.item ? passage.item.place : 0
        width: frame.width
        elide: frame.moving ? Text.ElideNone : frame.elide
    }

    Loader {
        id: passage

        active: frame.revealing && frame.visible && frame.excess > 1

        sourceComponent: SequentialAnimation {
            id: animation

            property real place

            running: true
            loops: 3
            onStopped: place = 0

            PropertyAction { target: animation; property: "place"; value: 0 }
            PauseAnimation { duration: Theme.readingPause }
            NumberAnimation { target: animation; property: "place"; to: -frame.excess; duration: frame.revealTime }
            PauseAnimation { duration: 2 * Theme.readingPause }
        }
    }
}
