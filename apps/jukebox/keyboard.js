// The views in which the viewer types: the login and the search.

/// `edit` gets a function from the old text to the new one.
function keyboard(edit, characters, ...more) {
    const keys = Array.from(characters, character => {
        const key = button("", character, () => edit(text => (text + key.textContent).slice(0, 64)), character)
        return key
    })
    const erase = button(".wide", "erase", () => edit(text => text.slice(0, -1)), icon("erase"))
    const space = button(".wide", "space", () => edit(text => text + " "), icon("space"))
    return make(".keyboard", ...keys, space, erase, ...more)
}

const alphabet = "abcdefghijklmnopqrstuvwxyz1234567890"

/// First the name, then the password.
function login(view) {
    const values = ["guest", ""]
    let step = 1
    const fields = [texts.name, texts.password].map((label, index) =>
        button(".field", label, () => { step = index; show(); focusOn(keys.firstChild) }, make("small", label), make("b")))
    const proceed = button(".wider", "proceed", () => {
        if (step === 1)
            session.login(values[0].trim(), values[1], true, "")
        else
            fields[1].click()
    })
    const shift = button(".wide", "shift", () => {
        const isUpper = shift.classList.toggle("on")
        for (const key of Array.from(keys.children).slice(0, 26))
            key.textContent = isUpper ? key.key.toUpperCase() : key.key
    }, icon("shift"))
    const keys = keyboard(change => { values[step] = change(values[step]); show() }, alphabet + ".-_@!#", shift, proceed)
    keys.firstChild.isFirst = true

    function show() {
        fields[0].lastChild.textContent = values[0]
        fields[1].lastChild.textContent = "•".repeat(values[1].length)
        fields.forEach((field, index) => field.classList.toggle("typing", index === step))
        proceed.textContent = step === 1 ? texts.logIn : texts.next
    }

    view.watch(session, ["LoggedIn"], () => { values[1] = ""; show() })
    show()
    view.draw([make(".login", make(".fields", ...fields, make("p.quiet", texts.hint)), keys)])
}

let query = ""

function search(view) {
    const field = make(".field.typing"), results = make(".results.scrolls")

    async function type(change) {
        const asked = query = change(query).trimStart()
        field.replaceChildren(asked ? make("b", asked) : make("small", texts.searchHint))
        const found = asked && await ask("Search", asked, 0, 30, 0, 5, 0, 3, 0, 3, 0)
        if (asked === query)
            view.draw(found ? rowsOf(found) : [], results)
    }

    function rowsOf(found) {
        const songs = songsOf(found.numTracks(), index => found.track(index)), better = found.didYouMean()
        const rows = [
            ...listOf(found.numArtists(), index => link(".row", describeArtist(found.artist(index)), artistView, texts.artist)),
            ...listOf(found.numAlbums(), index => link(".row", describeAlbum(found.album(index)), albumView, texts.album)),
            ...listOf(found.numPlaylists(), index => link(".row", describePlaylist(found.playlist(index)), playlistView, texts.playlist)),
            ...songs.map((song, index) => button(".row", song.key, () => play(songs, index), cover(song.album.picture), caption(song.name, song.by))),
        ]
        const suggestion = better && button(".row", "better", () => type(() => better), fill(texts.didYouMean, better))
        return rows.length ? rows : [make("p.quiet", texts.nothingFound), suggestion]
    }

    view.draw([make(".search", make("", field, keyboard(type, alphabet)), results)])
    type(text => text)
}
