import QtQuick 2.15

/// What is on a channel at this moment and what follows; it keeps up with the guide and the clock.
QtObject {
    property string channelId

    readonly property var stretch: Guide.programAt(channelId, Guide.now)
    /// Programmes of the Guide; null when unknown.
    readonly property var now: stretch.known ? stretch : null
    readonly property var next: now ? [Guide.programAt(channelId, now.end)].find(program => program.known) || null : null

    readonly property string title: now ? now.title : ""
    readonly property string rating: now ? now.rating : ""
    /// From 0 to 1.
    readonly property real progress: now ? Math.max(0.001, (Guide.now - now.start) / (now.end - now.start)) : 0

    // The clock ticks once a minute, and a programme may begin or end between two ticks.
    readonly property Timer oddEnd: Timer {
        interval: 1000
        repeat: true
        triggeredOnStart: true
        running: stretch.end < Guide.now - Guide.now % 60 + 60
        onTriggered: Clock.tick()
    }
}
