import QtQuick 2.15

/// Shows that something is under way: not at all for a short wait, and with its `text` for a long one.
Item {
    id: spinner

    property bool running
    property string text
    /// Gives it a dark ground, since a film may be white.
    property bool overVideo

    width: Theme.largeIconSize
    height: width
    visible: running

    SequentialAnimation {
        running: spinner.visible

        PropertyAction { targets: [wheel, label]; property: "visible"; value: false }
        PauseAnimation { duration: Theme.patience }
        PropertyAction { target: wheel; property: "visible"; value: true }
        PauseAnimation { duration: Theme.longPatience - Theme.patience }
        PropertyAction { target: label; property: "visible"; value: true }
    }

    Plate {
        x: (parent.width - width) / 2
        y: -Theme.padding
        width: Math.max(parent.width, label.visible ? label.contentWidth : 0) + 2 * Theme.padding
        height: (label.visible ? label.y + label.height : parent.height) + 2 * Theme.padding
        radius: Theme.radius
        color: Theme.surfaceOverVideo
        visible: spinner.overVideo && wheel.visible
    }

    Icon {
        id: wheel

        name: "spinner"
        large: true
        visible: false

        NumberAnimation on rotation { running: wheel.visible; from: 0; to: 360; duration: 1000; loops: Animation.Infinite }
    }

    Label {
        id: label

        y: parent.height + 2 * Theme.unit
        anchors.horizontalCenter: parent.horizontalCenter
        width: 72 * Theme.unit
        horizontalAlignment: Text.AlignHCenter
        text: spinner.text
        visible: false
    }
}
