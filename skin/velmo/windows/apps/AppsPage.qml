import QtQuick 2.15
import Velmo.Kit 1.0
import Velmo.State 1.0
import VelmoRuntime 1.0

/// A grid of all apps, the featured ones first; its last tile leads to the storage.
Page {
    id: page

    property var appIds: []
    readonly property string chosenId: appIds[grid.currentIndex] || ""
    /// The first attempt to fetch the catalogue has ended.
    property bool tried

    function idsOf(model) {
        return Array.from({ length: model.count }, (nothing, row) => model.get(row).appId)
    }

    /// The focus stays on its app, unless it has never left the first tile.
    function list() {
        const index = grid.currentIndex
        const kept = chosenId
        appIds = idsOf(featured).concat(idsOf(others))
        grid.jumpTo(index <= 0 ? 0 : appIds.includes(kept) ? appIds.indexOf(kept) : kept ? index : appIds.length)
    }

    function obtain() {
        featured.obtainData()
        others.obtainData()
    }

    title: qsTr("Apps")

    Keys.onTabPressed: if (!event.isAutoRepeat && chosenId) Apps.showDetails(chosenId)

    Component.onCompleted: {
        obtain()
        list()
        Apps.library.refresh()
    }

    AppsModel { id: featured; featured: true }
    AppsModel { id: others; onCountChanged: Qt.callLater(page.list) }
    AppFacts { id: chosen; appId: page.chosenId }

    Connections {
        target: Apps.library

        function onCatalogueChanged() { page.tried = page.tried || !target.loading }
    }

    Connections {
        target: Apps.manager

        function onAppChanged(appId) { if (Apps.library.describe(appId).listed !== appIds.includes(appId)) page.obtain() }
    }

    Timer { interval: 10000; repeat: true; running: page.visible && !Apps.library.hasCatalogue; onTriggered: Apps.library.refresh() }

    Collection {
        id: grid

        x: Theme.marginX
        y: Theme.contentTop
        width: Theme.contentWidth
        height: 2 * cellHeight
        columns: 4
        cellHeight: 30 * Theme.unit
        focus: true
        model: page.appIds.length + 1

        delegate: Tile {
            id: tile

            readonly property string appId: page.appIds[index] || ""

            width: 32.5 * Theme.unit
            height: width * 2 / 3
            radius: width / 15
            icon: appId ? "" : "storage"
            text: appId ? facts.app.name : qsTr("Storage")
            onActivated: appId ? Apps.open(appId) : Navigator.open("apps/StoragePage")

            AppFacts { id: facts; appId: tile.appId }
            AppPicture { width: parent.width; app: facts.app; visible: tile.appId !== "" }

            Plate {
                anchors { right: parent.right; bottom: parent.bottom; margins: Theme.gap }
                width: facts.installing ? parent.width - 2 * Theme.gap : height
                height: 5 * Theme.unit
                color: Theme.surfaceOverVideo
                visible: tile.appId !== "" && (!facts.app.installed || facts.app.outdated)

                Icon { anchors.centerIn: parent; name: facts.installing ? "" : facts.app.outdated ? "repeat" : "download"; scale: 0.75 }

                ProgressBar {
                    anchors.centerIn: parent
                    width: parent.width - 4 * Theme.unit
                    visible: facts.installing
                    value: facts.app.progress / 100
                }
            }
        }
    }

    Item {
        y: grid.y + Math.min(2, Math.ceil(grid.count / grid.columns)) * grid.cellHeight + 3 * Theme.unit
        width: parent.width
        visible: !Apps.library.hasCatalogue && grid.count <= grid.columns

        Spinner { anchors.horizontalCenter: parent.horizontalCenter; running: parent.visible && !page.tried; text: qsTr("Looking for apps…") }

        Notice {
            anchors.horizontalCenter: parent.horizontalCenter
            visible: page.tried
            icon: "offline"
            title: qsTr("Can’t reach the app catalog")
            text: qsTr("Check your network. Your apps are back as soon as Velmo is online.")
        }
    }

    Label {
        x: Theme.marginX
        anchors.verticalCenter: hints.verticalCenter
        width: hints.x - x - Theme.padding
        color: Theme.note
        text: !page.chosenId ? qsTr("See what your apps take up, and remove them.")
            : chosen.app.outdated ? qsTr("An update is waiting.") : chosen.app.shortDescription
    }

    KeyHints {
        id: hints

        x: Theme.width - Theme.marginX - width
        y: Theme.height - Theme.marginY - Theme.iconSize
        height: Theme.iconSize
        visible: page.chosenId !== ""
        hints: [{ key: "info", text: qsTr("Details") }]
    }
}
