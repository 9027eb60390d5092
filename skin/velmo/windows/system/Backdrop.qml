import QtQuick 2.15
import Velmo.Kit 1.0
import Velmo.State 1.0

/// What lies behind the pages: the chosen picture, or a dark glass while a video plays below.
Item {
    /// A Page's `backdrop`.
    property string kind

    anchors.fill: parent
    visible: kind !== "none"

    Image {
        anchors.fill: parent
        visible: !Playback.video
        source: Prefs.background ? "file://" + Prefs.background : ""
        // It has no fine detail, and scaling it smoothly would be the dearest part of every frame.
        smooth: false
    }

    Rectangle {
        anchors.fill: parent
        color: Playback.video ? Theme.surfaceOverVideo : Theme.veil
        visible: Playback.video || parent.kind === "calm"
    }

    Image {
        x: Theme.marginX
        y: Theme.marginY + 2.5 * Theme.unit
        visible: parent.kind === "vivid"
        source: Theme.texture("logo")
    }
}
