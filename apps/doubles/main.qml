import QtQuick 2.15
import Velmo.App 1.0
import Velmo.Kit 1.0
import "board.js" as Board

/// Slide the tiles; two of a kind become one.
Item {
    id: game

    property var tiles: []
    property int score
    property int best: App.setting("best", 0)

    function add(properties) {
        tiles.push(tileMaker.createObject(field, properties))
    }

    function start() {
        tiles.splice(0).forEach(tile => tile.destroy())
        score = 0
        add(Board.newcomer(tiles))
        add(Board.newcomer(tiles))
        remember()
    }

    function push(dx, dy) {
        const moves = Board.slide(tiles, dx, dy)
        for (const { tile, into, column, row } of moves) {
            tile.column = column
            tile.row = row
            if (into)
                merge(tile, into)
        }
        if (moves.length) {
            add(Board.newcomer(tiles))
            remember()
        }
        if (Board.stuck(tiles))
            offerNewGame(App.tr("No more moves", "No quedan movimientos", "Plus aucun coup"))
    }

    function merge(tile, into) {
        tiles.splice(tiles.indexOf(tile), 1)
        tile.vanish()
        into.value *= 2
        score += into.value
        best = Math.max(best, score)
        if (into.value === 2048)
            Navigator.toast(App.tr("2048! How far can you go?", "¡2048! ¿Hasta dónde llegarás?", "2048! Jusqu’où irez-vous?"), "star")
    }

    function remember() {
        App.set("best", best)
        App.set("score", score)
        App.set("tiles", tiles.map(tile => ({ value: tile.value, column: tile.column, row: tile.row })))
    }

    function offerNewGame(title) {
        Navigator.ask({
            icon: "repeat",
            title: title,
            text: App.tr("You have %1 points.", "Tienes %1 puntos.", "Vous avez %1 points.").arg(score),
            buttons: [{ text: App.tr("New game", "Nueva partida", "Nouvelle partie"), action: start },
                      { text: App.tr("Back", "Volver", "Retour") }],
        })
    }

    focus: true

    Keys.onLeftPressed: push(-1, 0)
    Keys.onRightPressed: push(1, 0)
    Keys.onUpPressed: push(0, -1)
    Keys.onDownPressed: push(0, 1)
    Keys.onReturnPressed: if (!event.isAutoRepeat && score > 0) offerNewGame(App.tr("Start over?", "¿Empezar de nuevo?", "Recommencer?"))

    Component.onCompleted: {
        App.setting("tiles", []).forEach(add)
        score = App.setting("score", 0)
        if (!tiles.length)
            start()
    }

    Connections {
        target: App

        function onWasReset() {
            game.best = 0
            game.start()
        }
    }

    Column {
        x: Theme.marginX
        y: field.y
        width: 54 * Theme.unit
        spacing: 2 * Theme.unit

        Label { size: Theme.titleSize; text: App.tr("Doubles", "Dobles", "Doubles") }

        Paragraph {
            width: parent.width
            bottomPadding: Theme.padding
            text: App.tr("Slide with the arrow keys. Two of a kind become one. Can you reach 2048?",
                         "Desliza con las flechas. Dos fichas iguales se unen en una. ¿Llegarás a 2048?",
                         "Glissez avec les flèches. Deux tuiles pareilles n’en font qu’une. Atteindrez-vous 2048?")
        }

        Label { color: Theme.note; text: App.tr("Score", "Puntos", "Pointage") }
        Figures { size: Theme.titleSize; text: game.score; bottomPadding: Theme.padding }
        Label { color: Theme.note; text: App.tr("Best", "Récord", "Record") }
        Figures { size: Theme.chosenSize; text: game.best }
    }

    KeyHints {
        x: Theme.marginX
        anchors.bottom: field.bottom
        hints: [{ key: "keyok", text: App.tr("New game", "Nueva partida", "Nouvelle partie") }]
    }

    Plate { anchors.fill: field; anchors.margins: -Theme.gap; radius: Theme.radius + 1.5 * Theme.gap; color: Theme.veil }

    Grid {
        anchors.fill: field
        columns: Board.side
        padding: spacing / 2
        spacing: 1.5 * Theme.gap

        Repeater {
            model: Board.side * Board.side

            Plate { width: field.cell - 1.5 * Theme.gap; height: width; radius: Theme.radius; color: Theme.control }
        }
    }

    Item {
        id: field

        readonly property int cell: 18 * Theme.unit

        x: Theme.width - Theme.marginX - Theme.gap - width
        y: (Theme.height - height) / 2
        width: Board.side * cell
        height: width
    }

    Component { id: tileMaker; NumberTile { width: field.cell; height: width } }
}
