import QtQuick 2.15
import Velmo.Kit 1.0
import Velmo.State 1.0
import VelmoRuntime 1.0
import "tracks.js" as Tracks

/// The buttons below the position bar; only those that can do something are there.
Menu {
    id: menu

    /// Milliseconds.
    property real position
    readonly property QtObject player: Playback.player
    readonly property QtObject playlist: Playback.playlist
    property var tracks: player.audioTracksList()
    property Item trackPicker

    component PlayerButton: Button {
        property string meaning

        visible: selectable
    }

    function previous() {
        if (position > 3000 || (playlist.currentIndex === 0 && !Playback.shuffled))
            player.position = 0
        else
            Playback.previous()
    }

    function offerTracks() {
        trackPicker = Navigator.pick({
            title: qsTr("Audio track"),
            options: tracks.map((track, place) => ({
                text: Tracks.languageName(track.language) || qsTr("Track %1").arg(place + 1),
                value: place,
            })),
            value: player.getAudioTrackByPos(),
            action: place => Playback.player.setAudioTrackByPos(place),
        })
    }

    horizontal: true
    spacing: 2 * Theme.unit

    Connections {
        target: menu.player

        function onAudioTracksChanged() { menu.tracks = menu.player.audioTracksList() }
        function onOpenedChanged(opened) { opened ? onAudioTracksChanged() : Navigator.close(menu.trackPicker) }
    }

    PlayerButton {
        icon: "shuffle"
        meaning: Playback.shuffled ? qsTr("Shuffle is on") : qsTr("Shuffle is off")
        selectable: Playback.music && Playback.inList
        dimmed: !Playback.shuffled
        onActivated: menu.playlist.playMode = Playback.shuffled ? Playlist.PlaylistPlayModeNormal : Playlist.PlaylistPlayModeShuffle
    }

    PlayerButton { icon: "previous"; meaning: qsTr("Previous"); selectable: Playback.inList; onActivated: menu.previous() }

    PlayerButton {
        icon: Playback.paused ? "play" : "pause"
        meaning: Playback.paused ? qsTr("Play") : qsTr("Pause")
        preferred: true
        onActivated: Playback.togglePause()
    }

    PlayerButton { icon: "next"; meaning: qsTr("Next"); selectable: Playback.inList; onActivated: Playback.next() }

    PlayerButton {
        icon: menu.playlist.repeat === Playlist.PlaylistRepeatModeOne ? "repeat1" : "repeat"
        meaning: [qsTr("Repeat is off"), qsTr("Repeat this title"), qsTr("Repeat all")][menu.playlist.repeat]
        selectable: Playback.music && menu.player.playingPlaylist
        dimmed: menu.playlist.repeat === Playlist.PlaylistRepeatModeNone
        // None, all, one.
        onActivated: menu.playlist.repeat = (menu.playlist.repeat + 2) % 3
    }

    PlayerButton { icon: "speech"; meaning: qsTr("Audio track"); selectable: menu.tracks.length > 1; onActivated: menu.offerTracks() }
    PlayerButton { icon: "stop"; meaning: qsTr("Stop"); onActivated: Playback.stop() }
}
