import QtQuick 2.15
import Velmo.Kit 1.0
import Velmo.State 1.0
import VelmoRuntime 1.0

/// What was recorded and what is planned; OK tells all about one.
Page {
    id: page

    readonly property var list: Recordings.lists[sidebar.current ? sidebar.current.place : 0] || null

    function stateOf(recording) {
        switch (recording.recordingStatus) {
        case RecordingStatus.FutureConflict: return qsTr("Clashes with another")
        case RecordingStatus.FutureNoChannel: return qsTr("Channel missing")
        }
        if (recording.isCurrentlyRecording)
            return qsTr("Recording now")
        const start = recording.startTimeEpoch
        return start ? Guide.day(start) + "  " + Guide.time(start) : ""
    }

    title: qsTr("Recordings")
    back: () => entries.focus ? sidebar.focus = true : close()

    onListChanged: if (!Recordings.lists.length) close()

    Menu {
        id: sidebar

        x: Theme.marginX
        y: Theme.contentTop
        width: Theme.sidebarWidth
        focus: true

        Keys.onRightPressed: entries.focus = true

        Repeater {
            model: Recordings.lists

            ListRow {
                readonly property int place: index

                icon: modelData.icon
                text: modelData.text
                value: modelData.model.count
                fill: focus ? Theme.controlFocused : "transparent"
                onActivated: entries.focus = true
            }
        }
    }

    Collection {
        id: entries

        x: Theme.paneX
        y: Theme.contentTop
        width: Theme.paneWidth
        height: Theme.contentHeight
        model: page.list ? page.list.model : null

        Keys.onLeftPressed: sidebar.focus = true

        delegate: ListRow {
            width: entries.cellWidth
            text: [model.title, model.episodeTitle].filter(Boolean).join("  ·  ") || qsTr("No program information")
            value: page.stateOf(model)
            mark: model.isWatched ? "check" : "chevron"

            onActivated: Guide.showDetails({ id: "", name: model.channelMajorName || model.channelId }, {
                start: model.startTimeEpoch, end: model.endTimeEpoch, title: text, synopsis: model.synopsis, rating: model.rating,
            })
        }
    }
}
