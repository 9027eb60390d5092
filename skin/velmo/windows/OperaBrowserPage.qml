import QtQuick 2.15
import "home"

/// Opens when a phone or an app asks for a web page.
EmptyPage {
    property string url

    title: qsTr("Browser")
    icon: "globe"
    text: qsTr("This version of Velmo can’t show web pages.")
}
