import QtQuick 2.15

/// A message or a question. The first button has the focus; Back closes without an answer.
Page {
    id: dialog

    property string icon
    property string text
    property bool busy
    /// Each has a `text` and may have an `action`, which runs after the dialog has closed.
    property var buttons: [{ text: qsTr("OK") }]
    /// Further items, between the text and the buttons.
    default property alias extras: extras.data
    /// True once a button was pressed.
    property bool answered

    overlay: true

    Plate {
        anchors.centerIn: parent
        width: 84 * Theme.unit
        height: content.height + 12 * Theme.unit
        radius: Theme.radius + Theme.unit
        color: Theme.sheet
        borderColor: Theme.line
        borderWidth: Theme.hairline

        Column {
            id: content

            anchors.centerIn: parent
            width: parent.width - 12 * Theme.unit
            spacing: 2 * Theme.unit

            Icon { name: dialog.busy ? "" : dialog.icon; large: true; anchors.horizontalCenter: parent.horizontalCenter }
            Spinner { running: dialog.busy; anchors.horizontalCenter: parent.horizontalCenter }

            Paragraph {
                width: parent.width
                text: dialog.title
                size: Theme.chosenSize
                color: Theme.text
                maximumLineCount: 3
                lineHeight: 1
                horizontalAlignment: Text.AlignHCenter
            }

            Paragraph { width: parent.width; text: dialog.text; visible: text !== ""; horizontalAlignment: Text.AlignHCenter }
            Column { id: extras; width: parent.width }
            Item { width: parent.width; height: 1 }

            Menu {
                anchors.horizontalCenter: parent.horizontalCenter
                horizontal: true
                spacing: 2 * Theme.unit
                focus: true

                Repeater {
                    model: dialog.buttons.length

                    Button {
                        readonly property var button: dialog.buttons[index] || { text: "" }

                        text: button.text
                        onActivated: {
                            const action = button.action
                            dialog.answered = true
                            dialog.close()
                            if (action)
                                action()
                        }
                    }
                }
            }
        }
    }
}
