import QtQuick 2.15

/// Takes digits without showing which: the four arrows and OK each stand for one, and nothing moves when
/// they are pressed. Play turns to the other five.
Item {
    id: pad

    property bool turned
    readonly property var places: [
        { key: Qt.Key_Up, column: 1, row: 0, turn: -90 },
        { key: Qt.Key_Right, column: 2, row: 1, turn: 0 },
        { key: Qt.Key_Down, column: 1, row: 2, turn: 90 },
        { key: Qt.Key_Left, column: 0, row: 1, turn: 180 },
        { key: Qt.Key_Return, column: 1, row: 1 }]
    readonly property int step: 10 * Theme.unit
    readonly property int rim: 5 * Theme.unit

    signal taken(string digit)

    function digitAt(place) {
        return String((place + (turned ? 6 : 1)) % 10)
    }

    width: 3 * step + 2 * rim
    height: width

    Keys.onPressed: {
        const place = places.findIndex(place => place.key === event.key)
        event.accepted = place >= 0 || event.key === Qt.Key_Play
        if (event.isAutoRepeat || !event.accepted)
            return
        if (place >= 0)
            taken(digitAt(place))
        else
            turned = !turned
    }

    Plate { anchors.fill: parent; color: Theme.control; borderColor: Theme.accent; borderWidth: Theme.frameWidth }
    Plate { anchors.centerIn: parent; width: pad.step + Theme.unit; height: width; color: Theme.controlFocused }

    Repeater {
        model: pad.places.length

        Item {
            readonly property var place: pad.places[index]

            x: pad.rim + place.column * pad.step
            y: pad.rim + place.row * pad.step
            width: pad.step
            height: width

            Label { anchors.centerIn: parent; size: Theme.chosenSize; text: pad.digitAt(index) }

            Icon {
                anchors.centerIn: parent
                anchors.horizontalCenterOffset: (place.column - 1) * pad.rim
                anchors.verticalCenterOffset: (place.row - 1) * pad.rim
                name: place.turn === undefined ? "" : "chevron"
                rotation: place.turn || 0
                opacity: Theme.quiet
            }
        }
    }
}
