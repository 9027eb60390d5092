import QtQuick 2.15
import Velmo.Kit 1.0
import Velmo.State 1.0
import VelmoRuntime 1.0

/// A running QML app, or only its settings. All that the app's engine shows is in inside/Frame.qml.
Page {
    id: page

    /// As AppLibrary describes it.
    property var app

    /// Once the page is on the stack, since an app may end at once.
    function start(firstPage, appArgs) {
        view.run(Qt.resolvedUrl("inside/Frame.qml"), {
            host: page,
            firstPage: "apps/inside/" + firstPage,
            appName: app.name,
            folder: "file://" + app.path.split("/").map(encodeURIComponent).join("/") + "/",
            hasSettings: app.hasSettings,
            appArgs: appArgs,
        })
    }

    onClosed: {
        view.parent = null // In its last moments the app could still take the focus, and take it along.
        Apps.saving.restart()
    }

    AppView {
        id: view

        width: page.width
        height: page.height
        focus: true

        onFinished: page.close()
        onHomePressed: VelmoRuntime.Window.goToHomePage()
        onFailed: {
            if (!Navigator.pages.includes(page))
                return
            Navigator.ask({ objectName: "AppError", icon: "warning", title: qsTr("“%1” doesn’t work").arg(page.app.name),
                            text: qsTr("The app has a fault and was closed. An update from its maker may fix it.") })
            page.close()
        }
    }
}
