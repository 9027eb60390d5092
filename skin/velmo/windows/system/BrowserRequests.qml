import QtQuick 2.15
import Velmo.Kit 1.0
import Velmo.State 1.0

/// Opens and closes web pages for phones, which find this object by its name to ask what is showing.
Connections {
    readonly property string pageName: target.browserPage.replace(/\.qml$/, "")

    objectName: "velmo"
    target: VelmoRuntime.Application

    function runningBrowserUrl() {
        const page = Navigator.find(pageName)
        return page ? page.url : ""
    }

    function onLaunchBrowserRequest(url) {
        onCloseBrowserRequest()
        Playback.stop()
        Navigator.open(pageName, { url: url })
    }

    function onCloseBrowserRequest() {
        Navigator.close(Navigator.find(pageName))
    }
}
