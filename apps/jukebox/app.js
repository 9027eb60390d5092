// The session, the menu and the remote control. The arrows come as "ArrowUp" and so on, OK as "Enter", Back as
// "Escape", and Play/Pause as "MediaPlayPause".

/// The user's starred songs; null while nobody is logged in.
let starred = null
/// The menu's entry whose view is shown.
let shownEntry = null

const leave = () => opera.postPlatformMessage("exit_to_application_menu")
const enterMenu = () => shownEntry ? shownEntry.focus() : leave()

function entry(text, build) {
    const element = button("", text, () => views.top.focus(), text)
    element.onfocus = () => {
        if (shownEntry === element)
            return
        shownEntry?.classList.remove("shown")
        shownEntry = element
        element.classList.add("shown")
        views.reset(build)
    }
    return element
}

function showLibrary() {
    starred = session.starredCreate()
    $("nav").replaceChildren(entry(texts.albums, albums), entry(texts.search, search), entry(texts.playlists, playlists),
                             entry(texts.starred, playlistView({ playlist: starred })), entry(texts.nowPlaying, nowPlaying),
                             button(".apart", "logOut", logOut, texts.logOut), button("", "leave", leave, texts.leave))
    $("nav").firstChild.focus()
}

function showLogin() {
    player.stop()
    starred = shownEntry = null
    knownAlbums = []
    pictures.clear()
    $("nav").replaceChildren()
    views.reset(login)
}

function logOut() {
    showLogin()
    session.forgetMe()
    session.logout()
}

function loggedIn(error) {
    const { SP_ERROR_OK, SP_ERROR_BAD_USERNAME_OR_PASSWORD } = Spotify.SP_ERROR
    if (error === SP_ERROR_OK)
        return showLibrary()
    tell(error === SP_ERROR_BAD_USERNAME_OR_PASSWORD ? texts.wrongLogin : texts.unreachable)
    if (!views.top)
        showLogin()
}

function menuKeys(focused) {
    return {
        ArrowUp: () => focused.previousSibling?.focus(),
        ArrowDown: () => focused.nextSibling?.focus(),
        ArrowRight: () => views.top.focus(),
        Escape: leave,
    }
}

function viewKeys(focused) {
    const move = key => () => {
        const target = focused.key === undefined ? views.top?.buttons[0] : neighbour(views.top.buttons, key)
        if (target)
            focusOn(target)
        else if (key === "ArrowLeft")
            shownEntry?.focus()
    }
    return {
        ...Object.fromEntries(Object.keys(directions).map(key => [key, move(key)])),
        Escape: () => views.stack.length > 1 ? views.back() : enterMenu(),
        ...focused.keys,
    }
}

addEventListener("keydown", event => {
    const focused = document.activeElement
    const keys = {
        Enter: () => focused.click(),
        MediaPlayPause: () => player.toggle(),
        ...$("nav").contains(focused) ? menuKeys(focused) : viewKeys(focused),
    }
    // Otherwise the browser would move the focus as well.
    event.preventDefault()
    keys[event.key]?.()
})

try {
    Spotify.SessionConfig.userAgent = "Jukebox"
    session.create(Spotify.SessionConfig)
    session.addEventListener("LoggedIn", loggedIn)
    session.addEventListener("LoggedOut", () => starred && showLogin())
    session.addEventListener("MessageToUser", tell)
    session.addEventListener("StreamingError", () => player.skipUnplayable())
    Spotify.SpotifyPlugin.addEventListener("TrackProgress", position => player.hear(position))
    if (session.relogin() !== Spotify.SP_ERROR.SP_ERROR_OK)
        showLogin()
} catch {
    views.open(view => view.draw([make("p.quiet", texts.unreachable), button("", "leave", leave, texts.leave)]))
}
