import QtQuick 2.15
import Velmo.Kit 1.0
import Velmo.State 1.0
import VelmoRuntime 1.0

/// How full the disk is, and the apps on it, the largest first. OK removes one, or clears what websites have
/// stored.
Page {
    id: page

    property var apps: []
    property var space: Apps.library.space()
    property real webData

    function measure() {
        const index = list.currentIndex
        const kept = apps[index]
        apps = Array.from(Apps.library.installedIds()).map(appId => Apps.library.describe(appId))
        if (webData > 0)
            apps = apps.concat({ name: qsTr("Web data"), size: webData })
        space = Apps.library.space()
        // The focus stays on its app, unless it has never left the first row.
        const place = apps.findIndex(app => kept && app.appId === kept.appId)
        list.jumpTo(index > 0 && place >= 0 ? place : index)
    }

    function clearWebData() {
        VelmoRuntime.SessionManager.clearOperaData()
        VelmoRuntime.SessionManager.measureOperaData()
    }

    function askToClearWebData() {
        Navigator.ask({
            icon: "trash",
            title: qsTr("Clear web data?"),
            text: qsTr("The websites that you have opened forget you, so you have to log in again. Installed apps keep their data."),
            buttons: [{ text: qsTr("Cancel") }, { text: qsTr("Clear"), action: clearWebData }],
        })
    }

    title: qsTr("Storage")

    Component.onCompleted: {
        measure()
        Apps.library.measureData()
        VelmoRuntime.SessionManager.measureOperaData()
    }

    Connections {
        target: VelmoRuntime.SessionManager

        function onOperaDataMeasured(bytes) {
            page.webData = bytes
            page.measure()
        }
    }

    Connections {
        target: Apps.library

        function onDataMeasured() { page.measure() }
    }

    Connections {
        target: Apps.manager

        function onAppChanged(appId) {
            if (Apps.library.describe(appId).progress >= 0)
                return
            page.measure()
            Apps.library.measureData()
            VelmoRuntime.SessionManager.measureOperaData()
        }
    }

    Column {
        x: Theme.marginX
        y: Theme.contentTop + 2 * Theme.unit
        width: Theme.sidebarWidth
        spacing: 2 * Theme.unit

        Label { width: parent.width; size: Theme.chosenSize; text: qsTr("%1 free").arg(Apps.sizeText(page.space.free)) }
        ProgressBar { width: parent.width; value: 1 - page.space.free / page.space.total }

        Paragraph {
            width: parent.width
            text: qsTr("Apps take up %1 of %2.").arg(Apps.sizeText(page.space.apps)).arg(Apps.sizeText(page.space.total))
        }

        Paragraph {
            width: parent.width
            size: Theme.noteSize
            text: qsTr("When space runs out, Velmo removes the apps that you haven’t opened for the longest time. Their settings stay.")
        }
    }

    Collection {
        id: list

        x: Theme.paneX
        y: Theme.contentTop
        width: Theme.paneWidth
        height: Theme.contentHeight
        focus: count > 0
        model: page.apps.length

        delegate: ListRow {
            readonly property var app: page.apps[index] || { name: "" }

            width: list.width
            text: app.name
            value: Apps.sizeText(app.size || 0)
            mark: "trash"
            endSpace: Theme.iconSize + Theme.gap
            onActivated: app.appId ? Apps.askToRemove(app) : page.askToClearWebData()
        }
    }

    Notice { id: notice; anchors.horizontalCenter: list.horizontalCenter; y: 28 * Theme.unit; visible: list.count === 0; icon: "apps"; title: qsTr("No apps installed") }

    Button {
        anchors.horizontalCenter: list.horizontalCenter
        y: notice.y + notice.height + 2 * Theme.unit
        visible: list.count === 0
        focus: visible
        text: qsTr("Back")
        onActivated: page.close()
    }
}
