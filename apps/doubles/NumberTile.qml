import QtQuick 2.15
import Velmo.Kit 1.0

/// A numbered tile, which glides to its place and swells when it doubles.
Item {
    id: tile

    property int value
    property int column
    property int row

    readonly property var colors: ["#39426B", "#4A55A2", "#3F6FD8", "#1F8FB0", "#159878", "#5E9A2E",
                                   "#C08A12", "#D9692B", "#D6455D", "#B93FA6", "#7A5CF0"]

    /// Leaves once it has arrived under the tile that it merges into.
    function vanish() {
        z = -1
        destroy(Theme.focusTime)
    }

    x: column * width
    y: row * height

    onValueChanged: swell.restart()

    Behavior on x { NumberAnimation { duration: Theme.focusTime; easing.type: Theme.easing } }
    Behavior on y { NumberAnimation { duration: Theme.focusTime; easing.type: Theme.easing } }
    NumberAnimation { id: swell; target: tile; property: "scale"; from: 0.6; to: 1; duration: Theme.pageTime; easing.type: Easing.OutBack }

    Plate {
        anchors.fill: parent
        anchors.margins: Theme.gap * 3 / 4
        radius: Theme.radius
        color: tile.colors[Math.max(0, Math.round(Math.log2(tile.value)) - 1) % tile.colors.length]
    }

    Label {
        anchors.centerIn: parent
        text: tile.value
        size: tile.value < 1000 ? Theme.titleSize : tile.value < 10000 ? 60 : Theme.chosenSize
    }
}
