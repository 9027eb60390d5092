import QtQuick 2.15
import "keylayouts.js" as Layouts

/// A text field with keys on the screen. While it is open, a phone can read and fill the field,
/// which it finds by the name "textinput".
Page {
    id: keyboard

    property alias text: field.text
    property alias maximumLength: field.maximumLength
    /// "letters", "address" or "pin"; a PIN is done with its last digit.
    property string layout: "letters"
    property bool secret: layout === "pin"
    /// Answers what is wrong with a text, or "" when it will do.
    property var check: text => ""
    /// Is called with the text, after the keyboard has closed.
    property var action

    property string complaint
    property string plane: layout
    readonly property var rows: Layouts.planes[plane]
    property int row: 0
    /// Counted in key widths, so that it is kept on the way across a wide key.
    property int column: 0
    readonly property int keyWidth: (rows[0].length > 3 ? 8 : 14) * Theme.unit

    function press(key) {
        if (key.role === "done")
            finish()
        else if (key.role === "erase")
            text = text.replace(/[\ud800-\udbff]?.$/, "") // An emoji from a phone has two halves.
        else if (key.role === "plane")
            plane = key.plane
        else
            field.insert(text.length, key.text)
    }

    function finish() {
        const objection = check(text)
        if (objection && layout === "pin")
            text = ""
        complaint = objection
        if (!objection) {
            close()
            action(text)
        }
    }

    function moveSideways(direction) {
        const keys = rows[row]
        const index = keys.findIndex(key => column < key.column + key.span)
        column = keys[(index + direction + keys.length) % keys.length].column
    }

    overlay: true

    Keys.onLeftPressed: moveSideways(-1)
    Keys.onRightPressed: moveSideways(1)
    Keys.onUpPressed: row = (row + rows.length - 1) % rows.length
    Keys.onDownPressed: row = (row + 1) % rows.length
    Keys.onPressed: {
        if (event.key === Qt.Key_Play && !event.isAutoRepeat)
            finish()
        else if (event.key === Qt.Key_Tab)
            press({ role: "erase" })
        else
            return
        event.accepted = true
    }

    Plate {
        anchors.centerIn: parent
        width: content.width + 12 * Theme.unit
        height: content.height + 9 * Theme.unit
        radius: Theme.radius + Theme.unit
        color: Theme.sheet
        borderColor: Theme.line
        borderWidth: Theme.hairline

        Column {
            id: content

            anchors.centerIn: parent
            width: Math.max(keys.width, 64 * Theme.unit)
            spacing: 2 * Theme.unit

            Label { width: parent.width; size: Theme.chosenSize; text: keyboard.title; horizontalAlignment: Text.AlignHCenter }

            Plate {
                anchors.horizontalCenter: parent.horizontalCenter
                width: pinPad.active ? pinPad.width : keys.width
                height: 8 * Theme.unit
                radius: Theme.radius
                color: Theme.surface

                TextInput {
                    id: field

                    objectName: "textinput"
                    anchors.fill: parent
                    anchors.leftMargin: Theme.padding
                    anchors.rightMargin: Theme.padding
                    clip: true
                    color: Theme.text
                    font.family: Theme.typeface
                    font.pixelSize: Theme.chosenSize
                    font.hintingPreference: Font.PreferNoHinting
                    font.letterSpacing: keyboard.layout === "pin" ? Theme.unit : 0
                    verticalAlignment: TextInput.AlignVCenter
                    horizontalAlignment: keyboard.layout === "letters" ? TextInput.AlignLeft : TextInput.AlignHCenter
                    echoMode: keyboard.secret ? TextInput.Password : TextInput.Normal
                    // Long enough to see a slip of the thumb; a PIN is typed in front of the children.
                    passwordMaskDelay: keyboard.layout === "pin" ? 0 : Theme.longPatience
                    maximumLength: keyboard.layout === "pin" ? 4 : 64
                    cursorDelegate: Rectangle { width: Theme.unit / 4; color: Theme.note }
                    Component.onCompleted: cursorVisible = true

                    onTextChanged: {
                        keyboard.complaint = ""
                        if (keyboard.layout === "pin" && length === maximumLength)
                            keyboard.finish()
                    }
                }
            }

            Label {
                width: parent.width
                size: Theme.noteSize
                text: keyboard.complaint || (Navigator.phonesReachUs ? qsTr("You can also type on your phone.") : "")
                color: keyboard.complaint ? Theme.warning : Theme.note
                horizontalAlignment: Text.AlignHCenter
            }

            Loader {
                id: pinPad

                anchors.horizontalCenter: parent.horizontalCenter
                active: keyboard.layout === "pin"
                visible: active
                focus: active
                sourceComponent: PinPad { focus: true; onTaken: keyboard.press({ text: digit }) }
            }

            Item {
                id: keys

                // All planes of a layout have the same shape, so switching one keeps the keys.
                readonly property var all: [].concat(...keyboard.rows)

                anchors.horizontalCenter: parent.horizontalCenter
                width: keyboard.rows[0].length * (keyboard.keyWidth + Theme.gap) - Theme.gap
                height: keyboard.rows.length * (Theme.rowHeight + Theme.gap) - Theme.gap
                visible: !pinPad.active

                Repeater {
                    model: keys.all.length

                    Button {
                        readonly property var key: keys.all[index]

                        x: key.column * (keyboard.keyWidth + Theme.gap)
                        y: key.row * (height + Theme.gap)
                        width: key.span * (keyboard.keyWidth + Theme.gap) - Theme.gap
                        radius: Theme.radius - Theme.unit / 2
                        icon: key.icon || ""
                        text: key.role === "done" ? qsTr("Done") : key.icon ? "" : key.text
                        focus: key.row === keyboard.row && keyboard.column >= key.column
                               && keyboard.column < key.column + key.span
                        repeats: key.role === "erase"
                        onActivated: keyboard.press(key)
                    }
                }
            }

            KeyHints {
                anchors.horizontalCenter: parent.horizontalCenter
                hints: [{ key: "info", text: qsTr("Delete") },
                        { key: "play", text: !pinPad.item ? qsTr("Done") : pinPad.item.turned ? qsTr("Digits 1 to 5") : qsTr("Digits 6 to 0") }]
            }
        }
    }
}
