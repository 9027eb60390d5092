import QtQuick 2.15

/// A sheet at the right edge that offers values or commands.
Page {
    id: picker

    /// Each has a `text` and a `value`, and may have an `icon` or a `note`.
    property var options: []
    /// The value in force, which is marked and gets the focus.
    property var value
    /// Is called with the chosen value, after the sheet has closed.
    property var action

    function focusValue() {
        list.jumpTo(options.findIndex(option => option.value === value))
    }

    overlay: true

    Keys.onLeftPressed: close()
    Component.onCompleted: focusValue()

    Rectangle {
        x: parent.width - width + (1 - picker.opacity) * 8 * Theme.unit
        width: 72 * Theme.unit
        height: parent.height
        color: Theme.sheet

        Rectangle { width: Theme.hairline; height: parent.height; color: Theme.line }

        Label {
            x: list.x + Theme.padding
            y: 13 * Theme.unit // Clear of a toast.
            width: list.width - Theme.padding
            size: Theme.chosenSize
            text: picker.title
        }

        Collection {
            id: list

            x: 6 * Theme.unit
            y: Theme.contentTop + 2 * Theme.unit
            width: parent.width - x - Theme.marginX - Theme.unit
            height: Theme.contentHeight + cellHeight
            focus: true
            model: picker.options.length
            onCountChanged: picker.focusValue()

            delegate: ListRow {
                readonly property var option: picker.options[index] || {}

                width: list.width
                fill: "transparent"
                icon: option.icon || ""
                text: option.text || ""
                value: option.note || ""
                mark: option.value === picker.value ? "check" : ""
                endSpace: picker.value === undefined ? 0 : Theme.iconSize + Theme.gap
                onActivated: {
                    picker.close()
                    picker.action(option.value)
                }
            }
        }
    }
}
