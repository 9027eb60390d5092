// The music plug-in, as promises and plain values. Each call of it crosses to another process, so what a view
// shows is read once.

const session = window.Spotify?.Session

const listOf = (count, item) => Array.from({ length: count }, (_, index) => item(index))
const ask = (kind, ...values) => new Promise(resolve => Spotify[kind].create(...values, resolve))

/// The plug-in throws for what the catalogue lacks.
function ifAny(read) {
    try {
        return read()
    } catch {
        return undefined
    }
}

const describeArtist = artist => ({ artist, name: artist.name(), picture: ifAny(() => artist.portrait(0)) })

const describeAlbum = album =>
    ({ album, name: album.name(), by: album.artist().name(), year: album.year(), picture: ifAny(() => album.cover(0)) })

const describePlaylist = playlist =>
    ({ playlist, name: playlist.name(), by: songCount(playlist.numTracks()), picture: playlist.getImage() })

/// Where the service knows no length, it is infinite.
function describeSong(track) {
    const album = describeAlbum(track.album()), name = track.name()
    const by = listOf(track.numArtists(), index => track.artist(index).name()).join(", ")
    return { track, name, by, album, key: `${album.name}/${name}`, seconds: track.duration() / 1000 || Infinity }
}

const songsOf = (count, track) => listOf(count, track).filter(track => !track.isPlaceholder()).map(describeSong)

const pictures = new Map()

/// Resolves to an address for an <img>, or to nothing.
function pictureOf(id) {
    if (!id || pictures.has(id))
        return Promise.resolve(pictures.get(id))
    pictures.set(id, new Promise(resolve => Spotify.SpImage.create(id).addEventListener("ImageLoaded", image => {
        image.removeEventListener("ImageLoaded")
        resolve(ifAny(() => "data:image/jpeg;base64," + image.data()))
    })))
    return pictures.get(id)
}
