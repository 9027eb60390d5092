pragma Singleton
import QtQuick 2.15

/// The time of day, to the minute.
QtObject {
    property date now: VelmoRuntime.WallClock.now()
    /// Set it to have the maker's server asked for the time zone, as soon as the internet is there.
    property bool zoneWanted

    function time(date, time24) {
        const hours = date.getHours()
        const minutes = twoDigits(date.getMinutes())
        if (time24)
            return twoDigits(hours) + ":" + minutes
        return (hours < 12 ? qsTr("%1 AM") : qsTr("%1 PM")).arg((hours % 12 || 12) + ":" + minutes)
    }

    function day(date, locale) {
        //: A date format of Qt, such as "Monday, March 2".
        const text = date.toLocaleDateString(locale, qsTr("dddd, MMMM d"))
        return text.charAt(0).toUpperCase() + text.slice(1)
    }

    function twoDigits(number) {
        return String(number).padStart(2, "0")
    }

    function tick() {
        Date.timeZoneUpdated()
        now = VelmoRuntime.WallClock.now()
        nowChanged() // The same instant reads differently in a new zone.
    }

    readonly property Timer zoneQuery: Timer {
        interval: 1
        running: zoneWanted && Network.online
        onTriggered: {
            zoneWanted = false
            VelmoRuntime.Application.getTimezone()
        }
    }

    readonly property Timer minute: Timer {
        interval: 60000 - now.getTime() % 60000
        running: true
        repeat: true
        onTriggered: tick()
    }

    readonly property Connections zoneChanges: Connections {
        target: VelmoRuntime.Application

        function onTimezoneChanged() { Qt.callLater(tick) }
    }

    readonly property Connections clockChanges: Connections {
        target: VelmoRuntime.WallClock

        function onJumped() { tick() }
    }
}
