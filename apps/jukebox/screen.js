// The views beside the menu, of which the last one opened is shown, and the way of the focus among buttons.

class View {
    element = make("section")
    #cleanups = []
    #key

    /// `build` gets the view, and draws it now or later.
    constructor(build) {
        this.element.addEventListener("focusin", event => this.#key = event.target.key)
        $("main").append(this.element)
        this.build = build
    }

    get buttons() { return Array.from(this.element.querySelectorAll("button")) }

    /// Replaces the content of the view or of a part of it. The focus stays on its button, or near its place.
    draw(children, part = this.element) {
        const place = this.buttons.indexOf(document.activeElement)
        const scrolled = Array.from(part.querySelectorAll(".scrolls"), list => list.scrollTop)
        part.replaceChildren(...children)
        part.querySelectorAll(".scrolls").forEach((list, index) => list.scrollTop = scrolled[index] ?? 0)
        if (this === views.top && !$("nav").contains(document.activeElement) && !this.focus(place) && place >= 0)
            shownEntry?.focus()
    }

    /// False while there is nothing to focus.
    focus(place = 0) {
        const { buttons } = this
        const target = buttons.find(button => button.key === this.#key) ?? buttons.find(button => button.isFirst)
            ?? buttons[Math.min(Math.max(place, 0), buttons.length - 1)]
        if (target)
            focusOn(target)
        return Boolean(target)
    }

    /// Listens until the view is closed.
    watch(source, events, listener) {
        for (const event of events) {
            source.addEventListener(event, listener)
            this.#cleanups.push(() => source.removeEventListener(event, listener))
        }
    }

    close() {
        this.#cleanups.forEach(cleanup => cleanup())
        this.element.remove()
    }
}

const views = {
    stack: [],
    get top() { return this.stack.at(-1) },

    open(build) {
        if (this.top)
            document.activeElement.blur()
        const view = new View(build)
        this.stack.push(view)
        this.showTop()
        build(view)
    },

    back() {
        this.stack.pop().close()
        this.showTop()
        this.top.focus()
    },

    reset(build) {
        this.stack.splice(0).forEach(view => view.close())
        this.open(build)
    },

    showTop() {
        this.stack.forEach(view => view.element.classList.toggle("covered", view !== this.top))
        document.body.classList.toggle("listening", this.top.build === nowPlaying)
    },
}

function focusOn(element) {
    element.focus({ preventScroll: true })
    element.scrollIntoView({ block: "nearest" })
}

const directions = { ArrowLeft: ["left", "right"], ArrowRight: ["right", "left"], ArrowUp: ["top", "bottom"], ArrowDown: ["bottom", "top"] }

/// The nearest button beyond the focused one's edge; one in line with it wins over one to the side.
function neighbour(buttons, key) {
    const [front, back] = directions[key], sign = front === "left" || front === "top" ? -1 : 1
    const [low, high] = front === "left" || front === "right" ? ["top", "bottom"] : ["left", "right"]
    const from = document.activeElement.getBoundingClientRect()
    const cost = button => {
        const to = button.getBoundingClientRect(), ahead = sign * (to[back] - from[front])
        const aside = Math.max(to[low] - from[high], from[low] - to[high])
        if (ahead < -12 || (aside > 0 && low === "top" && button.parentNode === document.activeElement.parentNode))
            return Infinity
        return ahead + (aside > -12 ? 1000 + aside : 0) + Math.abs(to[low] + to[high] - from[low] - from[high]) / 100
    }
    const [best] = buttons.map(button => [cost(button), button]).filter(([cost]) => cost < Infinity).sort((a, b) => a[0] - b[0])
    return best?.[1]
}
