import QtQuick 2.15
import Velmo.Kit 1.0
import Velmo.State 1.0
import VelmoRuntime 1.0

/// The controls of whatever plays. Over a film they leave by themselves; with music they stay.
Page {
    id: page

    readonly property QtObject player: Playback.player
    /// Something happened a moment ago.
    property bool awake: true
    readonly property bool controlsShown: Playback.music || awake || bar.scrubbing || !activeFocus

    function wake() {
        awake = true
        glance.restart()
    }

    function turnTo(control) {
        wake()
        control.focus = true
    }

    backdrop: Playback.music ? "vivid" : "none"
    back: () => {
        if (bar.scrubbing)
            bar.cancel()
        else if (Playback.music)
            close()
        else if (!player.opened) // There is no place to lose yet.
            Playback.stop()
        else if (awake)
            awake = false
        else
            close()
    }

    Keys.onDownPressed: turnTo(buttons)
    Keys.onUpPressed: turnTo(bar)
    Keys.onTabPressed: if (!event.isAutoRepeat) awake ? awake = false : wake()
    onControlsShownChanged: if (!controlsShown) bar.focus = true
    onActiveFocusChanged: wake()

    Timer {
        id: glance

        interval: Theme.glanceTime + title.revealTime
        running: true
        onTriggered: if (!Playback.paused) page.awake = false
    }

    Connections {
        target: page.player

        function onOpenedChanged() { page.wake() }
        function onPausedChanged() { page.wake() }
        function onPositionChanged() { page.wake() }
    }

    Loader { anchors.fill: parent; active: Playback.music; source: "MusicCover.qml" }

    Spinner {
        anchors.centerIn: parent
        running: Playback.waiting && !Playback.music
        text: qsTr("Loading…")
        overVideo: page.player.opened
    }

    VideoDetails {}

    Item {
        anchors.fill: parent
        opacity: page.controlsShown ? 1 : 0

        Behavior on opacity {
            NumberAnimation { duration: Theme.pageTime; easing.type: Theme.easing }
        }

        Scrim { height: 46 * Theme.unit; visible: !Playback.music }

        ScrollingLabel {
            id: title

            x: Theme.marginX
            y: bar.y - 6 * Theme.unit
            width: Theme.contentWidth - remark.width - Theme.padding
            visible: !Playback.music && !bar.thumbnails.length
            size: Theme.chosenSize
            text: Playback.title
            elide: Text.ElideMiddle
            revealing: page.controlsShown
        }

        Label {
            id: remark

            x: Theme.width - Theme.marginX - width
            y: bar.y - 5 * Theme.unit
            visible: !bar.thumbnails.length
            size: Theme.noteSize
            text: Playback.paused ? qsTr("Paused")
                : Playback.video && bar.duration > 0
                  ? qsTr("Ends at %1").arg(Clock.time(new Date(VelmoRuntime.WallClock.now().getTime() + bar.duration - bar.position), Prefs.device.time24)) : ""
        }

        PositionBar {
            id: bar

            x: Theme.marginX
            y: 69 * Theme.unit
            width: Theme.contentWidth
            focus: true
            running: page.controlsShown && page.visible
            onScrubbingChanged: page.wake()
        }

        PlayerButtons {
            id: buttons

            anchors.horizontalCenter: parent.horizontalCenter
            y: Theme.height - Theme.marginY - height
            position: bar.position
            onCurrentChanged: page.wake()
        }

        Label {
            x: Theme.width - Theme.marginX - width
            width: 40 * Theme.unit
            anchors.verticalCenter: buttons.verticalCenter
            horizontalAlignment: Text.AlignRight
            size: Theme.noteSize
            text: Playback.nextEntry ? qsTr("Next: %1").arg(Playback.nameOf(Playback.nextEntry)) : ""
        }

        Label {
            x: buttons.current ? buttons.x + buttons.current.x + (buttons.current.width - width) / 2 : 0
            y: buttons.y - height - 1.5 * Theme.unit
            size: Theme.noteSize
            text: buttons.focus && buttons.current ? buttons.current.meaning : ""
        }
    }
}
