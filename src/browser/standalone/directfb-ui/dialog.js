// Shows the question in this page's address, and answers the host by opening a "dialog:" address.
// Texts come from web pages: they are split first, decoded then, and never read as markup.

const query = Object.fromEntries(location.search.slice(1).split("&").map(pair => pair.split("=")))
const list = (text, separator) => text ? text.split(separator) : []
const decode = text => new URLSearchParams("text=" + (text || "")).get("text")
const element = id => document.getElementById(id)
const captions = { ok: "OK", user: "User name" }
const caption = name => captions[name] || name.charAt(0).toUpperCase() + name.slice(1)

function add(parent, tag, properties) {
    return parent.appendChild(Object.assign(document.createElement(tag), properties))
}

const isChecked = choice => choice.getAttribute("aria-checked") === "true"
const check = (choice, on) => choice.setAttribute("aria-checked", on)
const addChoice = (textContent, onclick) => add(element("fields"), "button", { className: "choice", textContent, onclick })

element("title").textContent = decode(query.title)
element("message").textContent = decode(query.message)

const inputs = list(query.inputs, ",").map(pair => {
    const [name, value] = pair.split(":")
    const label = add(element("fields"), "label", { textContent: caption(name) })
    return add(label, "input", { type: name === "password" ? "password" : "text", value: decode(value) })
})

/// The input that the keyboard writes into: the one on which OK was pressed last.
let current = null

function choose(input) {
    current = input
    inputs.forEach(other => other.classList.toggle("current", other === input && inputs.length > 1))
}

const certificates = list(query.certificates, "||||").map(record => {
    const [number, subject, issuer, from, until] = record.split("\\n").map(decode)
    const choice = addChoice(`${subject}\nIssued by ${issuer}\n${from} – ${until}`,
                             () => certificates.forEach(other => check(other, other === choice)))
    choice.value = number
    return choice
})
const remember = query.remember === "true" && addChoice("Remember this choice", () => check(remember, !isChecked(remember)))

function answer(button) {
    const parts = ["button=" + button]
    if (button !== "cancel") {
        inputs.forEach((input, index) => parts.push(`value${index + 1}=${encodeURIComponent(input.value)}`))
        if (remember && isChecked(remember))
            parts.push("remember")
        certificates.filter(isChecked).forEach(choice => parts.push("certificate=" + choice.value))
    }
    location.href = "dialog:///" + parts.join("&")
}

const buttons = list(query.buttons, ",").map(name =>
    add(element("buttons"), "button", { value: name, textContent: caption(name), onclick: () => answer(name) }))

addEventListener("keydown", event => {
    const inInput = inputs.includes(event.target)
    if (event.key === "Escape") {
        answer("cancel")
    } else if (event.key === "Enter" && inInput) {
        choose(event.target)
        element("keyboard").children[10].focus()
        event.preventDefault()
    }
})

if (inputs.length > 0) {
    choose(inputs[0])
    showKeyboard(element("keyboard"), () => current)
    inputs[0].focus()
} else if (certificates.length > 0) {
    check(certificates[0], true)
    // A hasty OK must not trust a stranger.
    buttons[buttons.length - 1].focus()
} else if (buttons.length > 0) {
    buttons[0].focus()
}
