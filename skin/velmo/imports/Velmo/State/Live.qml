pragma Singleton
import QtQuick 2.15
import Velmo.Kit 1.0
import VelmoRuntime 1.0

/// Live television: the channels, the one that is watched, and what keeps it from being seen.
QtObject {
    id: live

    enum Obstacle { None, Locked, NoSignal, OffAir, AdapterMissing, AdapterRefuses, Failed }

    readonly property QtObject tv: VelmoRuntime.LiveTV
    readonly property QtObject player: VelmoRuntime.MediaPlayerManager
    readonly property string pageName: "livetv/LivePage"

    /// In the order of their numbers; each has an `id` ("7.1"), a `name`, and may be `hidden`.
    property var allChannels: []
    readonly property var channels: allChannels.filter(channel => !channel.hidden)
    /// Changes with the key press, before the tuner follows.
    readonly property string channelId: tv.selectedChannel || channelAtStart
    property string channelAtStart
    readonly property var channel: allChannels.find(channel => channel.id === channelId) || { id: channelId, name: "" }
    readonly property OnAir onAir: OnAir { channelId: live.channelId }

    /// Holds through the short gap in which the player opens anew.
    property bool playing
    readonly property int obstacle: {
        if (failed && !Adapter.inUse)
            return Live.Obstacle.Failed
        if (failed ? Adapter.refusal : Adapter.message && (!found || Adapter.outage))
            return Live.Obstacle.AdapterRefuses
        if (failed)
            return Adapter.awaited ? Live.Obstacle.None : Live.Obstacle.AdapterMissing
        const noSignal = !tuning.running && tv.signal < 100
        if (locked && !(lock.awaited && noSignal))
            return Live.Obstacle.Locked
        if (noSignal)
            return Live.Obstacle.NoSignal
        if (tuning.running)
            return Live.Obstacle.None
        return found && !silent ? Live.Obstacle.None : Live.Obstacle.OffAir
    }

    /// What the adapter has to say while something plays, though not what was asked for.
    readonly property string remark: found && !Adapter.outage ? Adapter.message : ""

    property bool failed
    /// The last channel that its station was seen to carry.
    property string foundChannel
    readonly property bool found: foundChannel === channelId
    /// The station keeps its carrier, but sends neither picture nor sound. The adapter speaks for itself.
    readonly property bool silent: player.isLivetv && player.buffering && !Adapter.inUse

    readonly property Lock lock: Lock { onAir: live.onAir }
    readonly property bool locked: lock.closed
    /// What the player is told, and "undefined" while that must wait: a film isn't live TV, and until the next channel
    /// is found, the player is still on the one that was locked.
    readonly property var muted: Playback.active && !player.isLivetv || !(locked || found) ? undefined : locked

    /// When the box is switched on, the controller starts the last channel by itself.
    function switchOn() {
        channelAtStart = VelmoRuntime.LocalSettings.lastChannel
        tuning.restart()
        show()
    }

    /// Plays a channel, or else the last one, on whatever page is open.
    function tune(id) {
        const wanted = id || (channels.find(channel => channel.id === VelmoRuntime.LocalSettings.lastChannel) || channels[0] || {}).id
        if (!wanted || (wanted === channelId && player.isLivetv))
            return
        if (Playback.active)
            Playback.stop()
        failed = false
        foundChannel = ""
        tuning.restart()
        tv.virtualChannel = wanted
    }

    /// The same on the whole screen. Without channels it offers the scan.
    function watch(id) {
        if (!channels.length) {
            if (allChannels.length)
                editChannels()
            else
                Navigator.open("livetv/ScanPage")
            return
        }
        tune(id || (playing ? channelId : ""))
        show()
    }

    function show() {
        const page = Navigator.find(pageName)
        if (page)
            Navigator.closeAbove(page)
        else
            Navigator.open(pageName)
    }

    /// To the next higher (1) or lower (-1) channel that isn't hidden.
    function step(direction) {
        const count = allChannels.length
        const from = allChannels.findIndex(channel => channel.id === channelId)
        for (let distance = 1; distance <= count; ++distance) {
            const next = allChannels[(from + direction * distance + 2 * count) % count]
            if (!next.hidden)
                return tune(next.id)
        }
    }

    function stop() {
        player.stop()
        finish()
    }

    function finish() {
        playing = false
        Navigator.close(Navigator.find(pageName))
    }

    function tellPlayer() {
        if (muted !== undefined)
            player.mute(muted)
    }

    /// The guide knows no ratings of a hidden channel, so hiding one needs the PIN.
    function editChannels() {
        Pin.open(() => Navigator.open("livetv/EditChannelsPage"))
    }

    function unlock() {
        Pin.ask(lock.admit)
    }

    function readChannels() {
        stored.obtainData()
        allChannels = Array.from({ length: stored.rowCount() }, (_, row) => {
            const item = stored.get(row)
            return { id: item.virtualId, name: item.name.trim(), hidden: item.isFiltered }
        }).filter(channel => channel.id)
    }

    // Later, since the player then delivers its news at once, on which this depends.
    onMutedChanged: Qt.callLater(tellPlayer)
    onPlayingChanged: {
        lock.admitted = null
        tuning.restart()
    }
    onChannelIdChanged: {
        lock.admitted = null
        tuning.restart()
    }

    onRemarkChanged: if (remark) Navigator.toast(remark, "info")
    // The controller may have started the last channel while the interface was still loading.
    Component.onCompleted: {
        readChannels()
        playing = player.isLivetv
    }

    readonly property EditChannelsModel stored: EditChannelsModel {}

    // The tuner reports its signal once a second.
    readonly property Timer tuning: Timer {
        interval: Adapter.inUse ? Theme.adapterPatience : Theme.longPatience
        onTriggered: {
            if (player.isLivetv && found && !locked && !player.hasAudio() && player.audioTracksList().length > 0)
                Navigator.toast(qsTr("Velmo can’t play this sound format"), "warning")
        }
    }

    readonly property Timer gap: Timer {
        interval: Theme.pageTime
        onTriggered: if (!player.isLivetv) failed ? playing = false : finish()
    }

    readonly property Connections listChanges: Connections {
        target: VelmoRuntime.LiveTVChannels

        function onDataChanged() { readChannels() }
    }

    readonly property Connections tunerChanges: Connections {
        target: tv

        function onChannelFound(id) {
            foundChannel = id
            failed = false
        }

        function onChannelLost(id) { if (foundChannel === id) foundChannel = "" }
        function onErrorChanged() { failed = true }
    }

    readonly property Connections adapterChanges: Connections {
        target: Adapter.client

        function onStreamLost() { failed = true }
        function onOpenFailure() { failed = true }
    }

    readonly property Connections playerChanges: Connections {
        target: player

        function onIsLiveTVChanged() {
            if (player.isLivetv)
                playing = true
            else if (playing)
                gap.restart()
        }

        function onErrorChanged() { failed = failed || (playing && player.suppressErrors && player.error !== MediaError.OpenCanceled) }
    }

    readonly property Connections playbackChanges: Connections {
        target: Playback

        function onActiveChanged() { if (Playback.active) finish() }
    }

    readonly property Connections televisionChanges: Connections {
        target: VelmoRuntime.Window

        function onScreenSaverStart() { lock.admitted = null }
    }

    readonly property Connections displayChanges: Connections {
        target: Display

        function onTelevisionOnChanged() { lock.admitted = null }
    }
}
