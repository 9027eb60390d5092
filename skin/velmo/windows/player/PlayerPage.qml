import QtQuick 2.15
import Velmo.Kit 1.0
import Velmo.State 1.0
import VelmoRuntime 1.0

/// The controls of whatever plays. Over a film they leave by themselves; with music they stay.
Page {
    id: page

    readonly property QtObject player: Playback.player
    readonly property bool controlsShown: Playback.music || glance.running || player.paused || bar.scrubbing || !activeFocus

    function turnTo(control) {
        glance.restart()
        control.focus = true
    }

    backdrop: Playback.music ? "vivid" : "none"
    back: () => {
        if (bar.scrubbing)
            bar.cancel()
        else if (Playback.music)
            close()
        else if (buttons.focus && controlsShown)
            bar.focus = true
        else
            Playback.stop()
    }

    Keys.onDownPressed: turnTo(buttons)
    Keys.onUpPressed: turnTo(bar)
    Keys.onTabPressed: glance.running = !glance.running
    onControlsShownChanged: if (!controlsShown) bar.focus = true
    onActiveFocusChanged: glance.restart()

    Timer { id: glance; interval: Theme.glanceTime; running: true }

    Connections {
        target: page.player

        function onOpenedChanged() { glance.restart() }
        function onPausedChanged() { glance.restart() }
        function onPositionChanged() { glance.restart() }
    }

    Loader { anchors.fill: parent; active: Playback.music; source: "MusicCover.qml" }

    Spinner {
        anchors.centerIn: parent
        running: page.player.buffering || (!page.player.opened && !page.player.mediaItem.noLoadingAnim)
        text: qsTr("Loading…")
    }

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
            text: Prefs.local.videoInfo && Playback.video ? page.player.debugInfo : ""
        }
    }

    Item {
        anchors.fill: parent
        opacity: page.controlsShown ? 1 : 0

        Behavior on opacity {
            NumberAnimation { duration: Theme.pageTime; easing.type: Theme.easing }
        }

        Scrim { height: 44 * Theme.unit; visible: !Playback.music }

        Label {
            x: Theme.marginX
            y: bar.y - 6 * Theme.unit
            width: Theme.contentWidth - remark.width - Theme.padding
            visible: !Playback.music && !bar.thumbnails.length
            size: Theme.chosenSize
            text: Playback.title
        }

        Label {
            id: remark

            x: Theme.width - Theme.marginX - width
            y: bar.y - 5 * Theme.unit
            visible: !bar.thumbnails.length
            size: Theme.noteSize
            text: page.player.paused ? qsTr("Paused")
                : Playback.video && bar.duration > 0
                  ? qsTr("Ends at %1").arg(Clock.time(new Date(Date.now() + bar.duration - bar.position), Prefs.device.time24)) : ""
        }

        PositionBar {
            id: bar

            x: Theme.marginX
            y: 71 * Theme.unit
            width: Theme.contentWidth
            focus: true
            running: page.controlsShown && page.visible
            onScrubbingChanged: glance.restart()
        }

        PlayerButtons {
            id: buttons

            anchors.horizontalCenter: parent.horizontalCenter
            y: Theme.height - Theme.marginY - height
            position: bar.position
            onCurrentChanged: glance.restart()
        }

        Label {
            x: Theme.width - Theme.marginX - width
            width: 40 * Theme.unit
            anchors.verticalCenter: buttons.verticalCenter
            anchors.verticalCenterOffset: 2 * Theme.unit
            horizontalAlignment: Text.AlignRight
            size: Theme.noteSize
            text: Playback.nextEntry ? qsTr("Next: %1").arg(Playback.nameOf(Playback.nextEntry)) : ""
        }

        Label {
            x: Theme.marginX
            width: 40 * Theme.unit
            anchors.verticalCenter: buttons.verticalCenter
            anchors.verticalCenterOffset: 2 * Theme.unit
            size: Theme.noteSize
            text: buttons.focus && buttons.current ? buttons.current.meaning : ""
        }
    }
}
