import QtQuick 2.15
import Velmo.Kit 1.0

/// The groups of settings on the left, and on the right the menu of the one in focus.
Page {
    id: page

    component Group: ListRow {
        /// The file of its menu.
        property string menu

        fill: focus ? Theme.control : "transparent"
    }

    title: qsTr("Settings")
    back: () => groups.focus ? close() : groups.focus = true

    Keys.onLeftPressed: groups.focus = true
    Keys.onRightPressed: pane.focus = true

    Menu {
        id: groups

        x: Theme.marginX
        y: Theme.contentTop
        width: Theme.sidebarWidth
        focus: true

        Group { icon: "display"; text: qsTr("Display and 3D"); menu: "DisplayMenu.qml"; onActivated: pane.focus = true }
        Group { icon: "sound"; text: qsTr("Sound"); menu: "SoundMenu.qml"; onActivated: pane.focus = true }
        Group { icon: "antenna"; text: qsTr("Channels"); menu: "ChannelsMenu.qml"; onActivated: pane.focus = true }
        Group { icon: "globe"; text: qsTr("Time and language"); menu: "RegionMenu.qml"; onActivated: pane.focus = true }
        Group { icon: "lock"; text: qsTr("Parental control"); menu: "ParentalMenu.qml"; onActivated: pane.focus = true }
        Group { icon: "wifi3"; text: qsTr("Network"); menu: "NetworkMenu.qml"; onActivated: pane.focus = true }
        Group { icon: "phone"; text: qsTr("Devices"); menu: "DevicesMenu.qml"; onActivated: pane.focus = true }
        Group { icon: "info"; text: qsTr("About"); menu: "AboutMenu.qml"; onActivated: pane.focus = true }
    }

    Loader {
        id: pane

        x: Theme.paneX
        y: Theme.contentTop
        width: Theme.paneWidth
        source: groups.current ? groups.current.menu : ""
        onLoaded: item.focus = true
    }

    Paragraph {
        x: pane.x + Theme.padding
        y: pane.y + pane.height + 3 * Theme.unit
        width: pane.width - 2 * Theme.padding
        size: Theme.noteSize
        text: pane.focus && pane.item && pane.item.current ? pane.item.current.help : ""
    }
}
