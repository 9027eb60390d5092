import QtQuick 2.15
import Velmo.App 1.0
import Velmo.Kit 1.0

/// Velmo shows this menu under Settings on the app's page, and when the viewer presses Info in the game.
Menu {
    ChoiceRow {
        text: App.tr("Opponent", "Rival", "Adversaire")
        help: App.tr("Another opponent starts a new match.", "Con otro rival empieza una nueva partida.",
                     "Changer d’adversaire lance un nouveau match.")
        options: [{ value: 1, text: App.tr("Velmo, easy", "Velmo, fácil", "Velmo, facile") },
                  { value: 3, text: App.tr("Velmo, clever", "Velmo, astuto", "Velmo, rusé") },
                  { value: 5, text: App.tr("Velmo, merciless", "Velmo, implacable", "Velmo, sans pitié") },
                  { value: 0, text: App.tr("A second player", "Otra persona", "Un deuxième joueur") }]
        current: App.setting("foresight", 3)
        onChosen: App.set("foresight", choice)
    }

    ChoiceRow {
        text: App.tr("Colors", "Colores", "Couleurs")
        options: [{ value: "classic", text: App.tr("Yellow and red", "Amarillo y rojo", "Jaune et rouge") },
                  { value: "garden", text: App.tr("Mint and pink", "Menta y rosa", "Menthe et rose") },
                  { value: "contrast", text: App.tr("White and orange", "Blanco y naranja", "Blanc et orange") }]
        current: App.setting("colors", "classic")
        onChosen: App.set("colors", choice)
    }

    SwitchRow {
        text: App.tr("Show where a disc lands", "Mostrar dónde cae la ficha", "Montrer où tombe le jeton")
        checked: App.setting("preview", true)
        onActivated: App.set("preview", !checked)
    }
}
