import QtQuick 2.15
import Velmo.Kit 1.0
import Velmo.State 1.0

/// Covers the picture while live TV can't be seen, and says why and what can be done.
Rectangle {
    id: cover

    /// In a small window there is room for the heading only, and in the corner for no word at all.
    property bool brief
    readonly property bool wordless: width < 30 * Theme.unit
    /// False while a sheet lies over it.
    property bool spoken: true

    readonly property var words: {
        switch (Live.obstacle) {
        case Live.Obstacle.Locked:
            return { icon: "lock", title: qsTr("This program is locked"),
                     text: Live.onAir.rating ? qsTr("It is rated %1, which is above your limit. Press OK to enter your PIN.").arg(Live.onAir.rating)
                                             : qsTr("Velmo doesn’t know its rating yet. Press OK to enter your PIN.") }
        case Live.Obstacle.NoSignal:
            return { icon: "antenna", title: qsTr("No signal on %1").arg(Live.channelId),
                     text: qsTr("Check the antenna or cable, or try another channel. The picture comes back with the signal.") }
        case Live.Obstacle.OffAir:
            return { icon: "tv", title: qsTr("%1 is off the air").arg(Live.channelId),
                     text: qsTr("The station isn’t sending this channel right now. If it has moved, a channel scan finds it again.") }
        case Live.Obstacle.AdapterMissing:
            return { icon: "offline", title: qsTr("The tuning adapter is missing"),
                     text: qsTr("Check that it is switched on and on the same network as Velmo. The picture comes back with it.") }
        case Live.Obstacle.AdapterRefuses:
            return { icon: "warning", title: qsTr("Can’t show %1").arg(Live.channelId),
                     text: Live.failed ? Adapter.refusal : Adapter.message }
        case Live.Obstacle.Failed:
            return { icon: "warning", title: qsTr("Can’t show %1").arg(Live.channelId),
                     text: qsTr("Try another channel, and restart Velmo if that doesn’t help.") }
        default:
            return { icon: "", title: "", text: "" }
        }
    }

    color: Theme.surface
    visible: !Playback.active && Live.obstacle !== Live.Obstacle.None

    Icon { anchors.centerIn: parent; name: cover.wordless ? cover.words.icon : ""; opacity: Theme.quiet }

    Notice {
        anchors.centerIn: parent
        anchors.verticalCenterOffset: cover.brief ? 0 : -10 * Theme.unit
        width: Math.min(96 * Theme.unit, cover.width - 2 * Theme.padding)
        visible: cover.spoken && !cover.wordless
        icon: cover.words.icon
        title: cover.brief ? "" : cover.words.title
        text: cover.brief ? cover.words.title : cover.words.text
    }
}
