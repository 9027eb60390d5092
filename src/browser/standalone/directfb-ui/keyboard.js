// A keyboard on the screen, for a remote control that has no letters.

const layouts = [
    { name: "abc", keys: "1234567890qwertyuiopasdfghjkl@zxcvbnm.-_" },
    { name: "ABC", keys: "1234567890QWERTYUIOPASDFGHJKL@ZXCVBNM.-_" },
    { name: "#+=", keys: "!\"#$%&'()*+,/:;<=>?[\\]^`{|}~¿¡áéíóúñüàèç" },
]

/// Fills the panel with keys that write into the input which `field()` answers.
function showKeyboard(panel, field) {
    let layout = 0

    function addKey(columns, action) {
        const key = panel.appendChild(document.createElement("button"))
        key.style.gridColumn = "span " + columns
        key.onclick = () => action(key)
        return key
    }

    function relabel() {
        letters.forEach((key, index) => key.textContent = layouts[layout].keys[index])
        shift.textContent = layouts[(layout + 1) % layouts.length].name
    }

    const letters = Array.from(layouts[0].keys, () => addKey(1, key => field().value += key.textContent))
    const shift = addKey(3, () => {
        layout = (layout + 1) % layouts.length
        relabel()
    })
    addKey(4, () => field().value += " ").textContent = "Space"
    addKey(3, () => field().value = Array.from(field().value).slice(0, -1).join("")).textContent = "⌫"
    relabel()
}
