import QtQuick 2.15
import Velmo.Kit 1.0
import Velmo.State 1.0

Menu {
    ChoiceRow {
        text: qsTr("Language")
        help: qsTr("The language of menus and messages.")
        options: Prefs.languages
        current: Prefs.local.language
        onChosen: Prefs.setLocal("language", choice)
    }

    ChoiceRow {
        readonly property var zones: [
            { text: qsTr("Newfoundland"), value: "America/St_Johns" },
            { text: qsTr("Atlantic"), value: "America/Halifax" },
            { text: qsTr("Puerto Rico"), value: "America/Puerto_Rico" },
            { text: qsTr("Eastern"), value: "America/New_York" },
            { text: qsTr("Central"), value: "America/Chicago" },
            { text: qsTr("Saskatchewan"), value: "America/Regina" },
            { text: qsTr("Mountain"), value: "America/Denver" },
            { text: qsTr("Arizona"), value: "America/Phoenix" },
            { text: qsTr("Pacific"), value: "America/Los_Angeles" },
            { text: qsTr("Alaska"), value: "America/Anchorage" },
            { text: qsTr("Hawaii"), value: "Pacific/Honolulu" }]
        /// The server may name any zone of the world.
        readonly property var otherZone: zones.some(zone => zone.value === current) ? []
            : { text: current.split("/").pop().replace(/_/g, " "), value: current }

        text: qsTr("Time zone")
        help: qsTr("The clock sets itself from the internet.")
        options: [{ text: qsTr("Find automatically"), value: "" }].concat(otherZone, zones)
        current: Prefs.device.timezone
        onChosen: {
            Clock.zoneWanted = !choice
            if (choice)
                Prefs.setDevice({ timezone: choice })
            else if (!Network.online)
                Navigator.toast(qsTr("That needs an internet connection"), "offline")
        }
    }

    SwitchRow {
        text: qsTr("24-hour clock")
        help: qsTr("Eight in the evening is shown as %1.").arg(Clock.time(new Date(2000, 0, 1, 20), checked))
        checked: Prefs.device.time24
        onActivated: Prefs.setDevice({ time24: !checked })
    }
}
