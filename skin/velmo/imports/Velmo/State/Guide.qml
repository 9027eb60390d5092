pragma Singleton
import QtQuick 2.15
import Velmo.Kit 1.0
import VelmoRuntime 1.0

/// The programme guide, and the words for its times, which are seconds since 1970. A programme has a
/// `start`, an `end`, a `title`, a `synopsis` and a `rating`; a stretch that is not `known` has only the times.
QtObject {
    readonly property GuideSchedule schedule: GuideSchedule {}
    readonly property real now: Math.floor(Clock.now.getTime() / 1000)

    /// What the database stores where a station sends nothing; they stand here to be translated with the rest.
    readonly property var storedTexts: [
        QT_TRANSLATE_NOOP("velmo::LiveTvDatabase", "No Title"),
        QT_TRANSLATE_NOOP("velmo::LiveTvDatabase", "No Detailed Information")]

    /// A binding that calls it follows the guide. What is not known ends with the next programme, or after a minute.
    function programAt(channelId, time) {
        void schedule.revision
        return schedule.cells(channelId, time, time + 60)[0]
    }

    function isOn(program) {
        return program.start <= now && now < program.end
    }

    function showDetails(channel, program) {
        Navigator.open("guide/DetailsPage", { channel: channel, program: program })
    }

    function time(seconds) {
        void Clock.now // The zone may have changed.
        return Clock.time(new Date(seconds * 1000), Prefs.device.time24)
    }

    function day(seconds) {
        const date = new Date(seconds * 1000)
        const dayNumber = date => Date.UTC(date.getFullYear(), date.getMonth(), date.getDate()) / 86400000
        const near = [qsTr("Yesterday"), qsTr("Today"), qsTr("Tomorrow")][dayNumber(date) - dayNumber(Clock.now) + 1]
        //: A date format of Qt, such as "Mon, Mar 2".
        return near || Clock.inWords(date, Prefs.locale, qsTr("ddd, MMM d"))
    }

    function length(seconds) {
        const minutes = Math.ceil(seconds / 60)
        const parts = [minutes >= 60 && qsTr("%1 h").arg(Math.floor(minutes / 60)), minutes % 60 && qsTr("%1 min").arg(minutes % 60)]
        return parts.filter(Boolean).join(" ")
    }

    /// "8:00 PM – 9:00 PM  ·  23 min left", or with the day and the length when it is not on.
    function when(program) {
        if (!program.start)
            return ""
        const times = time(program.start) + " – " + time(program.end)
        const parts = isOn(program) ? [times, qsTr("%1 left").arg(length(program.end - now))]
                                    : [day(program.start), times, length(program.end - program.start)]
        return parts.join("  ·  ")
    }
}
