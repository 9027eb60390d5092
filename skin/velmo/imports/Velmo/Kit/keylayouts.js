.pragma library

// The keys of the on-screen keyboard. A plane is a list of rows; each key knows its `row`, its
// `column` and how many columns it spans.

const erase = { role: "erase", icon: "erase" }

function plane(rows) {
    return rows.map((keys, row) => {
        let column = 0
        return Array.from(keys).map(key => {
            const placed = Object.assign({ row: row, column: column, span: 1 }, key.length ? { text: key } : key)
            column += placed.span
            return placed
        })
    })
}

function typewriter(rows, shifted, other, otherName) {
    return plane(rows.concat([[
        { role: "plane", plane: shifted, icon: "shift", span: 2 },
        { role: "plane", plane: other, text: otherName, span: 2 },
        { text: " ", icon: "space", span: 3 },
        Object.assign({ span: 2 }, erase),
        { role: "done", span: 2 },
    ]]))
}

var planes = {
    letters: typewriter(["1234567890-", "qwertyuiop@", "asdfghjkl'!", "zxcvbnm,._?"], "capitals", "symbols", "#é&"),
    capitals: typewriter(["1234567890-", "QWERTYUIOP@", "ASDFGHJKL'!", "ZXCVBNM,._?"], "letters", "symbols", "#é&"),
    symbols: typewriter(["#$%&*+=/\\|~", "()[]{}<>:;\"", "áàâçéèêëí^`", "îïñóôúùûü¿¡"], "capitalSymbols", "letters", "abc"),
    capitalSymbols: typewriter(["#$%&*+=/\\|~", "()[]{}<>:;\"", "ÁÀÂÇÉÈÊËÍ^`", "ÎÏÑÓÔÚÙÛÜ¿¡"], "symbols", "letters", "abc"),
    address: plane(["123", "456", "789", [".", "0", erase], [{ role: "done", span: 3 }]]),
    pin: [[]], // The PinPad has no keys to move over.
}
