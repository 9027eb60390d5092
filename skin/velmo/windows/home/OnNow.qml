import QtQuick 2.15
import Velmo.Kit 1.0
import Velmo.State 1.0
import VelmoRuntime 1.0

/// A card for each channel on which the guide knows what is on. Out of sight it rests.
Strip {
    id: strip

    property bool active
    property var channels: []
    /// The programme in focus.
    readonly property var program: currentItem ? currentItem.onAir.now : null

    /// Keeps the focus on its channel, and leaves the cards alone while their channels are the same.
    function take(programs) {
        const ids = new Set(Array.from({ length: programs.itemsCount }, (_, row) => programs.data(programs.index(row, 0), EPGProgramItem.ChannelId)))
        const fresh = Live.channels.filter(channel => ids.has(channel.id))
        if (JSON.stringify(fresh) === JSON.stringify(channels))
            return
        const id = activeFocus && channels[currentIndex] ? channels[currentIndex].id : ""
        channels = fresh
        currentIndex = Math.max(0, fresh.findIndex(channel => channel.id === id))
        positionViewAtIndex(currentIndex, ListView.Contain)
    }

    width: Theme.contentWidth
    height: 11 * Theme.unit
    visible: count > 0
    model: channels

    Keys.onTabPressed: if (program && !event.isAutoRepeat) Guide.showDetails(channels[currentIndex], program)

    delegate: Focusable {
        id: card

        readonly property OnAir onAir: OnAir { channelId: strip.active ? modelData.id : "" }

        width: (strip.width - 3 * strip.spacing) / 4
        height: strip.height
        onActivated: Live.watch(modelData.id)

        Column {
            x: 2 * Theme.unit
            y: 1.25 * Theme.unit
            width: parent.width - 2 * x

            Label { width: parent.width; size: Theme.noteSize; text: modelData.id + "  " + modelData.name }
            ScrollingLabel { width: parent.width; font.weight: Font.Medium; revealing: card.activeFocus; text: card.onAir.title }
        }

        ProgressBar {
            x: 2 * Theme.unit
            y: parent.height - 2.5 * Theme.unit
            width: parent.width - 2 * x
            height: Theme.barHeight * 2 / 3
            value: card.onAir.progress
        }
    }

    Label { parent: strip; y: -height - Theme.unit; size: Theme.noteSize; font.weight: Font.DemiBold; text: qsTr("On now") }

    Loader {
        active: strip.active

        sourceComponent: ProgramsModel {
            onlyNow: true
            onItemsCountChanged: strip.take(this)
            Component.onCompleted: obtainDataAsync()
        }
    }
}
