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
        return inWords(date, locale, qsTr("dddd, MMMM d"))
    }

    /// French counts the first day of a month, for which Qt's formats have no letter.
    function inWords(date, locale, format) {
        const text = date.toLocaleDateString(locale, format)
        const counted = locale.name.startsWith("fr") ? text.replace(/(^|\s)1(?=\s)/, "$11er") : text
        return counted.charAt(0).toUpperCase() + counted.slice(1)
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
