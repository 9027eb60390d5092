// A grid of pictures, and a viewer that shows one of them on the whole screen.

const pictures = {
    names: ["peaks", "dunes", "aurora", "forest", "lighthouse", "fields"],
    section: $("#pictures"),
    viewer: $("#viewer"),
    buttons: [],
    columns: 3,
    index: 0,

    view(index) {
        this.index = (index + this.names.length) % this.names.length
        const name = this.names[this.index]
        $("#viewer img").src = `pictures/${name}.svg`
        $("figcaption").textContent = `${texts[name]} · ${this.index + 1}/${this.names.length}`
        this.viewer.hidden = false
        this.viewer.focus()
    },

    closeViewer() {
        this.viewer.hidden = true
        this.buttons[this.index].focus()
    },
}

pictures.names.forEach((name, index) => {
    const button = document.createElement("button")
    button.append(Object.assign(new Image(), { src: `pictures/${name}.svg` }), texts[name])
    button.onclick = () => pictures.view(index)
    pictures.buttons.push(pictures.section.appendChild(button))
})
