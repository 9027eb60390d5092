import QtQuick 2.15
import Velmo.Kit 1.0

/// An app's picture: the skin's own for it, else its author's, else a plain plate.
Item {
    property var app

    height: width * 2 / 3

    Plate {
        anchors.fill: parent
        radius: width / 15
        color: Theme.control
        visible: image.status !== Image.Ready

        Icon { anchors.centerIn: parent; name: "apps"; large: true; opacity: Theme.quiet }
    }

    Image {
        id: image

        readonly property bool ownPicture: parent.app.thumb.startsWith("image:")

        anchors.fill: parent
        source: ownPicture ? parent.app.thumb : /^(https?|file):/.test(parent.app.splash) ? Theme.picture(parent.app.splash) : ""
        sourceSize: Qt.size(width, height)
        fillMode: Image.PreserveAspectCrop
    }
}
