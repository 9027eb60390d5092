import QtQuick 2.15
import Velmo.Kit 1.0
import Velmo.State 1.0

/// The player's technical figures, if the service menu has turned them on.
Plate {
    x: Theme.marginX
    y: Theme.marginY
    width: details.width + 2 * Theme.padding
    height: details.height + Theme.padding
    radius: Theme.radius
    color: Theme.surfaceOverVideo
    visible: details.text !== ""

    Paragraph {
        id: details

        anchors.centerIn: parent
        width: Theme.paneWidth
        size: Theme.noteSize
        maximumLineCount: 16
        text: Prefs.local.videoInfo && (Playback.video || Live.playing) ? Playback.player.debugInfo.trim() : ""
    }
}
