import QtQuick 2.15
import Velmo.Kit 1.0
import Velmo.State 1.0
import VelmoRuntime 1.0

/// Live TV or a film in a small window, while it plays. A page that has one sets `insetsVideo` to this item's
/// `visible`; on the others it is in the corner.
Item {
    property bool wanted: true

    height: width * 9 / 16
    // The interface has a picture for each eye in 3D, but the video has one, which lies across both.
    visible: wanted && (Live.playing || Playback.video) && Display.mode3d === 0

    VideoInset { anchors.fill: parent; radius: Theme.radius }

    ObstacleNotice { anchors.fill: parent; radius: Theme.radius; brief: true }

    Plate { anchors.fill: parent; anchors.margins: -1; radius: Theme.radius; borderColor: Theme.track; borderWidth: Theme.hairline }
}
