import QtQuick 2.15
import Velmo.Kit 1.0
import Velmo.State 1.0

/// Ticks off the channels that Up, Down, the list and the guide pass over.
Page {
    id: page

    /// The ids that are hidden. A copy, so that a tick needn't wait for the save.
    property var hidden: Live.allChannels.filter(channel => channel.hidden).map(channel => channel.id)

    function toggle(id) {
        const hide = !hidden.includes(id)
        if (hide && hidden.length === grid.count - 1)
            return Navigator.toast(qsTr("One channel has to stay"), "warning")
        hidden = hide ? hidden.concat(id) : hidden.filter(other => other !== id)
        // The guide knows no rating of a hidden channel.
        if (Live.playing && hidden.includes(Live.channelId))
            Live.tune(Live.allChannels.find(channel => !hidden.includes(channel.id)).id)
        VelmoRuntime.DeviceSettings.setVirtualChannelIsFiltered(id, hide)
        VelmoRuntime.DeviceSettings.save()
    }

    title: qsTr("Edit channels")

    Component.onCompleted: grid.jumpTo(Live.allChannels.findIndex(channel => channel.id === Live.channelId))

    Collection {
        id: grid

        x: Theme.marginX
        y: Theme.contentTop
        width: Theme.contentWidth + 2 * Theme.unit
        height: Theme.contentHeight
        columns: 3
        focus: true
        model: Live.allChannels.length

        delegate: ChannelRow {
            readonly property var channel: Live.allChannels[index] || { id: "", name: "" }

            width: grid.cellWidth - 2 * Theme.unit
            number: channel.id
            text: channel.name
            dimmed: page.hidden.includes(channel.id)
            mark: dimmed ? "" : "check"
            onActivated: page.toggle(channel.id)
        }
    }

    KeyHints {
        id: hints

        x: Theme.marginX
        y: Theme.height - Theme.marginY - height
        hints: [{ key: "keyok", text: qsTr("Show or hide this channel") }]
    }

    Label {
        x: Theme.width - Theme.marginX - width
        anchors.verticalCenter: hints.verticalCenter
        size: Theme.noteSize
        text: qsTr("%1 of %2 shown").arg(grid.count - page.hidden.length).arg(grid.count)
    }
}
