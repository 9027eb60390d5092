import QtQuick 2.15
import Velmo.Kit 1.0

Plate {
    height: width

    Plate {
        anchors.fill: parent
        anchors.margins: parent.width / 6
        borderColor: "#24000000"
        borderWidth: parent.width / 18
    }
}
