import QtQuick 2.15
import Velmo.Kit 1.0
import Velmo.State 1.0

/// One app: what it is, what can be done with it, and how far its install has come. An install goes on
/// when the viewer leaves.
Page {
    id: page

    property alias appId: facts.appId
    readonly property var app: facts.app
    readonly property bool builtIn: app.local && !app.path

    title: app.name

    Component.onCompleted: Apps.library.measureData()

    AppFacts { id: facts; onInstallingChanged: main.focus = true }
    AppPicture { id: picture; x: Theme.marginX; y: Theme.contentTop + 2 * Theme.unit; width: 60 * Theme.unit; app: page.app }

    Column {
        x: picture.x + picture.width + 6 * Theme.unit
        y: picture.y
        width: Theme.width - Theme.marginX - x
        spacing: 2 * Theme.unit

        Paragraph {
            width: parent.width
            size: Theme.chosenSize
            color: Theme.text
            maximumLineCount: 2
            lineHeight: 1
            visible: text !== "" && text !== page.app.description
            text: page.app.shortDescription
        }

        Paragraph {
            width: parent.width
            maximumLineCount: 7
            text: page.app.local && !page.builtIn ? qsTr("A developer put this app on your Velmo to try it out.")
                : page.app.listed ? page.app.description : qsTr("This app isn’t in the catalog right now, so it can’t be opened.")
        }

        Label {
            width: parent.width
            size: Theme.noteSize
            visible: page.app.installed || page.app.listed
            text: [page.app.author, page.builtIn ? qsTr("Built in") : qsTr("Version %1").arg(page.app.version),
                   page.app.local ? "" : page.app.installed ? qsTr("Takes up %1").arg(Apps.sizeText(page.app.size))
                                                            : qsTr("%1 to download").arg(Apps.sizeText(page.app.downloadSize))]
                  .filter(part => part).join("  ·  ")
        }
    }

    Menu {
        x: Theme.marginX
        y: 66 * Theme.unit
        horizontal: true
        spacing: 3 * Theme.unit
        focus: true

        // It stays where it is during the install, so a second press of OK does no harm.
        Button {
            id: main

            icon: facts.installing || !page.app.installed ? "download" : page.app.outdated ? "repeat" : "play"
            text: facts.installing ? qsTr("Installing…") : !page.app.installed ? qsTr("Install")
                : page.app.outdated ? qsTr("Update") : qsTr("Open")
            onActivated: Apps.manager.runApp(page.appId)
        }

        Button {
            selectable: page.app.outdated && !facts.installing
            visible: selectable
            icon: "play"
            text: qsTr("Open")
            onActivated: Apps.manager.runWithoutUpgrade(page.appId)
        }

        Button {
            selectable: facts.installing && page.app.progress < 100
            visible: selectable
            text: qsTr("Cancel")
            onActivated: Apps.manager.cancelInstall(page.appId)
        }

        Button {
            selectable: page.app.configurable
            visible: selectable
            icon: "settings"
            text: qsTr("Settings")
            onActivated: Apps.showSettings(page.app)
        }

        Button {
            selectable: page.app.installed && !page.app.local && !facts.installing
            visible: selectable
            icon: "trash"
            text: qsTr("Remove")
            onActivated: Apps.askToRemove(page.app)
        }
    }

    Column {
        x: Theme.marginX
        y: 77 * Theme.unit
        width: picture.width
        spacing: 1.5 * Theme.unit
        visible: facts.installing

        ProgressBar { width: parent.width; value: page.app.progress / 100 }

        Label {
            width: Theme.contentWidth
            size: Theme.noteSize
            text: page.app.progress < 100 ? qsTr("Downloading, %1%. It goes on if you leave.").arg(page.app.progress)
                                          : qsTr("Checking and unpacking…")
        }
    }
}
