import QtQuick 2.15

/// One screen on the Navigator's stack.
FocusScope {
    id: page

    property string title
    /// The page below stays in sight.
    property bool overlay
    /// It darkens that page.
    property bool shaded: overlay
    /// The video plays in a window of the page, and not in the corner.
    property bool insetsVideo
    /// What lies behind the page: the background picture "calm", or "vivid" and with the logo, or "plain"
    /// without even the time, or "none".
    property string backdrop: "calm"
    /// False has it there at once, for a page that viewers open all the time.
    property bool fadesIn: true
    /// What Back does.
    property var back: close

    /// The page has left the stack, for whatever reason.
    signal closed

    function close() {
        Navigator.close(page)
    }

    width: Theme.width
    height: Theme.height
    visible: false

    Keys.onEscapePressed: if (!event.isAutoRepeat) back()

    onVisibleChanged: if (visible && fadesIn && Navigator.started) entrance.restart()

    NumberAnimation {
        id: entrance

        target: page
        property: "opacity"
        from: 0
        to: 1
        duration: Theme.pageTime
        easing.type: Theme.easing
    }

    Rectangle {
        anchors.fill: parent
        color: Theme.shade
        visible: page.shaded
    }

    Label {
        x: Theme.marginX
        y: Theme.marginY + Theme.unit
        width: Theme.contentWidth * 2 / 3
        size: Theme.titleSize
        text: page.overlay ? "" : page.title
        // A long message would leave half of it in sight.
        visible: x + Math.min(implicitWidth, width) < Navigator.toastStart
    }
}
