import QtQuick 2.15
import Velmo.Kit 1.0
import Velmo.State 1.0
import "../guide"

/// All channels on a sheet beside the picture. The list goes round at its ends, and Left and Right leap.
Page {
    id: page

    readonly property int rowsShown: 7
    readonly property int leap: Math.max(rowsShown, Math.ceil(list.count / 10))

    function leapBy(rows) {
        const last = list.count - 1
        const atEnd = list.currentIndex === (rows > 0 ? last : 0)
        list.jumpTo(atEnd ? last - list.currentIndex : list.currentIndex + rows)
    }

    overlay: true
    shaded: false

    Keys.onUpPressed: if (!event.isAutoRepeat) leapBy(-1)
    Keys.onDownPressed: if (!event.isAutoRepeat) leapBy(1)
    Keys.onLeftPressed: leapBy(-leap)
    Keys.onRightPressed: leapBy(leap)
    Component.onCompleted: {
        const watched = Live.channels.findIndex(channel => channel.id === Live.channelId)
        list.jumpTo(watched + Math.floor(rowsShown / 2)) // Leaves it in the middle.
        list.jumpTo(watched)
    }

    Rectangle {
        x: (page.opacity - 1) * 8 * Theme.unit
        width: 72 * Theme.unit
        height: parent.height
        color: Theme.sheet

        Rectangle { x: parent.width; width: Theme.hairline; height: parent.height; color: Theme.line }

        Label { id: heading; x: list.x + 2 * Theme.unit; y: Theme.marginY + Theme.unit; size: Theme.chosenSize; text: qsTr("Channels") }

        // Clear of a toast.
        Label {
            x: heading.x + heading.width + 2 * Theme.unit
            anchors.baseline: heading.baseline
            size: Theme.noteSize
            text: qsTr("%1 of %2").arg(list.currentIndex + 1).arg(list.count)
        }

        Collection {
            id: list

            x: Theme.marginX
            y: 14 * Theme.unit
            width: parent.width - x - 7 * Theme.unit
            height: page.rowsShown * cellHeight
            cellHeight: 9 * Theme.unit
            focus: true
            model: Live.channels.length

            delegate: ChannelRow {
                readonly property var channel: Live.channels[index] || { id: "", name: "" }
                readonly property OnAir onAir: OnAir { channelId: channel.id }

                width: list.width
                height: list.cellHeight - Theme.gap / 2
                fill: "transparent"
                number: channel.id
                text: channel.name
                detail: onAir.title
                progress: onAir.progress
                mark: channel.id === Live.channelId ? "play" : ""
                onActivated: {
                    Live.tune(channel.id)
                    page.close()
                }
            }
        }

        KeyHints {
            x: list.x + 1.5 * Theme.unit
            y: Theme.height - Theme.marginY - height
            visible: list.count > page.rowsShown
            hints: [{ key: "keyleft", text: qsTr("Page up") }, { key: "keyright", text: qsTr("Page down") }]
        }
    }

    NowAndNext {
        x: 76 * Theme.unit
        y: Theme.height - Theme.marginY - height
        width: Theme.width - Theme.marginX - x
        channelId: (Live.channels[list.currentIndex] || { id: "" }).id
    }
}
