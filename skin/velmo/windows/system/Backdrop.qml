import QtQuick 2.15
import Velmo.Kit 1.0
import Velmo.State 1.0

/// The chosen picture behind the pages.
Item {
    /// A Page's `backdrop`.
    property string kind

    anchors.fill: parent
    visible: kind !== "none"

    Image {
        anchors.fill: parent
        source: Prefs.background ? "file://" + Prefs.background : ""
        // It has no fine detail, and scaling it smoothly would be the dearest part of every frame.
        smooth: false
    }

    Rectangle { anchors.fill: parent; color: Theme.veil; visible: parent.kind === "calm" }

    Image {
        x: Theme.marginX
        y: Theme.marginY + 2.5 * Theme.unit
        visible: parent.kind === "vivid"
        source: Theme.texture("logo")
    }
}
