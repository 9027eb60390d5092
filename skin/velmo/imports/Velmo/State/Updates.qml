pragma Singleton
import QtQuick 2.15
import Velmo.Kit 1.0
import VelmoRuntime 1.0

/// Follows the update manager, whose state can only be learnt from its signal.
QtObject {
    readonly property QtObject manager: VelmoRuntime.UpdateManager

    property int state: UpdateManager.Initial
    property int percent
    /// A check may come between the steps of a download; these two outlast it.
    property bool downloading
    property bool downloaded
    readonly property bool waiting: downloaded || state === UpdateManager.UpdateAvailable

    function download() {
        percent = 0
        if (!manager.downloadUpdate())
            manager.abortUpdate() // Drops the refused download, which would block the next one.
    }

    readonly property Connections changes: Connections {
        target: manager

        function onStateChanged(newState) {
            state = newState
            if (newState < UpdateManager.DownloadingUpdate)
                return
            const elsewhere = !Navigator.find("system/UpdatePage")
            if (downloading && newState === UpdateManager.DownloadError && elsewhere) {
                Navigator.toast(qsTr("The update couldn’t be downloaded"), "warning")
                Qt.callLater(manager.checkForUpdate) // Or the offer would be gone until the next one.
            }
            downloading = newState === UpdateManager.DownloadingUpdate
            downloaded = newState === UpdateManager.DownloadComplete
            if (downloaded && elsewhere)
                Navigator.toast(qsTr("An update is ready to install in Settings"), "download")
        }

        function onDownloadProgress(progress) {
            percent = progress
        }
    }

    // The first check is made at the start, often before there is a network.
    readonly property Connections networkChanges: Connections {
        target: VelmoRuntime.NetworkMonitor

        function onNetworkStateChanged(up) {
            if (up && state === UpdateManager.ErrorCheckingForUpdate)
                manager.checkForUpdate()
        }
    }
}
