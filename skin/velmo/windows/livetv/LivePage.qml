import QtQuick 2.15
import Velmo.Kit 1.0
import Velmo.State 1.0
import "../player"
import "../player/tracks.js" as Tracks

/// Live TV on the whole screen. Back leaves it playing, and what goes wrong is told in the picture's
/// place, so that Up and Down always lead on.
Page {
    id: page

    /// A key was pressed, or the channel changed, a moment ago.
    property bool awake: true

    function wake() {
        awake = true
        glance.restart()
    }

    function zap(direction) {
        Live.step(direction)
        wake()
    }

    /// First the banner, then the programme's details.
    function tellMore() {
        if (!awake)
            wake()
        else if (Live.onAir.now)
            Guide.showDetails(Live.channel, Live.onAir.now)
        else
            awake = false
    }

    function offerOptions() {
        const tracks = Live.player.audioTracksList().map((track, place) => ({
            text: Tracks.languageName(track.language) || qsTr("Track %1").arg(place + 1),
            value: place,
        }))
        const track = Live.player.getAudioTrackByPos()
        const previous = Live.channels.find(channel => channel.id === Live.tv.previousVirtualChannel && channel.id !== Live.channelId)
        const options = [
            previous && { icon: "swap", text: qsTr("Previous channel"), note: previous.id, value: () => Live.tune(previous.id) },
            tracks.length && {
                icon: "speech", text: qsTr("Audio language"), note: tracks[track].text,
                value: () => Navigator.pick({
                    title: qsTr("Audio language"), shaded: false, options: tracks, value: track,
                    action: place => Live.player.setAudioTrackByPos(place),
                }),
            },
            { icon: "list", text: qsTr("Edit channels"), value: Live.editChannels },
            { icon: "stop", text: qsTr("Stop live TV"), value: Live.stop },
        ]
        Navigator.pick({ title: qsTr("Options"), shaded: false, options: options.filter(Boolean), action: command => command() })
    }

    backdrop: "none"
    back: () => awake && Live.obstacle === Live.Obstacle.None ? awake = false : close()

    Keys.onPressed: {
        event.accepted = [Qt.Key_Play, Qt.Key_MediaPlay, Qt.Key_Pause].includes(event.key)
        if (event.accepted)
            Navigator.toast(qsTr("Live TV can’t be paused"), "info")
    }
    Keys.onUpPressed: zap(1)
    Keys.onDownPressed: zap(-1)
    Keys.onRightPressed: if (!event.isAutoRepeat) offerOptions()
    Keys.onLeftPressed: if (!event.isAutoRepeat) Navigator.open("guide/GuidePage")
    Keys.onTabPressed: if (!event.isAutoRepeat) tellMore()
    Keys.onReturnPressed: {
        if (event.isAutoRepeat)
            return
        if (Live.obstacle === Live.Obstacle.Locked)
            Live.unlock()
        else
            Navigator.open("livetv/ChannelList")
    }

    onVisibleChanged: {
        wake()
        if (visible && Display.mode3d !== 0)
            Navigator.toast(qsTr("3D is on. Turn it off in Settings, Display and 3D."), "display")
    }

    Timer { id: glance; interval: Theme.glanceTime; running: true; onTriggered: page.awake = false }

    // Until the tuning adapter is back.
    Timer { interval: Theme.retryTime; repeat: true; running: Live.failed && Adapter.inUse && page.visible; onTriggered: Live.tv.play() }

    Connections {
        target: Live

        function onChannelIdChanged() { page.wake() }
    }

    Connections {
        target: Adapter

        function onAlertChanged() { page.wake() }
    }

    ObstacleNotice { anchors.fill: parent; spoken: page.activeFocus }
    Spinner { anchors.centerIn: parent; running: !Live.found && Live.obstacle === Live.Obstacle.None }
    AlertStrip { visible: Adapter.alert && page.awake }
    VideoDetails {}

    Banner {
        x: Theme.marginX
        y: Theme.height - Theme.marginY - height
        opacity: page.activeFocus && (page.awake || Live.obstacle !== Live.Obstacle.None) ? 1 : 0

        Behavior on opacity {
            NumberAnimation { duration: Theme.focusTime; easing.type: Theme.easing }
        }
    }
}
