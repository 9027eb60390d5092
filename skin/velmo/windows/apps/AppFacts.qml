import QtQuick 2.15
import Velmo.State 1.0

/// What AppLibrary says of one app, kept up to date.
QtObject {
    property string appId
    property int revision

    readonly property var app: revision >= 0 && Apps.library.describe(appId)
    readonly property bool installing: app.progress >= 0

    readonly property Connections appChanges: Connections {
        target: Apps.manager

        function onAppChanged(changedId) { if (changedId === appId) ++revision }
    }

    readonly property Connections catalogueChanges: Connections {
        target: Apps.library

        function onCatalogueChanged() { ++revision }
        function onDataMeasured() { ++revision }
    }
}
