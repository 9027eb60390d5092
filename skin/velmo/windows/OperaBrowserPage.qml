import QtQuick 2.15
import Velmo.Kit 1.0

/// Opens when a phone or an app asks for a web page.
Page {
    property string url

    title: qsTr("Browser")

    Notice {
        anchors.centerIn: parent
        icon: "globe"
        title: qsTr("Nothing here yet")
        text: qsTr("This version of Velmo can’t show web pages.")
    }
}
