pragma Singleton
import QtQuick 2.15
import Velmo.Kit 1.0

/// The settings that screens show and change. Few of the managers' properties announce their
/// changes, so bindings read these copies, and every write goes through here and is saved.
QtObject {
    property var local: ({})
    property var device: ({})

    /// The device's list of channels is long, so only these are copied; of the local settings, all are.
    readonly property var deviceNames: [
        "acceptBeta", "adultContentCode", "deviceName", "parentalTVGuidelines", "parentalTVMPAA",
        "screenSaverIdleTime", "stretchVideo", "time24", "timezone"]

    /// Each is named in its own language; the values are those of QLocale::Language.
    readonly property var languages: [
        { text: "English", value: 31, locale: "en_US" },
        { text: "Español", value: 111, locale: "es_US" },
        { text: "Français", value: 37, locale: "fr_CA" }]
    readonly property var locale: Qt.locale((languages.find(entry => entry.value === local.language) || languages[0]).locale)

    readonly property var backgrounds: VelmoRuntime.LocalSettings.getBackgrounds()
    readonly property string background: backgrounds.find(path => path === local.backgroundImage)
                                         || backgrounds.find(path => path.endsWith("/midnight.jpg")) || ""

    /// The viewer knows that the disk takes nothing.
    property bool warned

    function setLocal(name, value) {
        warned = false
        VelmoRuntime.LocalSettings[name] = value
        VelmoRuntime.LocalSettings.save()
        local = copyLocal()
    }

    /// Takes an object of names and values, which are saved together.
    function setDevice(values) {
        warned = false
        Object.assign(VelmoRuntime.DeviceSettings, values)
        VelmoRuntime.DeviceSettings.save()
        device = copy(VelmoRuntime.DeviceSettings, deviceNames)
    }

    function warn() {
        if (!warned)
            Navigator.toast(qsTr("The setting couldn’t be saved"), "warning")
        warned = true
        retry.start()
    }

    function copyLocal() {
        const settings = VelmoRuntime.LocalSettings
        return copy(settings, Object.keys(settings).filter(name => typeof settings[name] !== "function"))
    }

    function copy(source, names) {
        const values = {}
        names.forEach(name => {
            if (!(name in source))
                console.error("there is no setting", name)
            values[name] = source[name]
        })
        return values
    }

    Component.onCompleted: {
        // Staged loading would read the file only once the network is up.
        VelmoRuntime.DeviceSettings.loadFromLocalFile()
        local = copyLocal()
        device = copy(VelmoRuntime.DeviceSettings, deviceNames)
    }

    readonly property Connections deviceChanges: Connections {
        target: VelmoRuntime.DeviceSettings

        function onSettingsChanged() {
            Qt.callLater(() => device = copy(target, deviceNames))
        }

        function onSettingsSaved(saved) {
            if (!saved)
                warn()
        }
    }

    readonly property Connections localChanges: Connections {
        target: VelmoRuntime.LocalSettings

        function onSaveFailed() { warn() }
    }

    readonly property Timer retry: Timer {
        interval: Theme.savingPause
        onTriggered: {
            VelmoRuntime.LocalSettings.save()
            if (VelmoRuntime.DeviceSettings.dirty)
                VelmoRuntime.DeviceSettings.save()
        }
    }
}
