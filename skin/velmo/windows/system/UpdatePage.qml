import QtQuick 2.15
import Velmo.Kit 1.0
import Velmo.State 1.0
import VelmoRuntime 1.0

/// Leads through check, download and installation with one button. Beside it is the way out, which gets the focus
/// when a download begins or ends: a second OK must not cancel what the first began, nor restart Velmo.
Page {
    id: page

    readonly property var check: () => Updates.manager.checkForUpdate()
    readonly property var step: {
        if (Updates.downloading)
            return { icon: "download", title: qsTr("Downloading the update…"), text: qsTr("You can keep watching in the meantime."),
                     button: qsTr("Cancel"), action: cancel }
        if (Updates.downloaded)
            return { icon: "download", title: qsTr("The update is ready"), text: qsTr("Velmo restarts to install it."),
                     button: qsTr("Install now"), action: install }
        switch (Updates.state) {
        case UpdateManager.UpdateAvailable:
            return { icon: "download", title: qsTr("An update is available"), text: qsTr("Version %1 is ready to download.").arg(Updates.manager.offeredVersion),
                     button: qsTr("Download"), action: Updates.download }
        case UpdateManager.NoUpdateAvailable:
            return { icon: "check", title: qsTr("Velmo is up to date"), text: version, button: qsTr("Check again"), action: check }
        case UpdateManager.ErrorCheckingForUpdate:
            return { icon: "warning", title: qsTr("Couldn’t check for updates"), text: qsTr("Check your network and try again."),
                     button: qsTr("Try again"), action: check }
        case UpdateManager.DownloadError:
            return { icon: "warning", title: qsTr("The download failed"),
                     text: qsTr("The connection broke, the file was damaged, or there is too little room."),
                     button: qsTr("Try again"), action: check }
        default:
            return { icon: "download", title: qsTr("Checking for updates…"), text: version, button: "" }
        }
    }
    readonly property string version: qsTr("You have version %1.").arg(VelmoRuntime.Application.velmoVersion())

    function cancel() {
        Updates.manager.abortUpdate()
        check()
    }

    function install() {
        Navigator.open("system/FarewellPage", {
            text: qsTr("Installing the update…"),
            warning: qsTr("Don’t unplug Velmo."),
            action: () => Updates.manager.installUpdate(),
        })
    }

    title: qsTr("Software update")
    onStepChanged: (step.button && !Updates.downloading && !Updates.downloaded ? proceed : leave).focus = true

    Component.onCompleted: if (!Updates.waiting && !Updates.downloading) check()

    Notice {
        id: notice

        anchors.horizontalCenter: parent.horizontalCenter
        y: 28 * Theme.unit
        icon: page.step.icon
        title: page.step.title
        text: page.step.text
    }

    ProgressBar {
        anchors.horizontalCenter: parent.horizontalCenter
        y: 54 * Theme.unit
        width: 56 * Theme.unit
        visible: Updates.downloading
        value: Updates.percent / 100
    }

    Menu {
        anchors.horizontalCenter: parent.horizontalCenter
        y: 60 * Theme.unit
        horizontal: true
        spacing: 2 * Theme.unit
        focus: true

        Button {
            id: proceed

            selectable: page.step.button !== ""
            visible: selectable
            text: page.step.button
            onActivated: page.step.action()
        }

        Button { id: leave; text: qsTr("Close"); onActivated: page.close() }
    }
}
