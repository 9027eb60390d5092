pragma Singleton
import QtQuick 2.15
import Velmo.Kit 1.0
import VelmoRuntime 1.0

/// What plays, whoever started it: brings the player's page to the front, goes on to the next
/// title, and tells of errors. Films and music take turns on the one playlist.
QtObject {
    readonly property QtObject player: VelmoRuntime.MediaPlayerManager
    readonly property QtObject playlist: VelmoRuntime.MusicPlaylist

    /// These three hold their values through the short gap between two titles.
    property bool active
    property bool music
    property string title
    readonly property bool video: active && !music
    /// By the viewer: the player also pauses while it waits for a stream.
    readonly property bool paused: player.paused && !player.buffering
    /// For the title to load, or for more of it.
    readonly property bool waiting: player.buffering || player.seeking || (!player.opened && !player.mediaItem.noLoadingAnim)

    /// The place of the entry that the viewer chose, and which way he left it.
    property int chosen
    property bool backwards

    readonly property bool shuffled: playlist.playMode === Playlist.PlaylistPlayModeShuffle
    readonly property bool inList: player.playingPlaylist && playlist.count > 1
    readonly property QtObject currentEntry: player.playingPlaylist ? playlist.at(playlist.currentIndex) : null
    /// The entry that follows, where that is known.
    readonly property QtObject nextEntry: !inList || shuffled || playlist.repeat === Playlist.PlaylistRepeatModeOne ? null
        : playlist.at(playlist.repeat === Playlist.PlaylistRepeatModeAll ? (playlist.currentIndex + 1) % playlist.count
                                                                         : playlist.currentIndex + 1)

    /// Plays an entry of the folder shown, and then the others of its kind. The one that is on goes on.
    function play(entry) {
        if (active && currentEntry && String(currentEntry.virtualUrl) === String(entry.virtualUrl))
            return show()
        player.stop()
        if (entry.mediaType !== LocalSource.MediaTypeAudio) {
            playlist.playMode = Playlist.PlaylistPlayModeNormal
            playlist.repeat = Playlist.PlaylistRepeatModeNone
        }
        VelmoRuntime.LocalMedia.fillPlaylistSources(entry.mediaType, playlist)
        playlist.setCurrentIndexByVirtualUrl(entry.virtualUrl)
        playFrom(playlist.currentIndex)
    }

    function playFrom(index) {
        music = playlist.at(index).mediaType === LocalSource.MediaTypeAudio
        playlist.currentIndex = chosen = index
        backwards = false
        title = nameOf(playlist.at(index))
        active = true
        show()
        player.playlistSource = playlist
        player.playingPlaylist = true
    }

    function next() {
        backwards = false
        player.playlistNext()
    }

    function previous() {
        backwards = true
        player.playlistPrev()
    }

    function togglePause() {
        if (paused)
            player.play()
        else
            player.pause()
    }

    function stop() {
        player.stop()
        finish()
    }

    function show() {
        const page = Navigator.find("player/PlayerPage")
        if (page)
            Navigator.closeAbove(page)
        else
            Navigator.open("player/PlayerPage")
    }

    /// An entry's name without the ending of its file.
    function nameOf(entry) {
        return !entry ? "" : entry.isFolder || entry.type !== LocalSource.SOURCE_TYPE_USB ? entry.name : stem(entry.name)
    }

    function stem(fileName) {
        return fileName.replace(/(.)\.\w{2,4}$/, "$1")
    }

    function titleOf(item) {
        const entry = player.playingPlaylist ? playlist.at(playlist.currentIndex) : null
        if (entry) // The tags of a song name it better than its file does.
            return music && item.title && item.title !== entry.name ? item.title : nameOf(entry)
        const fileName = String(item.url).split(/[?#]/)[0].split("/").pop()
        return item.title && item.title !== fileName ? item.title : stem(fileName)
    }

    function finish() {
        active = false
        music = false
        title = ""
        Navigator.close(Navigator.find("player/PlayerPage"))
    }

    function explain(error) {
        switch (player.errorCause) {
        case MediaError.MissingOrDamaged: return qsTr("It is missing or damaged.")
        case MediaError.UnsupportedFormat: return qsTr("Velmo can’t play this format.")
        case MediaError.NoAnswer: return qsTr("The server doesn’t answer. Check your network and try again.")
        case MediaError.NotOnServer: return qsTr("The server doesn’t have it, or no longer.")
        case MediaError.RefusedByServer: return qsTr("Its source doesn’t allow it to be played here.")
        case MediaError.ServerFault: return qsTr("The server has a problem. Try again later.")
        case MediaError.UntrustedServer: return qsTr("The server’s certificate isn’t valid, so the connection wouldn’t be safe.")
        case MediaError.ConnectionLost: return qsTr("The connection to the server was lost. Check your network and try again.")
        case MediaError.NetworkDown: return qsTr("The network is down. Check the cable or the Wi-Fi.")
        }
        switch (error) {
        case MediaError.ResourceError: return qsTr("It can’t be read. It may be damaged, or its drive was unplugged.")
        case MediaError.FormatError: return qsTr("Velmo can’t play this format.")
        case MediaError.NetworkError: return qsTr("The connection failed. Check your network and try again.")
        case MediaError.AccessDeniedError: return qsTr("Its source doesn’t allow it to be played here.")
        case MediaError.ServiceMissingError: return qsTr("Its source isn’t available right now.")
        default: return qsTr("Something went wrong. Try again, and restart Velmo if that doesn’t help.")
        }
    }

    /// An episode that breaks off is not: the next one may tell how it ends.
    function isBad() {
        return player.errorCause === MediaError.UnsupportedFormat || player.errorCause === MediaError.MissingOrDamaged
            || (music && player.error === MediaError.ResourceError)
    }

    /// One bad title doesn't stop the others, except where the viewer asked for that very one.
    function skip() {
        if (!player.playingPlaylist || playlist.currentIndex === chosen || playlist.repeat === Playlist.PlaylistRepeatModeOne)
            return false
        const name = nameOf(currentEntry)
        backwards && playlist.currentIndex > 0 ? player.playlistPrev() : player.playlistNext()
        if (player.playingPlaylist)
            Navigator.toast(qsTr("Can’t play “%1”").arg(name), "warning")
        return player.playingPlaylist
    }

    function fail(error) {
        const following = player.playingPlaylist ? playlist.currentIndex + 1 : -1
        const buttons = [{ text: qsTr("OK") }]
        if (playlist.at(following))
            buttons.push({ text: qsTr("Play next"), action: () => playFrom(following) })
        if (player.playingPlaylist)
            title = nameOf(playlist.at(playlist.currentIndex))
        if (isBad() && skip())
            return
        const heading = title ? qsTr("Can’t play “%1”").arg(title) : qsTr("Can’t play this")
        stop()
        Navigator.close(Navigator.find("PlaybackError"))
        Navigator.ask({ objectName: "PlaybackError", icon: "warning", title: heading, text: explain(error), buttons: buttons })
    }

    /// The player leaves out a track that it can't decode, and plays the other. Without its picture, a film is only
    /// for the viewer who chose it, or when nothing follows.
    function tellWhatIsMissing() {
        if (!player.isVideo || (!player.hasVideo() && nextEntry && skip()))
            return
        if (!player.hasVideo())
            Navigator.toast(qsTr("Velmo can’t show this picture format"), "warning")
        else if (!player.hasAudio() && player.audioTracksList().length > 0)
            Navigator.toast(qsTr("Velmo can’t play this sound format"), "warning")
    }

    /// Asks the player itself: its signals are queued, and an item may be gone when they arrive.
    function hasItem() {
        return (player.mediaStatus === MediaStatus.LoadingMedia || player.mediaStatus === MediaStatus.LoadedMedia)
            && !player.mediaItem.live
    }

    // Keeps the page through a stop that an open follows at once. A playlist is not over, however
    // long its next title takes to open.
    readonly property Timer gap: Timer {
        interval: Theme.pageTime
        onTriggered: if (!hasItem() && !player.playingPlaylist) finish()
    }

    readonly property Connections changes: Connections {
        target: player

        function onMediaStatusChanged(status) {
            if (status === MediaStatus.EndOfMedia)
                next()
            // An error names the item also when it has failed before this signal came.
            if (status === MediaStatus.LoadingMedia && !player.mediaItem.live)
                title = titleOf(player.mediaItem)
            // With the end of one item the player may be loading the next, of which its mediaItem knows nothing yet.
            if (!hasItem() || (status !== MediaStatus.LoadingMedia && status !== MediaStatus.LoadedMedia)) {
                gap.restart()
                return
            }
            if (player.mediaStatus === MediaStatus.LoadedMedia) {
                music = player.isMusic
                tellWhatIsMissing()
            }
            title = titleOf(player.mediaItem)
            active = true
            if (!player.playingPlaylist && player.mediaItem.autoMediaWindow)
                show()
        }

        function onPlayingTracksChanged() {
            if (player.mediaStatus === MediaStatus.LoadedMedia && (player.hasVideo() || player.hasAudio()))
                tellWhatIsMissing()
        }

        function onPlayingPlaylistChanged() { gap.restart() }

        function onErrorChanged() {
            if (player.error !== MediaError.NoError && player.error !== MediaError.OpenCanceled && !player.suppressErrors)
                fail(player.error)
        }
    }
}
