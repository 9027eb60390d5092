pragma Singleton
import QtQuick 2.15
import Velmo.Kit 1.0
import VelmoRuntime 1.0

/// The format that goes to the television, and the formats that it can show.
QtObject {
    readonly property QtObject window: VelmoRuntime.Window

    property int resolution: window.getCurrentResolution()
    property int mode3d: window.getCurrent3dMode()
    property var supportedResolutions: window.getSupportedResolutions()
    property var supported3dModes: window.getSupported3dModes()
    property bool televisionOn: window.isTelevisionOn()

    readonly property var resolutions: [
        { text: "1080p", note: qsTr("Full HD"), value: LocalSettings.R1080P_5997 },
        { text: "720p", note: qsTr("HD"), value: LocalSettings.R720P_5997 },
        { text: "480p", note: qsTr("Standard"), value: LocalSettings.R480P_5997 },
    ].filter(option => option.value === resolution || supportedResolutions.includes(option.value))

    /// Televisions also offer mode 3, full-resolution 3D, which the box can't send.
    readonly property var modes3d: [
        { text: qsTr("Off"), value: 0 },
        { text: qsTr("Side by side"), value: 1 },
        { text: qsTr("Top and bottom"), value: 2 },
    ].filter(option => option.value === 0 || supported3dModes.includes(option.value))

    /// Switches on trial. `kept` is called when the viewer has confirmed the picture, or at once
    /// when there is nothing to switch; `dropped` when the old format comes back.
    function tryResolution(wanted, kept, dropped = () => {}) {
        attempt(resolution, wanted, value => window.setResolution(value), kept, dropped)
    }

    function try3dMode(wanted) {
        const apply = value => window.set3dMode(value)
        if (wanted !== 0)
            attempt(mode3d, wanted, apply, () => {}, () => {})
        else if (mode3d !== 0 && !apply(0)) // Every television shows 2D, so there is nothing to try.
            refuse()
    }

    function attempt(before, wanted, apply, kept, dropped) {
        if (wanted === before)
            return kept()
        const end = outcome => {
            outcome(before)
            window.endTrial()
        }
        const revert = () => {
            apply(before)
            end(dropped)
        }
        window.beginTrial()
        if (apply(wanted))
            return Navigator.open("settings/KeepPictureDialog", { keep: () => end(kept), revert: revert })
        refuse()
        end(dropped)
    }

    function refuse() {
        Navigator.close(Navigator.find("settings/KeepPictureDialog"))
        Navigator.toast(qsTr("The picture format couldn’t be changed"), "warning")
    }

    readonly property Connections changes: Connections {
        target: window

        function onDisplayChanged() {
            resolution = window.getCurrentResolution()
            mode3d = window.getCurrent3dMode()
            supportedResolutions = window.getSupportedResolutions()
            supported3dModes = window.getSupported3dModes()
            televisionOn = window.isTelevisionOn()
        }

        function onDisplayRequestFailed(action) {
            if (action === "set_resolution" || action === "set_3d")
                refuse()
        }
    }
}
