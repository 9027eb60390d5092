// Small pieces of the page. Texts from the service only ever become text nodes.

const $ = selector => document.querySelector(selector)

/// make("p.quiet", "Hello")
function make(kind, ...children) {
    const [tag, ...classes] = kind.split(".")
    const element = document.createElement(tag || "div")
    element.className = classes.join(" ")
    element.append(...children)
    return element
}

/// The key finds the button again when its view is drawn anew.
const button = (kind, key, onclick, ...children) => Object.assign(make("button" + kind, ...children), { key, onclick })

const shapes = {
    play: "M8 5v14l11-7Z",
    pause: "M6 5h4v14H6Zm8 0h4v14h-4Z",
    next: "M6 6v12l9-6Zm10 0h2v12h-2Z",
    previous: "M18 6v12l-9-6ZM6 6h2v12H6Z",
    star: "M12 3l2.7 5.9 6.3.7-4.7 4.3 1.3 6.3-5.6-3.2-5.6 3.2 1.3-6.3L3 9.6l6.3-.7Z",
    space: "M4 11h2v4h12v-4h2v6H4Z",
    shift: "M12 4l8 9h-5v7H9v-7H4Z",
    erase: "M2 12l6-7h14v14H8Zm8.5-2.5 2.5 2.5-2.5 2.5 1 1 2.5-2.5 2.5 2.5 1-1-2.5-2.5 2.5-2.5-1-1-2.5 2.5-2.5-2.5Z",
}

function icon(name) {
    const element = make("i." + name)
    element.innerHTML = `<svg viewBox="0 0 24 24"><path d="${shapes[name]}"/></svg>`
    return element
}

function cover(id) {
    const element = make("img.cover")
    pictureOf(id).then(address => address && (element.src = address))
    return element
}

const caption = (title, detail) => make(".caption", make("b", title), make("small", detail))

function tell(text) {
    const note = $("output")
    note.textContent = text
    note.hidden = false
    clearTimeout(note.timer)
    note.timer = setTimeout(() => note.hidden = true, 4000)
}
