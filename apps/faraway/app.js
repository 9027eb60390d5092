// The menu and the remote control. The arrows come as "ArrowUp" and so on, OK as "Enter", Back as "Escape",
// and Play/Pause as "MediaPlayPause". Home never reaches an app.

const entries = Array.from($("nav").children)
const panes = [film, pictures]
let shown = film

const leave = () => opera.postPlatformMessage("exit_to_application_menu")
const enterPane = () => (shown.lastFocused || shown.buttons[0]).focus()
const enterMenu = () => entries[panes.indexOf(shown)].focus()

panes.forEach((pane, index) => {
    entries[index].onfocus = () => show(pane)
    entries[index].onclick = enterPane
    pane.section.addEventListener("focusin", event => pane.lastFocused = event.target)
})
$("#leaveEntry").onclick = leave

function show(pane) {
    shown = pane
    if (pane !== film)
        film.video.pause()
    panes.forEach((other, index) => {
        other.section.hidden = other !== pane
        entries[index].classList.toggle("shown", other === pane)
    })
}

function menuKeys(index) {
    return {
        ArrowUp: () => entries[index - 1]?.focus(),
        ArrowDown: () => entries[index + 1]?.focus(),
        ArrowRight: enterPane,
        Escape: leave,
    }
}

function paneKeys({ buttons, columns, isLarge }, index) {
    const column = index % columns
    return {
        ArrowUp: () => buttons[index - columns]?.focus(),
        ArrowDown: () => buttons[index + columns]?.focus(),
        ArrowLeft: () => column > 0 ? buttons[index - 1].focus() : isLarge || enterMenu(),
        ArrowRight: () => column < columns - 1 && buttons[index + 1].focus(),
        Escape: () => isLarge ? film.toggleSize() : enterMenu(),
    }
}

const viewerKeys = {
    ArrowLeft: () => pictures.view(pictures.index - 1),
    ArrowRight: () => pictures.view(pictures.index + 1),
    Escape: () => pictures.closeViewer(),
}

addEventListener("keydown", event => {
    const focused = document.activeElement
    const keys = {
        Enter: () => focused.click(),
        MediaPlayPause: () => shown === film && film.togglePause(),
        ...focused === pictures.viewer ? viewerKeys
            : entries.includes(focused) ? menuKeys(entries.indexOf(focused))
            : paneKeys(shown, shown.buttons.indexOf(focused)),
    }
    // Otherwise the browser would move the focus as well.
    event.preventDefault()
    keys[event.key]?.()
    film.wake()
})

show(film)
enterMenu()
