import QtQuick 2.15
import Velmo.App 1.0
import Velmo.Kit 1.0
import "rules.js" as Rules

/// Two players drop discs in turn; four in a line win.
Item {
    id: game

    /// How many moves Velmo looks ahead; 0 when a second viewer plays.
    readonly property int foresight: App.setting("foresight", 3)
    readonly property var colors: ({ classic: ["#FFC857", "#FF6B57"], garden: ["#5FE3B5", "#FF7EB0"],
                                     contrast: ["#FFFFFF", "#FF8A1F"] })[App.setting("colors", "classic")]
    readonly property var names: foresight ? [App.tr("You", "Tú", "Vous"), "Velmo"]
                                           : [1, 2].map(number => App.tr("Player %1", "Jugador %1", "Joueur %1").arg(number))

    property var board: Rules.emptyBoard()
    property var winners: []
    property var wins: [0, 0]
    property int player: 1
    property int column: 3
    readonly property bool over: winners.length > 0 || !board.includes(0)
    readonly property bool velmosTurn: !over && foresight > 0 && player === 2
    readonly property bool aiming: !over && !velmosTurn
    readonly property int preview: aiming && App.setting("preview", true) ? Rules.landing(board, column) : -1

    readonly property int cell: 11 * Theme.unit
    readonly property int discSize: cell - 2 * Theme.gap
    readonly property int aimY: -cell - Theme.gap / 2

    function drop() {
        const landing = Rules.landing(board, column)
        if (landing < 0)
            return
        board = board.map((disc, index) => index === landing ? player : disc)
        winners = Rules.winners(board, landing)
        if (winners.length)
            wins = wins.map((count, index) => count + (index + 1 === player))
        else
            player = 3 - player
    }

    /// The loser begins.
    function nextRound() {
        player = winners.length ? 3 - player : player
        winners = []
        board = Rules.emptyBoard()
    }

    function status() {
        if (winners.length && foresight && player === 1)
            return App.tr("You win!", "¡Ganaste!", "Vous gagnez!")
        if (winners.length)
            return App.tr("%1 wins!", "¡%1 gana!", "%1 gagne!").arg(names[player - 1])
        if (over)
            return App.tr("It’s a draw", "Empate", "Match nul")
        if (velmosTurn)
            return App.tr("Velmo is thinking…", "Velmo está pensando…", "Velmo réfléchit…")
        return foresight ? App.tr("Your turn", "Te toca", "À vous de jouer")
                         : App.tr("%1, your turn", "%1, te toca", "%1, à vous").arg(names[player - 1])
    }

    Keys.onLeftPressed: column = Math.max(0, column - 1)
    Keys.onRightPressed: column = Math.min(Rules.columns - 1, column + 1)
    Keys.onReturnPressed: if (!event.isAutoRepeat && !velmosTurn) over ? nextRound() : drop()

    onForesightChanged: {
        nextRound()
        wins = [0, 0]
        player = 1
    }

    Timer {
        interval: 600
        running: game.velmosTurn && game.visible
        onTriggered: {
            const viewers = game.column
            game.column = Rules.bestColumn(game.board.slice(), 2, game.foresight)
            game.drop()
            game.column = viewers
        }
    }

    Column {
        x: Theme.marginX
        y: 9 * Theme.unit
        width: 56 * Theme.unit
        spacing: 3 * Theme.unit

        Label { size: Theme.titleSize; text: App.tr("Four in a Row", "Cuatro en línea", "Quatre en ligne") }
        Label { size: Theme.chosenSize; text: game.status(); bottomPadding: Theme.padding }

        Repeater {
            model: 2

            Plate {
                width: 44 * Theme.unit
                height: 10 * Theme.unit
                color: game.player === index + 1 ? Theme.controlFocused : Theme.control

                Disc { x: 2 * Theme.unit; y: x; width: 6 * Theme.unit; color: game.colors[index] }
                Label { x: 10 * Theme.unit; anchors.verticalCenter: parent.verticalCenter; text: game.names[index] }

                Label {
                    anchors { right: parent.right; margins: 4 * Theme.unit; verticalCenter: parent.verticalCenter }
                    size: Theme.chosenSize
                    text: game.wins[index]
                }
            }
        }
    }

    KeyHints {
        x: Theme.marginX
        anchors.bottom: rack.bottom
        hints: [{ key: "keyok", text: game.over ? App.tr("Next round", "Otra ronda", "Manche suivante")
                                                : App.tr("Drop", "Soltar", "Lâcher") },
                { key: "info", text: App.tr("Settings", "Configuración", "Réglages") }]
    }

    Plate { id: rack; anchors.fill: holes; anchors.margins: -Theme.gap; radius: 4 * Theme.unit; color: "#2A4FC4" }

    Item {
        id: holes

        x: Theme.width - Theme.marginX - Theme.gap - width
        y: Theme.contentTop
        width: Rules.columns * game.cell
        height: Rules.rows * game.cell

        Repeater {
            model: game.board.length

            Plate {
                x: index % Rules.columns * game.cell + Theme.gap
                y: Math.floor(index / Rules.columns) * game.cell + Theme.gap
                width: game.discSize
                height: width
                color: Theme.surface
                borderColor: game.colors[game.player - 1]
                borderWidth: index === game.preview ? Theme.frameWidth : 0
            }
        }

        Repeater {
            model: game.board.length

            Disc {
                id: disc

                readonly property int owner: game.board[index]
                readonly property int row: Math.floor(index / Rules.columns)

                x: index % Rules.columns * game.cell + Theme.gap
                y: owner ? row * game.cell + Theme.gap : game.aimY
                width: game.discSize
                visible: owner > 0
                color: game.colors[Math.max(0, owner - 1)]
                opacity: game.winners.length && !game.winners.includes(index) ? 0.4 : 1

                Behavior on y { NumberAnimation { duration: 300 + 50 * disc.row; easing.type: Easing.OutBounce } }
                Behavior on opacity { NumberAnimation { duration: 3 * Theme.pageTime } }
            }
        }

        Disc {
            x: game.column * game.cell + Theme.gap
            y: game.aimY
            width: game.discSize
            visible: game.aiming
            color: game.colors[game.player - 1]

            Behavior on x { NumberAnimation { duration: Theme.focusTime; easing.type: Theme.easing } }
        }
    }
}
