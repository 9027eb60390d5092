import QtQuick 2.15
import Velmo.Kit 1.0
import Velmo.State 1.0
import VelmoRuntime 1.0 as Runtime // Qt Quick has an "Application" of its own.
import "livetv"
import "system"

/// The root of the interface: starts what only the interface can start, holds the pages, and
/// answers the keys and requests that mean the same everywhere.
FocusScope {
    id: root

    readonly property int idleMinutes: Prefs.device.screenSaverIdleTime
    readonly property string pageName: Navigator.current ? Navigator.current.objectName : ""

    function goHome() {
        const home = Navigator.find("home/HomePage")
        if (home)
            Navigator.closeAbove(home)
    }

    width: Theme.width
    height: Theme.height
    focus: true

    Keys.onPressed: {
        if (event.isAutoRepeat)
            return
        if (event.key === Qt.Key_Home)
            goHome()
        else if (event.key === Qt.Key_Play || event.key === Qt.Key_MediaPlay)
            Playback.togglePause()
        else if (event.key === Qt.Key_Pause)
            Playback.player.pause()
    }

    onIdleMinutesChanged: VelmoRuntime.Window.setIdleTime(idleMinutes)
    onPageNameChanged: VelmoRuntime.Log.info("showing " + pageName)

    Component.onCompleted: {
        VelmoRuntime.Application.loadNetworkResources(Runtime.Application.StageThree)
        Navigator.stage = stage
        const setUp = VelmoRuntime.LocalSettings.ftuInitialState === Runtime.LocalSettings.DONE
        Navigator.open(setUp ? "home/HomePage" : "setup/SetupPage")
        if (setUp && Live.channels.length)
            Live.switchOn()
        Apps.playCommandLine()
    }

    Backdrop { id: backdrop; kind: Navigator.scene ? Navigator.scene.backdrop : "none" }

    VideoWindow {
        id: corner

        x: Theme.width - Theme.marginX - width
        y: 4.5 * Theme.unit
        width: 20 * Theme.unit
        wanted: status.visible && !Navigator.scene.insetsVideo
    }

    StatusBar {
        id: status

        x: (corner.visible ? corner.x - 3 * Theme.unit : Theme.width - Theme.marginX) - width
        visible: !["none", "plain"].includes(backdrop.kind)
        // A long message would leave half of it in sight.
        opacity: toast.x + toast.width > x ? 1 - toast.opacity : 1
    }

    Stage { id: stage }
    Toast { id: toast }
    BrowserRequests {}
    Binding { target: Navigator; property: "toastStart"; value: toast.opacity > 0 ? toast.x - Theme.unit : Theme.width }
    Binding { target: Navigator; property: "phonesReachUs"; value: Network.link.networkState }
    Loader { active: Qt.application.arguments.includes("--log-focus"); source: "system/FocusLog.qml" }
    Loader { id: screenSaver; active: false; source: "system/ScreenSaver.qml" }

    Connections {
        target: Navigator

        function onToast(text, icon) { toast.show(text, icon) }
    }

    Connections {
        target: VelmoRuntime.Window

        function onGoHome() { root.goHome() }
        function onScreenSaverStart() { screenSaver.active = true }
        function onScreenSaverStop() { screenSaver.active = false }
        function onVideoToForeground() {
            // Whoever looks at a photo or plays a game may not press a key for long.
            if (["media/PicturePage", "apps/AppPage", "OperaBrowserPage"].includes(Navigator.scene.objectName))
                return
            if (Playback.video)
                Playback.show()
            else if (Live.playing)
                Live.show()
        }
        function onHiddenSequenceEntered() {
            if (!Navigator.find("settings/ServicePage"))
                Pin.open(() => Navigator.open("settings/ServicePage"))
        }
    }

    Connections {
        target: VelmoRuntime.PicturePlaylist

        // A phone has sent a photo, or takes it away before it sends another.
        function onCurrentIndexChanged() {
            if (target.currentIndex < 0)
                Navigator.close(Navigator.find("media/PicturePage"))
            if (!target.singleItem || target.currentIndex < 0)
                return
            if (!Playback.music)
                Playback.stop()
            Navigator.open("media/PicturePage")
        }
    }

    Connections {
        target: VelmoRuntime.Application

        function onRebootRequest(message) { Navigator.open("system/RebootDialog", { message: message }) }
    }
}
