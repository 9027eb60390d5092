import QtQuick 2.15
import Velmo.Kit 1.0
import VelmoRuntime 1.0 as Runtime // Qt Quick has an "Application" of its own.

/// Asks before a restart, whether the viewer wanted it or the maker's server did.
Dialog {
    /// The server's reason.
    property string message
    property bool recovery

    function restart() {
        // The action outlives this dialog, and so must not look up names through it.
        const application = VelmoRuntime.Application
        const cause = Runtime.Application.RemoteRequest
        Navigator.open("system/FarewellPage", {
            text: qsTr("Restarting…"),
            action: recovery ? () => application.bootToRecovery() : () => application.rebootHost(cause),
        })
    }

    icon: "power"
    title: qsTr("Restart Velmo?")
    text: message || qsTr("Whatever is playing will stop.")
    buttons: [{ text: qsTr("Not now") }, { text: qsTr("Restart"), action: restart }]
}
