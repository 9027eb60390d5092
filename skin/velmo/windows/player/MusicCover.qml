import QtQuick 2.15
import Velmo.Kit 1.0
import Velmo.State 1.0

/// What there is to see of music: a sleeve and the names.
Item {
    readonly property QtObject item: Playback.player.mediaItem

    Image {
        id: sleeve

        x: Theme.marginX
        y: 20 * Theme.unit
        source: Theme.texture("art/music")

        Image {
            width: parent.height
            height: width
            source: Theme.picture(item.iconUrl)
            sourceSize: Qt.size(width, height)
            fillMode: Image.PreserveAspectCrop
            asynchronous: true

            Spinner { anchors.centerIn: parent; running: Playback.waiting; text: qsTr("Loading…"); overVideo: true }
        }
    }

    Column {
        x: sleeve.x + sleeve.width + 6 * Theme.unit
        width: Theme.width - Theme.marginX - x
        anchors.verticalCenter: sleeve.verticalCenter
        spacing: Theme.unit

        Label {
            color: Theme.note
            visible: Playback.inList
            text: qsTr("Track %1 of %2").arg(Playback.playlist.currentIndex + 1).arg(Playback.playlist.count)
        }

        Label {
            width: parent.width
            size: text.length > 40 ? Theme.chosenSize : Theme.titleSize
            wrapMode: Text.Wrap
            maximumLineCount: 4
            text: Playback.title
        }

        Paragraph { width: parent.width; maximumLineCount: 2; color: Theme.text; text: item.artist; visible: text !== "" }
        Paragraph { width: parent.width; maximumLineCount: 2; text: item.album; visible: text !== "" }
    }
}
