pragma Singleton
import QtQuick 2.15
import Velmo.Kit 1.0
import Velmo.Native 1.0

/// The parental PIN, and the page that stands open since it was entered. What it has opened closes when another
/// page hides it, and after a minute without a key.
QtObject {
    id: pin

    readonly property string code: Prefs.device.adultContentCode
    /// The page on which it needn't be entered again.
    property Item openPage: null
    /// That page was opened with it, and closes too.
    property bool opener

    /// Runs the action, after asking for the PIN if there is one.
    function ask(action) {
        if (!code)
            return action()
        Navigator.enterText({
            title: qsTr("Enter your PIN"),
            layout: /^\d{4}$/.test(code) ? "pin" : "letters", // An older file may hold any text.
            secret: true,
            check: entered => PinGuard.admits(entered, code) ? "" : delay() || qsTr("Wrong PIN. Try again."),
            action: action,
        }).complaint = delay()
    }

    /// The same for an action that opens a page, or that stays on the present one.
    function open(action) {
        if (!code)
            action()
        else if (openPage && openPage === Navigator.scene)
            admit(action)
        else
            ask(() => admit(action))
    }

    function admit(action) {
        const before = Navigator.scene
        action()
        openPage = Navigator.scene
        opener = openPage !== before
    }

    function close() {
        const page = openPage
        openPage = null
        Navigator.uncover(page)
        if (opener)
            Navigator.close(page)
    }

    function delay() {
        const seconds = PinGuard.secondsToWait()
        return seconds > 90 ? qsTr("Too many wrong PINs. Try again in %1 min.").arg(Math.ceil(seconds / 60))
             : seconds > 0 ? qsTr("Too many wrong PINs. Try again in %1 s.").arg(seconds) : ""
    }

    readonly property Connections pageChanges: Connections {
        target: Navigator

        function onSceneChanged() { Qt.callLater(() => { if (openPage && Navigator.scene !== openPage) close() }) }
    }

    readonly property Timer idleCheck: Timer {
        interval: Theme.retryTime
        repeat: true
        running: openPage !== null
        onTriggered: if (Math.abs(VelmoRuntime.WallClock.now() - VelmoRuntime.Window.getLastKeyTime()) > Theme.pinTime) close()
    }
}
