import QtQuick 2.15
import Velmo.Kit 1.0
import Velmo.State 1.0
import VelmoRuntime 1.0

/// For the maker's support; only the hidden key sequence leads here.
Page {
    title: qsTr("Service")

    Paragraph {
        x: Theme.marginX
        y: Theme.contentTop + 2 * Theme.unit
        width: Theme.sidebarWidth
        text: qsTr("Change these settings only when support asks you to.")
    }

    Menu {
        x: Theme.paneX
        y: Theme.contentTop
        width: Theme.paneWidth
        focus: true

        ChoiceRow {
            text: qsTr("Log")
            options: [
                { text: qsTr("Problems only"), value: LocalSettings.LOG_LEVEL_SETTING_NONE },
                { text: qsTr("Normal"), value: LocalSettings.LOG_LEVEL_SETTING_INFO },
                { text: qsTr("Detailed"), value: LocalSettings.LOG_LEVEL_SETTING_DEBUG }]
            current: Prefs.local.logLevel
            onChosen: Prefs.setLocal("logLevel", choice)
        }

        SwitchRow {
            text: qsTr("Playback details over video")
            checked: Prefs.local.videoInfo
            onActivated: Prefs.setLocal("videoInfo", !checked)
        }

        SwitchRow {
            text: qsTr("Watchdog (from the next start)")
            checked: Prefs.local.hardwareWatchdogEnabled
            onActivated: Prefs.setLocal("hardwareWatchdogEnabled", !checked)
        }

        ListRow {
            text: qsTr("Restart into recovery")
            mark: "chevron"
            onActivated: Navigator.open("system/RebootDialog", { recovery: true })
        }

        ListRow { selectable: false; text: qsTr("Running for"); Component.onCompleted: value = VelmoRuntime.Application.upTime }
    }
}
