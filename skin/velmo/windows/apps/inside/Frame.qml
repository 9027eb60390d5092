import QtQuick 2.15
import Velmo.Kit 1.0

/// The root of an app's own engine, with a Navigator of its own; the app ends with its last page.
/// Nothing in this folder may import Velmo.State, whose singletons would steer the box a second time.
FocusScope {
    id: frame

    /// The AppPage, which belongs to the interface's engine.
    property Item host
    property string firstPage
    property string appName
    /// The URL of the app's folder, with its slash.
    property string folder
    property bool hasSettings
    property var appArgs

    anchors.fill: parent
    focus: true

    Component.onCompleted: {
        Navigator.stage = stage
        Navigator.open(firstPage, { frame: frame })
    }

    Stage { id: stage }
    Toast { id: toast }

    Connections {
        target: frame.host

        function onClosed() { Navigator.pages.slice().reverse().forEach(Navigator.close) }
    }

    Connections {
        target: Navigator

        function onToast(text, icon) { toast.show(text, icon) }
        function onCurrentChanged() { if (!Navigator.current) Qt.quit() }
    }
}
