import QtQuick 2.15

/// A setting that is on or off. It only shows `checked`; `activated` asks for the opposite.
ListRow {
    id: row

    property bool checked

    value: checked ? qsTr("On") : qsTr("Off")
    endSpace: track.width + 2 * Theme.unit

    Plate {
        id: track

        x: parent.width - width - 2 * Theme.unit
        width: 7 * Theme.unit
        height: 4 * Theme.unit
        anchors.verticalCenter: parent.verticalCenter
        color: row.checked ? Theme.text : Theme.track

        Plate {
            x: row.checked ? parent.width - width - y : y
            y: Theme.unit / 2
            width: 3 * Theme.unit
            height: width
            color: row.checked ? Theme.sheet : Theme.text

            Behavior on x {
                NumberAnimation { duration: Theme.focusTime; easing.type: Theme.easing }
            }
        }
    }
}
