import QtQuick 2.15
import Velmo.Kit 1.0
import Velmo.State 1.0
import VelmoRuntime 1.0

/// The photos of a folder, one at a time or as a slide show.
Page {
    id: page

    /// The entry to begin with.
    property QtObject first
    readonly property QtObject playlist: VelmoRuntime.PicturePlaylist
    readonly property QtObject entry: playlist.at(playlist.currentIndex)
    /// The photo in sight; the next one is loaded into the other and then fades in above it.
    property Item front: slideA
    readonly property Item rear: front === slideA ? slideB : slideA
    property bool slideShow

    signal shown(string name)

    component Slide: Rectangle {
        property alias source: photo.source
        readonly property alias status: photo.status

        signal settled

        width: Theme.width
        height: Theme.height
        color: Theme.black

        Image {
            id: photo

            anchors.fill: parent
            sourceSize: Qt.size(width, height)
            fillMode: Image.PreserveAspectFit
            asynchronous: true
            autoTransform: true
            cache: false
            onStatusChanged: if (status === Image.Ready || status === Image.Error) parent.settled()
        }

        Notice {
            anchors.centerIn: parent
            visible: photo.status === Image.Error
            icon: "picture"
            title: qsTr("Can’t show this photo")
            text: qsTr("It is damaged, or in a format that Velmo doesn’t know.")
        }
    }

    function step(direction) {
        playlist.currentIndex = (playlist.currentIndex + direction + playlist.count) % playlist.count
        load()
    }

    function load() {
        fade.complete()
        rear.source = ""
        rear.source = Playback.fileUrl(entry)
        shown(entry.name)
        if (!slideShow)
            caption.restart()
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
        event.accepted = event.key === Qt.Key_Play && !Playback.active
        if (event.accepted && !event.isAutoRepeat)
            toggleSlideShow()
    }
    // A slide show is no idleness.
    onSlideShowChanged: VelmoRuntime.Window.setIdleTime(slideShow ? 0 : Prefs.device.screenSaverIdleTime)
    onClosed: slideShow = false

    Component.onCompleted: {
        VelmoRuntime.LocalMedia.fillPlaylistSources(LocalSource.MediaTypePicture, playlist)
        playlist.setCurrentIndexByVirtualUrl(first.virtualUrl)
        load()
    }

    Timer { id: caption; interval: Theme.glanceTime }
    Timer { interval: 5000; running: page.slideShow && page.visible && page.rear.status !== Image.Loading; repeat: true; onTriggered: page.step(1) }
    NumberAnimation { id: fade; target: page.front; property: "opacity"; from: 0; to: 1; duration: Theme.pageTime }

    Item {
        Slide { id: slideA; z: page.front === this; visible: z > 0 || fade.running; onSettled: page.reveal(this) }
        Slide { id: slideB; z: page.front === this; visible: z > 0 || fade.running; onSettled: page.reveal(this) }
    }

    Spinner { anchors.centerIn: parent; running: page.rear.status === Image.Loading }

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
            Label { size: Theme.noteSize; text: qsTr("%1 of %2").arg(page.playlist.currentIndex + 1).arg(page.playlist.count) }
        }

        Button {
            x: Theme.width - Theme.marginX - width
            y: parent.height - Theme.marginY - height
            focus: true
            icon: page.slideShow ? "pause" : "play"
            text: qsTr("Slide show")
            onActivated: page.toggleSlideShow()
        }
    }
}
