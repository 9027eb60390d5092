import QtQuick 2.15
import Velmo.Kit 1.0
import Velmo.State 1.0
import VelmoRuntime 1.0

/// A web page or web app. Once it has loaded, this page is clear glass over the browser's plane and
/// hands it every key but Home. The browser ends with the page, and the page with the browser.
Page {
    id: page

    property string url
    /// An app's id, name and picture for the wait; a plain web page has none of them.
    property string appId
    property string name
    property string splash
    /// What Play/Pause is to the web page; unless an app wants another key, the engine's own. While there is
    /// music, it belongs to that.
    property int pauseKey: Playback.active && Playback.music ? 0 : 0xE060
    property var options: ({})
    property bool loaded

    readonly property string shownName: name || url.replace(/^\w+:\/*([^@\/]*@)?([^\/?#]*).*$/, "$2")
    readonly property var pageKeys: [Qt.Key_Up, Qt.Key_Down, Qt.Key_Left, Qt.Key_Right, Qt.Key_Return, Qt.Key_Escape]
    readonly property var playKeys: [Qt.Key_Play, Qt.Key_MediaPlay, Qt.Key_Pause]

    function forward(event, pressed) {
        const isPlay = pauseKey !== 0 && playKeys.includes(event.key)
        event.accepted = loaded && (isPlay || pageKeys.includes(event.key))
        if (!event.accepted)
            return
        // Held down, Play would flicker and Back run through the web page. It ends that instead, whatever the page does.
        const isBack = event.key === Qt.Key_Escape
        if (!event.isAutoRepeat && isBack && pressed)
            patience.restart()
        if (!event.isAutoRepeat || !(isPlay || isBack))
            browser.keyEvent(pressed, isPlay ? Qt.Key_Play : event.key, event.modifiers)
        else if (isBack && !patience.running)
            close()
    }

    function fail() {
        if (!Navigator.pages.includes(page))
            return
        const complaint = loaded
            ? { title: qsTr("“%1” stopped working").arg(shownName), text: qsTr("You can open it again.") }
            : { title: qsTr("Can’t open “%1”").arg(shownName), text: qsTr("Check your network and try again.") }
        Navigator.ask(Object.assign({ icon: "warning" }, complaint))
        close()
    }

    backdrop: loaded ? "none" : "calm"

    Timer {
        id: patience
        interval: 2000
    }

    // The browser's plane would hide the picture of a film that a phone starts.
    onVisibleChanged: if (!visible) Qt.callLater(close)

    Component.onCompleted: Qt.callLater(() => browser.url = url)

    OperaWebView {
        id: browser

        focus: true
        appId: page.appId
        pauseKey: page.pauseKey
        options: page.options

        Keys.onPressed: page.forward(event, true)
        Keys.onReleased: page.forward(event, false)

        onStarted: page.loaded = true
        onError: page.fail()
        onStopped: {
            if (isRunning())
                return
            if (page.loaded)
                page.close()
            else
                page.fail()
        }
    }

    Toast {
        text: qsTr("Press Back again to leave")
        iconName: "keyback"
        shown: browser.backLeaves
    }

    Item {
        anchors.fill: parent
        visible: !page.loaded

        Image {
            anchors.horizontalCenter: parent.horizontalCenter
            y: 20 * Theme.unit
            width: 60 * Theme.unit
            height: 40 * Theme.unit
            source: Theme.picture(page.splash)
            fillMode: Image.PreserveAspectFit
            asynchronous: true
        }

        Spinner {
            anchors.horizontalCenter: parent.horizontalCenter
            y: (page.splash ? 66 : 40) * Theme.unit
            running: parent.visible
            text: qsTr("Opening “%1”…").arg(page.shownName)
        }
    }
}
