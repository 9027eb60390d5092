import QtQuick 2.15
import QtQuick.Window 2.15
import Velmo.Kit 1.0

/// The app's main.qml. Unless the app takes these keys, Back ends it and Info shows its settings.
Page {
    id: page

    property Item frame

    Keys.onTabPressed: if (!event.isAutoRepeat) Navigator.open("apps/inside/SettingsPage", { frame: frame })
    Component.onCompleted: content.setSource(frame.folder + "main.qml", { appArgs: frame.appArgs })

    Binding {
        target: page.frame.host
        property: "backdrop"
        value: !page.visible ? "calm" : content.item && content.item.backdrop || "plain"
    }

    Loader {
        id: content

        anchors.fill: parent
        focus: true
        onActiveFocusChanged: if (item && Window.activeFocusItem === this) item.focus = true
        onStatusChanged: if (status === Loader.Error) Qt.exit(1)
    }
}
