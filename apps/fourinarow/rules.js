// The rules, and an opponent. A board is a list of cells, row by row from the top: 0, or the player 1 or 2.
.pragma library

const columns = 7
const rows = 6
/// From the middle outwards: good moves first make the search short.
const columnOrder = [3, 2, 4, 1, 5, 0, 6]
/// What one to four discs are worth in a line that the other player has not blocked.
const worth = [0, 1, 6, 24, 100000]

/// For each cell, the lines of four through it.
const linesThrough = emptyBoard().map(() => [])
for (let cell = 0; cell < columns * rows; ++cell) {
    for (const [dx, dy] of [[1, 0], [0, 1], [1, 1], [-1, 1]]) {
        const lastColumn = cell % columns + 3 * dx
        const line = [0, 1, 2, 3].map(step => cell + step * (dx + dy * columns))
        if (lastColumn >= 0 && lastColumn < columns && line[3] < columns * rows)
            line.forEach(member => linesThrough[member].push(line))
    }
}

function emptyBoard() {
    return new Array(columns * rows).fill(0)
}

/// The cell that a disc falls into; negative when the column is full.
function landing(board, column) {
    let cell = column + (rows - 1) * columns
    while (cell >= 0 && board[cell])
        cell -= columns
    return cell
}

/// The cells with which the disc in this one wins.
function winners(board, cell) {
    return [].concat(...linesThrough[cell].filter(line => line.every(other => board[other] === board[cell])))
}

/// What a disc in this empty cell adds to the player's lines and takes from the other's.
function gain(board, cell, player) {
    const lines = linesThrough[cell]
    let sum = 0
    for (let index = 0; index < lines.length; ++index) {
        let own = 0
        let other = 0
        for (let step = 0; step < 4; ++step) {
            const disc = board[lines[index][step]]
            own += disc === player
            other += disc === 3 - player
        }
        sum += (other ? 0 : worth[own + 1] - worth[own]) + (own ? 0 : worth[other])
    }
    return sum
}

/// What the move is worth when both play well for `depth` more; only exact between `low` and `high`.
function judge(board, cell, player, depth, low, high) {
    const gained = gain(board, cell, player)
    if (gained > worth[4] / 2)
        return worth[4] * (depth + 1)
    let answer = -Infinity
    board[cell] = player
    for (let index = 0; depth > 0 && index < columns && gained - answer > low; ++index) {
        const next = landing(board, columnOrder[index])
        if (next >= 0)
            answer = Math.max(answer, judge(board, next, 3 - player, depth - 1, Math.max(answer, gained - high), gained - low))
    }
    board[cell] = 0
    return answer === -Infinity ? gained : gained - answer
}

/// The less foresight, the more whim.
function bestColumn(board, player, foresight) {
    let best = { value: -Infinity }
    for (const column of columnOrder.filter(column => landing(board, column) >= 0)) {
        const whim = Math.random() * 60 / (foresight * foresight)
        const value = whim + judge(board, landing(board, column), player, foresight, best.value - whim, Infinity)
        if (value > best.value)
            best = { value: value, column: column }
    }
    return best.column
}
