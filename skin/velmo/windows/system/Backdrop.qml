import QtQuick 2.15
import Velmo.Kit 1.0
import Velmo.State 1.0

/// What lies behind the pages: the chosen picture, or a dark glass while a video plays below.
Item {
    /// A Page's `backdrop`.
    property string kind
    readonly property bool glass: Playback.video || (Live.playing && !(Navigator.scene && Navigator.scene.insetsVideo))

    anchors.fill: parent
    visible: kind !== "none"

    Image {
        anchors.fill: parent
        visible: !parent.glass
        source: Prefs.background ? "file://" + Prefs.background : ""
        // It has no fine detail, and scaling it smoothly would be the dearest part of every frame.
        smooth: false
    }

    Rectangle {
        anchors.fill: parent
        color: parent.glass ? Theme.surfaceOverVideo : Theme.veil
        visible: parent.glass || parent.kind === "calm"
    }

    Image {
        x: Theme.marginX
        y: Theme.marginY + 2.5 * Theme.unit
        visible: parent.kind === "vivid"
        source: Theme.texture("logo")
    }
}
