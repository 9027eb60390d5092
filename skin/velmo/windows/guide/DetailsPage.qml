import QtQuick 2.15
import Velmo.Kit 1.0
import Velmo.State 1.0

/// A programme of the Guide with its whole title and description.
Page {
    id: page

    /// With an `id`, it is offered for watching while the programme is on.
    property var channel
    property var program
    readonly property bool watchable: !!channel.id && Guide.isOn(program) && Navigator.scene !== Navigator.find(Live.pageName)

    overlay: true

    Keys.onPressed: event.accepted = scroller.move(event)
    Keys.onTabPressed: if (!event.isAutoRepeat) close()

    Plate {
        anchors.centerIn: parent
        width: 108 * Theme.unit
        height: button.y + button.height + 5 * Theme.unit
        radius: Theme.radius + Theme.unit
        color: Theme.sheet
        borderColor: Theme.line
        borderWidth: Theme.hairline

        Scroller {
            id: scroller

            x: 6 * Theme.unit
            y: 5 * Theme.unit
            width: parent.width - 2 * x
            maximumHeight: 56 * Theme.unit

            Column {
                width: parent.width
                spacing: Theme.unit

                Label { width: parent.width; color: Theme.note; text: (page.channel.id + "  " + page.channel.name).trim(); visible: text !== "" }
                Paragraph { width: parent.width; size: Theme.chosenSize; color: Theme.text; maximumLineCount: 20; lineHeight: 1; text: page.program.title }
                Facts { program: page.program }
            }

            Paragraph { width: parent.width; maximumLineCount: 500; text: page.program.synopsis }
        }

        Button {
            id: button

            x: scroller.x
            y: scroller.y + scroller.height + Theme.padding
            focus: true
            icon: page.watchable ? "play" : ""
            text: page.watchable ? qsTr("Watch") : qsTr("Close")
            onActivated: page.watchable ? Live.watch(page.channel.id) : page.close()
        }

        KeyHints {
            x: scroller.x + scroller.width - width
            anchors.verticalCenter: button.verticalCenter
            hints: scroller.hidden > 0 ? [{ key: "keyupdown", text: qsTr("Read on") }] : []
        }
    }
}
