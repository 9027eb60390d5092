// The views that list albums, playlists and songs.

function play(songs, index) {
    if (songs[index].key === player.song?.key && player.isPlaying)
        Object.assign(player, { queue: songs, index })
    else
        player.start(songs, index)
    views.open(nowPlaying)
}

/// A tile or a row that opens the view of an album, an artist or a playlist.
const link = (kind, item, viewOf, detail = item.by) =>
    button(kind, `${viewOf.name}/${item.name}`, () => views.open(viewOf(item)), cover(item.picture), caption(item.name, detail))

function starButton(song) {
    const star = button(".round", "star/" + song.key, () => song.track.setStarred(song.track, star.classList.toggle("on")), icon("star"))
    star.classList.toggle("on", song.track.isStarred())
    return star
}

function songList(songs) {
    const rows = songs.map((song, index) => {
        const isCurrent = song.key === player.song?.key
        const mark = make("small.number", isCurrent ? icon(player.isPlaying ? "play" : "pause") : index + 1)
        const row = button(isCurrent ? ".row.current" : ".row", song.key, () => play(songs, index),
                           mark, caption(song.name, song.by), make("small", clock(song.seconds)))
        return make(".song", row, starButton(song))
    })
    return rows.length ? make(".songs.scrolls", ...rows) : make("p.quiet", texts.noSongs)
}

const about = ({ picture, name, detail }) =>
    make(".about", picture === null ? make(".cover.stars", icon("star")) : cover(picture), make("h2", name), make("p.quiet", detail))

/// A cover and its lines beside a list of songs. `read` answers them; the function returned reads them again.
function showSongs(view, read) {
    let content
    const draw = () => {
        const list = songList(content.songs)
        list.append(...content.more ?? [])
        view.draw([make(".collection", about(content), list)])
    }
    const refresh = () => { content = read(); draw() }
    view.watch(player, ["change"], draw)
    view.watch(starred, ["PlaylistUpdateInProgress"], (_, isDone) => isDone && draw())
    refresh()
    return refresh
}

const albumView = item => async view => {
    const detail = `${item.by} · ${item.year}`
    view.draw([make(".collection", about({ ...item, detail }))])
    const found = await ask("Albumbrowse", item.album)
    const songs = songsOf(found.numTracks(), index => found.track(index))
    if (view.element.isConnected)
        showSongs(view, () => ({ ...item, detail, songs }))
}

const artistView = item => async view => {
    const found = await ask("Artistbrowse", item.artist, Spotify.SP_ARTISTBROWSE_TYPE.SP_ARTISTBROWSE_FULL)
    const songs = songsOf(found.numTophitTracks(), index => found.tophitTrack(index))
    const more = listOf(found.numAlbums(), index => link(".row", describeAlbum(found.album(index)), albumView, texts.album))
    if (view.element.isConnected)
        showSongs(view, () => ({ ...item, detail: texts.artist, songs, more }))
}

const playlistView = ({ playlist }) => view => {
    const refresh = showSongs(view, () => {
        const songs = songsOf(playlist.numTracks(), index => playlist.track(index))
        return playlist === starred ? { name: texts.starred, picture: null, detail: songCount(songs.length), songs }
            : { ...describePlaylist(playlist), detail: playlist.getDescription() || songCount(songs.length), songs }
    })
    view.watch(playlist, ["PlaylistUpdateInProgress"], (_, isDone) => isDone && refresh())
    view.watch(playlist, ["PlaylistRenamed", "DescriptionChanged", "ImageChanged", "PlaylistMetadataUpdated"], refresh)
}

/// `item` answers one by its index. Since it asks the plug-in a lot, more are drawn as the focus nears the last.
function tiles(count, item, viewOf) {
    const list = make(".tiles.scrolls")
    const grow = () => list.append(...listOf(Math.min(count - list.children.length, 48),
                                             index => link(".tile", item(list.children.length + index), viewOf)))
    list.addEventListener("focusin", event => [...list.children].slice(-12).includes(event.target) && grow())
    grow()
    return list
}

let knownAlbums = []

function albums(view) {
    const draw = (count, album) => view.draw([tiles(count, album, albumView)])
    async function load() {
        const top = await ask("Toplistbrowse", Spotify.SP_TOPLIST_TYPE.SP_TOPLIST_TYPE_ALBUMS,
                              Spotify.SP_TOPLIST_REGION.SP_TOPLIST_REGION_EVERYWHERE, "")
        knownAlbums = []
        draw(top.numAlbums(), index => knownAlbums[index] = describeAlbum(top.album(index)))
    }
    view.watch(session, ["MetadataUpdated"], load)
    draw(knownAlbums.length, index => knownAlbums[index])
    load()
}

function playlists(view) {
    const container = session.Playlistcontainer()
    function draw() {
        const places = listOf(container.numPlaylists(), index => index)
            .filter(index => container.playlistType(index) === Spotify.SP_PLAYLIST_TYPE.SP_PLAYLIST_TYPE_PLAYLIST)
        const playlist = index => describePlaylist(container.playlist(places[index]))
        view.draw([places.length ? tiles(places.length, playlist, playlistView) : make("p.quiet", texts.noPlaylists)])
    }
    view.watch(container, ["ContainerLoaded", "PlaylistAdded", "PlaylistRemoved", "PlaylistMoved"], draw)
    view.watch(session, ["UserinfoUpdated"], draw)
    draw()
}
