pragma Singleton
import QtQuick 2.15

/// What an app written in QML needs of the box: the viewer's language, and settings that outlast the run.
QtObject {
    /// "en", "es" or "fr".
    property string language
    /// Makes the bindings that read a setting follow it.
    property int revision

    /// The viewer has had all settings forgotten.
    signal wasReset

    function tr(english, spanish, french) {
        return ({ es: spanish, fr: french })[language] || english
    }

    function setting(key, fallback) {
        const value = revision >= 0 && VelmoRuntime.AppMgr.appSetting(key)
        return value === undefined || value === null ? fallback : value
    }

    /// Takes whatever JSON can hold. It is on the disk within seconds, and when the app ends.
    function set(key, value) {
        VelmoRuntime.AppMgr.setAppSetting(key, value)
        ++revision
        saving.start()
    }

    function reset() {
        saving.stop()
        VelmoRuntime.AppMgr.resetAppSetting()
        ++revision
        wasReset()
    }

    Component.onCompleted: language = ({ 111: "es", 37: "fr" })[VelmoRuntime.LocalSettings.language] || "en"

    readonly property Timer saving: Timer {
        interval: 3000
        onTriggered: VelmoRuntime.AppMgr.saveAppSetting()
    }
}
