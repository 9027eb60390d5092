// The rules. A board is a list of tiles; each has a `value`, a `column` and a `row`.
.pragma library

const side = 4

/// Where a push takes each tile, and which one it merges `into`. Empty when nothing would move.
function slide(tiles, dx, dy) {
    const along = dx ? "column" : "row"
    const across = dx ? "row" : "column"
    const direction = dx + dy
    const moves = []
    for (let line = 0; line < side; ++line) {
        const queue = tiles.filter(tile => tile[across] === line).sort((a, b) => (b[along] - a[along]) * direction)
        let place = direction > 0 ? side : -1
        let single = null
        for (const tile of queue) {
            const into = single && single.value === tile.value ? single : null
            if (!into)
                place -= direction
            moves.push({ tile: tile, into: into, column: dx ? place : line, row: dx ? line : place })
            single = into ? null : tile
        }
    }
    return moves.some(move => move.column !== move.tile.column || move.row !== move.tile.row) ? moves : []
}

function stuck(tiles) {
    return tiles.length === side * side && !slide(tiles, 1, 0).length && !slide(tiles, 0, 1).length
}

/// A small tile on a free place.
function newcomer(tiles) {
    const free = []
    for (let column = 0; column < side; ++column) {
        for (let row = 0; row < side; ++row) {
            if (!tiles.some(tile => tile.column === column && tile.row === row))
                free.push({ column: column, row: row, value: Math.random() < 0.9 ? 2 : 4 })
        }
    }
    return free[Math.floor(Math.random() * free.length)]
}
