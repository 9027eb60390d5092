// The song that plays: large with its controls, and as a line under the other views.

const seekSeconds = 10

/// Has an update(), which follows the player.
function timeline() {
    const played = make("small"), bar = make("progress")
    const line = make(".timeline", played, bar, make("small", clock(player.song.seconds)))
    line.update = () => {
        const second = Math.floor(player.position)
        // The screen is redrawn only when the second has changed.
        if (played.textContent !== clock(second)) {
            played.textContent = clock(second)
            bar.value = second / player.song.seconds
        }
    }
    line.update()
    return line
}

function nowPlaying(view) {
    function draw() {
        const { song, nextSong } = player
        if (!song)
            return view.draw([make("p.quiet", texts.silence)])
        const seek = button(".seek", "seek", () => player.toggle(), timeline())
        seek.keys = {
            ArrowLeft: () => player.seek(player.position - seekSeconds),
            ArrowRight: () => player.seek(player.position + seekSeconds),
            ArrowDown: () => focusOn(toggle),
        }
        const toggle = button(".round", "toggle", () => player.toggle(), icon(player.isPlaying ? "pause" : "play"))
        toggle.isFirst = true
        view.draw([make(".playing",
            cover(song.album.picture),
            make("", make("h2", song.name), make("p", song.by), make("p.quiet", `${song.album.name} · ${song.album.year}`),
                 make("small", nextSong ? fill(texts.upNext, nextSong.name) : "")),
            seek,
            make(".controls", button(".round", "previous", () => player.previous(), icon("previous")), toggle,
                 button(".round", "next", () => player.next(), icon("next")), starButton(song)))])
    }
    view.watch(player, ["change"], draw)
    draw()
}

player.addEventListener("progress", () => document.querySelectorAll(".timeline").forEach(line => line.update()))

player.addEventListener("change", () => {
    const { song } = player
    $("footer").hidden = !song
    if (song)
        $("footer").replaceChildren(cover(song.album.picture), caption(song.name, song.by), icon(player.isPlaying ? "play" : "pause"), timeline())
})
