import QtQuick 2.15
import Velmo.Kit 1.0

/// Follows a change of the picture format. The viewer may see nothing now, so every way out but
/// "Keep" brings the old format back.
Dialog {
    id: dialog

    property var keep
    property var revert
    readonly property int seconds: 15
    property int secondsLeft: seconds

    icon: "display"
    title: qsTr("Keep this picture?")
    text: qsTr("If you do nothing, the previous one comes back.")
    buttons: [{ text: qsTr("Go back"), action: revert }, { text: qsTr("Keep"), action: keep }]

    onClosed: if (!answered) revert()

    Timer {
        interval: 1000
        running: true
        repeat: true
        onTriggered: if (--dialog.secondsLeft === 0) dialog.close()
    }

    Row {
        anchors.horizontalCenter: parent.horizontalCenter
        spacing: 2 * Theme.unit

        ProgressBar { width: 36 * Theme.unit; value: dialog.secondsLeft / dialog.seconds; anchors.verticalCenter: parent.verticalCenter }
        Figures { text: "0:" + String(dialog.secondsLeft).padStart(2, "0") }
    }
}
