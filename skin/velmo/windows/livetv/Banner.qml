import QtQuick 2.15
import Velmo.Kit 1.0
import Velmo.State 1.0

/// The channel, what is on and what comes next, and what the keys do.
Plate {
    id: banner

    readonly property OnAir onAir: Live.onAir

    width: Theme.contentWidth
    height: 23 * Theme.unit
    radius: Theme.radius + Theme.unit
    color: Theme.surfaceOverVideo
    borderColor: Theme.line
    borderWidth: Theme.hairline

    Column {
        id: channel

        x: 2 * Theme.unit
        y: 3.5 * Theme.unit
        width: 24 * Theme.unit

        Label { width: parent.width; horizontalAlignment: Text.AlignHCenter; size: Theme.titleSize; font.letterSpacing: 2; text: Live.channel.id }
        Label { width: parent.width; horizontalAlignment: Text.AlignHCenter; color: Theme.note; text: Live.channel.name }
    }

    Rectangle { x: channel.x + channel.width + Theme.unit; y: Theme.padding; width: Theme.hairline; height: 12 * Theme.unit; color: Theme.line }

    Item {
        id: program

        x: 31 * Theme.unit
        y: 2.5 * Theme.unit
        width: parent.width - x - 4 * Theme.unit

        Label {
            id: title

            y: banner.onAir.now ? 0 : 2 * Theme.unit
            width: Math.min(implicitWidth, clock.x - (rating.visible ? rating.width : 0) - 2 * Theme.padding)
            size: Theme.chosenSize
            text: banner.onAir.title || Live.channel.name || qsTr("Live TV")
        }

        Badge { id: rating; x: title.width + 2 * Theme.unit; anchors.verticalCenter: title.verticalCenter; text: banner.onAir.rating }

        Label {
            id: clock

            x: parent.width - width
            size: Theme.chosenSize
            font.weight: Font.Normal
            text: Guide.time(Guide.now)
        }

        Label { y: 7 * Theme.unit; size: Theme.noteSize; visible: !banner.onAir.now; text: qsTr("No program information") }

        Row {
            y: 5.5 * Theme.unit
            spacing: 1.5 * Theme.unit
            visible: !!banner.onAir.now

            Label { id: start; size: Theme.noteSize; text: banner.onAir.now ? Guide.time(banner.onAir.now.start) : "" }

            ProgressBar {
                width: program.width - start.width - end.width - 2 * parent.spacing
                height: Theme.barHeight * 2 / 3
                anchors.verticalCenter: parent.verticalCenter
                value: banner.onAir.progress
            }

            Label { id: end; size: Theme.noteSize; text: banner.onAir.now ? Guide.time(banner.onAir.now.end) : "" }
        }

        Label {
            y: 9.5 * Theme.unit
            width: parent.width
            color: Theme.note
            text: banner.onAir.now && banner.onAir.next ? qsTr("Next: %1").arg(banner.onAir.next.title) : ""
        }
    }

    KeyHints {
        x: program.x - Theme.unit / 2
        y: parent.height - height - 1.5 * Theme.unit
        hints: [
            { key: "keyupdown", text: qsTr("Change channel") },
            { key: "keyok", text: Live.obstacle === Live.Obstacle.Locked ? qsTr("Unlock") : qsTr("All channels") },
            { key: "keyleft", text: qsTr("Guide") },
            { key: "keyright", text: qsTr("Options") },
            banner.onAir.now && { key: "info", text: qsTr("Details") }].filter(Boolean)
    }

    LiveMark { anchors.horizontalCenter: channel.horizontalCenter; y: parent.height - height - 2 * Theme.unit }
}
