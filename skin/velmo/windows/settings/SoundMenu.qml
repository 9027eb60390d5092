import QtQuick 2.15
import Velmo.Kit 1.0
import Velmo.State 1.0
import VelmoRuntime 1.0

Menu {
    ChoiceRow {
        text: qsTr("Button sounds")
        help: qsTr("The tap you hear when you press a button. It is silent while something plays.")
        options: [
            { text: qsTr("Off"), value: LocalSettings.SOUND_EFFECTS_OFF },
            { text: qsTr("Quiet"), value: LocalSettings.SOUND_EFFECTS_LOW },
            { text: qsTr("Medium"), value: LocalSettings.SOUND_EFFECTS_MEDIUM },
            { text: qsTr("Loud"), value: LocalSettings.SOUND_EFFECTS_HIGH }]
        current: Prefs.local.soundEffectsVolume
        onChosen: Prefs.setLocal("soundEffectsVolume", choice)
    }

    ChoiceRow {
        text: qsTr("Live TV audio")
        help: qsTr("Chosen first when a program has several audio tracks.")
        options: Prefs.languages.filter(language => language.locale !== "fr_CA") // The player knows no other preference.
        current: Prefs.local.livetvAudioChannel
        onChosen: Prefs.setLocal("livetvAudioChannel", choice)
    }
}
