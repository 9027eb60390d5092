import QtQuick 2.15
import Velmo.App 1.0
import Velmo.Kit 1.0

/// The Menu in the app's settings.qml, if it has one, and below it the way to reset all that it has stored.
Page {
    id: page

    property Item frame
    readonly property Item chosen: own.focus && own.item ? own.item.current || null : reset

    function askForReset() {
        const erase = () => {
            App.reset()
            Navigator.toast(qsTr("“%1” is as good as new").arg(frame.appName), "check")
        }
        Navigator.ask({
            icon: "warning",
            title: qsTr("Reset “%1”?").arg(frame.appName),
            text: reset.help,
            buttons: [{ text: qsTr("Cancel") }, { text: qsTr("Reset"), action: erase }],
        })
    }

    title: qsTr("Settings")

    Keys.onDownPressed: reset.focus = true
    Keys.onUpPressed: if (own.item) own.focus = true

    Component.onCompleted: if (frame.hasSettings) own.source = frame.folder + "settings.qml"

    Paragraph {
        x: Theme.marginX
        y: Theme.contentTop + 2 * Theme.unit
        width: Theme.sidebarWidth
        size: Theme.chosenSize
        color: Theme.text
        text: page.frame.appName
    }

    Column {
        x: Theme.paneX
        y: Theme.contentTop + Theme.gap
        width: Theme.paneWidth
        spacing: Theme.padding

        Loader {
            id: own

            width: parent.width
            onLoaded: focus = item.focus = true
        }

        ListRow {
            id: reset

            focus: true
            text: qsTr("Reset this app")
            help: qsTr("Its settings and all it has saved will be erased.")
            mark: "chevron"
            onActivated: page.askForReset()
        }

        Paragraph {
            x: Theme.padding
            width: parent.width - 2 * Theme.padding
            size: Theme.noteSize
            text: page.chosen && page.chosen.help || ""
        }
    }
}
