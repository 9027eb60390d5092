// The browser tells the viewer's language. It knows English and Spanish.

const texts = {
    en: {
        albums: "Albums", search: "Search", playlists: "Playlists", starred: "Starred", nowPlaying: "Now playing",
        logIn: "Log in", logOut: "Log out", leave: "Leave", name: "Name", password: "Password", next: "Next",
        hint: "No account? Use “guest”, password “music”.", wrongLogin: "The name or the password is wrong.",
        unreachable: "The music service can’t be reached.", unplayable: "This song can’t be played.",
        song: "1 song", songs: "% songs", artist: "Artist", album: "Album", playlist: "Playlist", upNext: "Up next: %",
        searchHint: "Songs, albums, artists", nothingFound: "Nothing found.", didYouMean: "Did you mean “%”?",
        noSongs: "No songs here yet.", noPlaylists: "No playlists yet.", silence: "Choose a song, and it shows here.",
    },
    es: {
        albums: "Álbumes", search: "Buscar", playlists: "Listas", starred: "Favoritas", nowPlaying: "Sonando",
        logIn: "Iniciar sesión", logOut: "Cerrar sesión", leave: "Salir", name: "Nombre", password: "Contraseña", next: "Siguiente",
        hint: "¿Sin cuenta? Usa “guest”, contraseña “music”.", wrongLogin: "El nombre o la contraseña no son correctos.",
        unreachable: "No hay conexión con el servicio de música.", unplayable: "No se puede reproducir esta canción.",
        song: "1 canción", songs: "% canciones", artist: "Artista", album: "Álbum", playlist: "Lista", upNext: "A continuación: %",
        searchHint: "Canciones, álbumes, artistas", nothingFound: "No hay resultados.", didYouMean: "¿Quisiste decir “%”?",
        noSongs: "Aún no hay canciones.", noPlaylists: "Aún no hay listas.", silence: "Elige una canción y aparecerá aquí.",
    },
}[navigator.language.startsWith("es") ? "es" : "en"]

const fill = (text, value) => text.replace("%", () => value)
const songCount = count => count === 1 ? texts.song : fill(texts.songs, count)
const clock = seconds => seconds === Infinity ? "" : `${Math.floor(seconds / 60)}:${String(Math.floor(seconds % 60)).padStart(2, "0")}`
