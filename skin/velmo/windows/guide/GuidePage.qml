import QtQuick 2.15
import Velmo.Kit 1.0
import Velmo.State 1.0
import "../livetv"

/// What is on, by time and channel, under the programme in focus and the picture in a small window.
Page {
    id: page

    readonly property var channel: grid.currentRow || { id: "", name: "" }
    readonly property var program: grid.currentCell || { start: 0, end: 0, known: false }
    readonly property bool isOn: Guide.isOn(program)

    function showDetails() {
        if (program.known)
            Guide.showDetails(channel, program)
    }

    fadesIn: false
    insetsVideo: liveWindow.visible
    back: () => grid.atPresent || !grid.currentRow ? close() : grid.returnToPresent()

    Keys.onTabPressed: if (!event.isAutoRepeat) showDetails()

    VideoWindow { id: liveWindow; x: Theme.marginX; y: Theme.marginY + Theme.unit; width: 44 * Theme.unit }

    Column {
        x: liveWindow.visible ? liveWindow.x + liveWindow.width + 4 * Theme.unit : Theme.marginX + 2 * Theme.unit
        y: Theme.marginY + 2 * Theme.unit
        width: Theme.width - Theme.marginX - x
        spacing: Theme.unit / 2

        Label { width: parent.width / 2; color: Theme.note; text: page.channel.id + "  " + page.channel.name }

        ScrollingLabel {
            width: parent.width - 26 * Theme.unit // Clear of the clock.
            size: Theme.chosenSize
            revealing: grid.activeFocus
            text: page.program.known ? page.program.title : grid.unknownText
        }

        Facts { width: parent.width; program: page.program; visible: page.program.known }

        Paragraph {
            width: parent.width
            lineHeight: 1.05
            maximumLineCount: 3
            text: page.program.known ? page.program.synopsis.slice(0, 400)
                                     : qsTr("The guide fills in by itself, with as much as each station sends.")
        }
    }

    TimeGrid {
        id: grid

        x: Theme.marginX
        y: 33 * Theme.unit
        width: Theme.contentWidth
        height: rulerHeight + 7 * pitch
        focus: true
        rows: Live.channels
        markedId: Live.playing ? Live.channelId : ""
        cellsOf: (id, from, to) => Guide.schedule.cells(id, from, to)
        revision: Guide.schedule.revision
        now: Guide.now
        horizon: Guide.schedule.horizon
        timeText: Guide.time
        corner: Guide.day(time)
        unknownText: qsTr("No program information")
        currentIndex: Math.max(0, Live.channels.findIndex(channel => channel.id === Live.channelId))

        onActivated: page.isOn ? Live.watch(page.channel.id) : page.showDetails()
    }

    KeyHints {
        x: Theme.marginX + Theme.unit
        y: Theme.height - Theme.marginY - height
        hints: [
            (page.isOn || page.program.known) && { key: "keyok", text: page.isOn ? qsTr("Watch") : qsTr("Details") },
            page.isOn && page.program.known && { key: "info", text: qsTr("Details") },
            !grid.atPresent && { key: "keyback", text: qsTr("Back to now") }].filter(Boolean)
    }
}
