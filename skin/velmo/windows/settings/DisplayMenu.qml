import QtQuick 2.15
import Velmo.Kit 1.0
import Velmo.State 1.0

Menu {
    ChoiceRow {
        text: qsTr("Resolution")
        help: qsTr("Only the resolutions that your TV can show are offered.")
        options: Display.resolutions
        current: Display.resolution
        onChosen: Display.tryResolution(choice, () => Prefs.setLocal("resolution", choice))
    }

    ChoiceRow {
        text: qsTr("3D")
        help: options.length > 1 ? qsTr("Choose the format of your 3D movie. After a restart, 3D is off again.")
                                 : qsTr("Your TV doesn’t offer 3D at this resolution.")
        options: Display.modes3d
        current: Display.mode3d
        onChosen: Display.try3dMode(choice)
    }

    SwitchRow {
        text: qsTr("Stretch narrow video")
        help: qsTr("Fills the screen with 4:3 video instead of showing bars at its sides. Applies from the next video.")
        checked: Prefs.device.stretchVideo
        onActivated: Prefs.setDevice({ stretchVideo: !checked })
    }

    ChoiceRow {
        readonly property var names: ({
            aurora: qsTr("Aurora"), ember: qsTr("Ember"), graphite: qsTr("Graphite"), midnight: qsTr("Midnight") })

        text: qsTr("Background")
        help: qsTr("The picture behind the menus.")
        options: Prefs.backgrounds.map(path => {
            const name = path.split("/").pop().split(".")[0]
            return { text: names[name] || name, value: path }
        })
        current: Prefs.background
        onChosen: Prefs.setLocal("backgroundImage", choice)
    }

    ChoiceRow {
        /// The server may name any time.
        readonly property var times: Array.from(new Set([5, 10, 20, 30, 60, current || 5])).sort((a, b) => a - b)

        text: qsTr("Screen saver")
        help: qsTr("Turns the picture off when nothing plays and no button is pressed. Any button brings it back.")
        options: times.map(minutes => ({ text: qsTr("After %1 min").arg(minutes), value: minutes }))
                      .concat({ text: qsTr("Never"), value: 0 })
        current: Prefs.device.screenSaverIdleTime
        onChosen: Prefs.setDevice({ screenSaverIdleTime: choice })
    }
}
