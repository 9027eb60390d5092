import QtQuick 2.15
import Velmo.Kit 1.0
import Velmo.State 1.0
import VelmoRuntime 1.0

/// The photos of a folder, one at a time or as a slide show; or the one that a phone has sent.
Page {
    id: page

    /// The entry to begin with; none for a phone's photo, which the playlist holds already.
    property QtObject first
    readonly property QtObject playlist: VelmoRuntime.PicturePlaylist
    readonly property QtObject entry: playlist.at(playlist.currentIndex)
    /// The photo in sight; the next one is loaded into the other and then fades in above it.
    property Item front: slideA
    readonly property Item rear: front === slideA ? slideB : slideA
    property bool slideShow
    readonly property bool loading: address.asking || rear.status === Image.Loading

    signal shown(QtObject entry)

    component Slide: Rectangle {
        property url source
        readonly property alias status: photo.status
        /// Its server has named no address.
        property bool missing

        signal settled

        width: Theme.width
        height: Theme.height
        color: Theme.black

        Image {
            id: photo

            anchors.fill: parent
            source: Theme.picture(parent.source)
            sourceSize: Qt.size(width, height)
            fillMode: Image.PreserveAspectFit
            asynchronous: true
            autoTransform: true
            cache: false
            onStatusChanged: if (status === Image.Ready || status === Image.Error) parent.settled()
        }

        Notice {
            anchors.centerIn: parent
            visible: photo.status === Image.Error || parent.missing
            icon: "picture"
            title: qsTr("Can’t show this photo")
            text: parent.missing || String(parent.source).startsWith("http")
                  ? qsTr("It didn’t arrive over the network, is too large, or is in a format that Velmo doesn’t know.")
                  : qsTr("It is damaged, too large, or in a format that Velmo doesn’t know.")
        }
    }

    function step(direction) {
        if (playlist.count < 2)
            return
        playlist.currentIndex = (playlist.currentIndex + direction + playlist.count) % playlist.count
        load()
    }

    function load() {
        fade.complete()
        rear.source = ""
        address.entry = entry
        shown(entry)
        if (!slideShow)
            caption.restart()
    }

    function fetch(url) {
        rear.missing = !String(url)
        if (rear.missing)
            reveal(rear)
        else
            rear.source = url
    }

    function reveal(slide) {
        front = slide
        fade.restart()
    }

    function toggleSlideShow() {
        slideShow = !slideShow
        caption.restart()
    }

    backdrop: "none"

    Keys.onLeftPressed: step(-1)
    Keys.onRightPressed: step(1)
    Keys.onTabPressed: if (!event.isAutoRepeat) caption.running = !caption.running
    Keys.onPressed: { // While music plays, the key is the music's.
        event.accepted = event.key === Qt.Key_Play && !Playback.active && !playlist.singleItem
        if (event.accepted && !event.isAutoRepeat)
            toggleSlideShow()
    }
    // A slide show is no idleness.
    onSlideShowChanged: VelmoRuntime.Window.setIdleTime(slideShow ? 0 : Prefs.device.screenSaverIdleTime)
    onClosed: {
        slideShow = false
        playlist.currentIndex = -1
    }

    Component.onCompleted: {
        if (first) {
            VelmoRuntime.LocalMedia.fillPlaylistSources(LocalSource.MediaTypePicture, playlist)
            playlist.setCurrentIndexByVirtualUrl(first.virtualUrl)
        }
        load()
    }

    PictureAddress { id: address; onFound: page.fetch(url) }
    Timer { id: caption; interval: Theme.glanceTime }
    Timer { interval: 5000; running: page.slideShow && page.visible && !page.loading; repeat: true; onTriggered: page.step(1) }
    NumberAnimation { id: fade; target: page.front; property: "opacity"; from: 0; to: 1; duration: Theme.pageTime }

    Item {
        Slide { id: slideA; z: page.front === this; visible: z > 0 || fade.running; onSettled: page.reveal(this) }
        Slide { id: slideB; z: page.front === this; visible: z > 0 || fade.running; onSettled: page.reveal(this) }
    }

    Spinner { anchors.centerIn: parent; running: page.loading }

    Scrim {
        height: 28 * Theme.unit
        opacity: caption.running ? 1 : 0

        Behavior on opacity {
            NumberAnimation { duration: Theme.pageTime; easing.type: Theme.easing }
        }

        Column {
            x: Theme.marginX
            y: parent.height - Theme.marginY - height
            width: Theme.contentWidth * 2 / 3

            Label { width: parent.width; size: Theme.chosenSize; text: Playback.nameOf(page.entry) }
            Label {
                size: Theme.noteSize
                text: page.playlist.singleItem ? qsTr("Sent from your home network")
                                               : qsTr("%1 of %2").arg(page.playlist.currentIndex + 1).arg(page.playlist.count)
            }
        }

        Button {
            x: Theme.width - Theme.marginX - width
            y: parent.height - Theme.marginY - height
            visible: !page.playlist.singleItem
            focus: visible
            icon: page.slideShow ? "pause" : "play"
            text: qsTr("Slide show")
            onActivated: page.toggleSlideShow()
        }
    }
}
