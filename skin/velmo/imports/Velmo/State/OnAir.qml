import QtQuick 2.15

/// What the guide knows of a channel at this moment.
QtObject {
    property string channelId

    /// Null when unknown; else with a `title`, a `rating`, and the dates `start` and `end`.
    property var now: null
    property var next: null

    readonly property string title: now ? now.title : ""
    readonly property string rating: now ? now.rating : ""
    /// From 0 to 1.
    readonly property real progress: now ? Math.max(0.001, (Clock.now - now.start) / (now.end - now.start)) : 0
}
