import QtQuick 2.15
import Velmo.Kit 1.0
import Velmo.State 1.0

/// Shows the position. Left and Right move a mark, and the player follows when the keys rest;
/// in an item with thumbnails they leaf through those until OK confirms.
Item {
    id: bar

    /// Whether it is in sight, and so has to follow the player.
    property bool running
    readonly property QtObject player: Playback.player
    readonly property real duration: player.duration
    /// Milliseconds: the player's, or the mark's while scrubbing.
    property real position
    property bool scrubbing
    property var thumbnails: []
    readonly property int stepTime: 10000

    function scrub(direction, event) {
        if (!player.seekable)
            return
        if (!scrubbing)
            position = player.position
        const steps = Pace.steps(event, duration / stepTime / 30)
        if (player.mediaItem.trickPlay) {
            if (!scrubbing)
                player.trickPlayStart()
            player.trickPlaySeek(direction > 0, steps)
            position = player.trickPlayPosition
            thumbnails = player.thumbsList(5)
        } else {
            // The very end would end the title under the viewer's thumb, and begin the next.
            const last = duration > 0 ? Math.max(position, duration - Math.min(5000, duration / 10)) : Infinity
            position = Math.max(0, Math.min(last, position + direction * steps * stepTime))
            rest.restart()
        }
        scrubbing = true
    }

    function finish(seek) {
        if (!scrubbing)
            return
        rest.stop()
        if (thumbnails.length)
            player.trickPlayEnd(seek)
        else if (seek)
            player.position = position
        thumbnails = []
        scrubbing = false
    }

    function cancel() {
        finish(false)
    }

    function clockText(milliseconds) {
        const seconds = Math.max(0, Math.floor(milliseconds / 1000))
        const minutes = Math.floor(seconds / 60)
        const start = duration < 3600000 && minutes < 60 ? minutes : Math.floor(minutes / 60) + ":" + Clock.twoDigits(minutes % 60)
        return start + ":" + Clock.twoDigits(seconds % 60)
    }

    height: 3 * Theme.unit

    Keys.onLeftPressed: scrub(-1, event)
    Keys.onRightPressed: scrub(1, event)
    Keys.onReturnPressed: if (!event.isAutoRepeat) scrubbing ? finish(true) : Playback.togglePause()
    onActiveFocusChanged: finish(!thumbnails.length)

    Timer { id: rest; interval: 300; onTriggered: bar.finish(true) }

    // The player announces seeks only.
    Timer {
        interval: 250
        running: bar.running && !bar.scrubbing
        repeat: true
        triggeredOnStart: true
        onTriggered: bar.position = bar.player.position
    }

    Connections {
        target: bar.player

        function onOpenedChanged(opened) { if (!opened) bar.cancel() }
    }

    ProgressBar {
        id: progress

        width: parent.width
        anchors.verticalCenter: parent.verticalCenter
        value: bar.duration > 0 ? bar.position / bar.duration : 0
    }

    Plate {
        x: Math.round(Math.min(1, progress.value) * parent.width - width / 2)
        width: parent.height
        height: width
        color: Theme.text
        borderColor: Theme.accent
        borderWidth: Theme.unit / 2
        scale: bar.activeFocus ? 1 : 0

        Behavior on scale {
            NumberAnimation { duration: Theme.focusTime; easing.type: Theme.easing }
        }
    }

    Figures { y: parent.height + Theme.unit / 2; text: bar.clockText(bar.position) }

    Figures {
        x: parent.width - width
        y: parent.height + Theme.unit / 2
        color: Theme.note
        visible: bar.duration > 0
        text: bar.clockText(bar.duration)
    }

    Row {
        anchors.horizontalCenter: parent.horizontalCenter
        y: -height - 3 * Theme.unit
        spacing: 2 * Theme.unit

        Repeater {
            model: bar.thumbnails.length

            Image {
                readonly property bool chosen: 2 * index + 1 === bar.thumbnails.length

                width: (chosen ? 32 : 24) * Theme.unit
                height: width * 9 / 16
                anchors.bottom: parent ? parent.bottom : undefined
                source: Theme.picture((bar.thumbnails[index] || {}).url || "")
                fillMode: Image.PreserveAspectFit
                asynchronous: true

                Rectangle {
                    anchors.fill: parent
                    visible: parent.chosen
                    color: "transparent"
                    border.color: Theme.text
                    border.width: Theme.frameWidth
                }
            }
        }
    }
}
