import QtQuick 2.15

/// A setting with a few values, which OK offers in a Picker.
ListRow {
    /// Each has a `text` and a `value`.
    property var options: []
    property var current
    /// Is handed the opening of the picker, and may ask for a PIN before it calls that.
    property var guard: open => open()

    signal chosen(var choice)

    value: (options.find(option => option.value === current) || { text: "" }).text
    mark: "chevron"

    onActivated: {
        if (options.length)
            guard(() => Navigator.pick({
                title: text, options: Qt.binding(() => options), value: Qt.binding(() => current), action: chosen,
            }))
    }
}
