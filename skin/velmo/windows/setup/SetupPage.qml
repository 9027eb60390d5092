import QtQuick 2.15
import Velmo.Kit 1.0
import Velmo.State 1.0
import VelmoRuntime 1.0
import "../livetv"

/// The first-time set-up. The step reached is saved, so a power cut doesn't undo it. There is no
/// step for an account: a stored user name would reset the box at its next start.
Page {
    id: page

    readonly property var steps: [
        { state: LocalSettings.LANGUAGE_SELECTION, menu: languageMenu, art: "livetv", title: qsTr("Welcome"),
          text: qsTr("Choose your language. Setting up takes about a minute.") },
        { state: LocalSettings.RESOLUTION_CONFIGURATION, menu: resolutionMenu, art: "recordings", title: qsTr("Picture"),
          text: qsTr("Choose a resolution. The highest gives the sharpest picture.") },
        { state: LocalSettings.NETWORK_CONFIGURATION, menu: networkMenu, art: "apps", title: qsTr("Network"),
          text: qsTr("A network brings you updates, the right time, and your phone as a remote.") },
        { state: LocalSettings.LIVETV_SETUP, menu: channelsMenu, art: "guide", title: qsTr("Channels"),
          text: qsTr("How does TV reach you? Velmo looks for all the channels that it can receive.") }]
        .filter(step => asksForNetwork || step.state !== LocalSettings.NETWORK_CONFIGURATION)
    /// A box with a cable is online without a question. What the first steps expect is settled before the third.
    property bool asksForNetwork: !Network.wired || !Network.link.networkState
    property int reached
    readonly property int index: steps.findIndex(step => step.state >= reached)
    readonly property var step: steps[index]
    /// With which OK goes on; at first the highest is suggested.
    property int resolution: -1

    function goTo(newIndex) {
        if (newIndex < steps.length) {
            reached = steps[Math.max(0, newIndex)].state
            Prefs.setLocal("ftuInitialState", reached)
            return
        }
        Prefs.setLocal("ftuInitialState", LocalSettings.DONE)
        Navigator.open("home/HomePage")
        close()
    }

    function next() {
        if (step.state === LocalSettings.RESOLUTION_CONFIGURATION)
            asksForNetwork = !Network.wired || !Network.link.networkState
        goTo(index + 1)
    }

    backdrop: "vivid"
    back: () => goTo(index - 1)

    Component.onCompleted: {
        reached = VelmoRuntime.LocalSettings.ftuInitialState
        if (reached === LocalSettings.NETWORK_CONFIGURATION)
            asksForNetwork = true
        Clock.zoneWanted = true
    }

    Image {
        x: Theme.width - Theme.marginX - width + 5 * Theme.unit
        y: 22 * Theme.unit
        source: Theme.texture("art/" + page.step.art)
    }

    Column {
        x: Theme.marginX
        y: 21 * Theme.unit
        width: 64 * Theme.unit
        spacing: Theme.unit

        Label { color: Theme.note; text: qsTr("Step %1 of %2").arg(page.index + 1).arg(page.steps.length) }
        Label { width: parent.width; size: Theme.titleSize; text: page.step.title }
        Paragraph { width: parent.width; text: page.step.text }
    }

    Loader {
        x: Theme.marginX
        y: 46 * Theme.unit
        width: 60 * Theme.unit
        focus: true
        sourceComponent: page.step.menu
    }

    Row {
        x: Theme.marginX
        y: Theme.height - Theme.marginY - 4 * Theme.unit
        spacing: Theme.gap

        Repeater {
            model: page.steps.length

            ProgressBar { width: 7 * Theme.unit; value: index <= page.index ? 1 : 0 }
        }
    }

    Component {
        id: languageMenu

        Menu {
            focus: true

            Repeater {
                model: Prefs.languages.length

                ListRow {
                    readonly property var option: Prefs.languages[index]

                    text: option.text
                    preferred: option.value === Prefs.local.language
                    onActivated: {
                        Prefs.setLocal("language", option.value)
                        page.next()
                    }
                }
            }
        }
    }

    Component {
        id: resolutionMenu

        Menu {
            focus: true

            Repeater {
                model: Display.resolutions.length

                ListRow {
                    readonly property var option: Display.resolutions[index] || { text: "", note: "" }

                    text: option.text
                    value: option.note
                    preferred: page.resolution < 0 ? index === 0 : option.value === page.resolution
                    onPreferredChanged: if (preferred) focus = true
                    onActivated: {
                        const chosen = option.value
                        const keep = () => {
                            Prefs.setLocal("resolution", chosen)
                            page.next()
                        }
                        if (chosen === page.resolution) // It is in force, or comes back this moment.
                            return keep()
                        page.resolution = chosen // When the old one comes back, the focus follows this change.
                        Display.tryResolution(chosen, keep, before => page.resolution = before)
                    }
                }
            }

            // Without an answer from the television there is nothing to choose.
            ListRow { text: qsTr("Continue"); visible: selectable; selectable: !Display.resolutions.length; onActivated: page.next() }
        }
    }

    Component {
        id: networkMenu

        Menu {
            focus: true

            ListRow {
                icon: "wifi3"
                text: qsTr("Wi-Fi")
                mark: "chevron"
                onActivated: Navigator.open("settings/WifiPage", { connected: page.next })
            }

            ListRow { icon: "ethernet"; text: qsTr("Network cable"); mark: "chevron"; onActivated: Network.useCable(page.next) }

            ListRow {
                icon: Network.link.networkState ? "check" : "offline"
                text: Network.link.networkState ? qsTr("Keep the current connection") : qsTr("Set up later")
                preferred: true
                onActivated: page.next()
            }
        }
    }

    Component {
        id: channelsMenu

        SourceMenu {
            focus: true
            onChosen: Navigator.open("livetv/ScanPage", { modulation: modulation, finished: page.next })

            ListRow { icon: "next"; text: qsTr("Set up later"); onActivated: page.next() }
        }
    }
}
