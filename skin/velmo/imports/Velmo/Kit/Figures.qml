import QtQuick 2.15

/// A running number, such as a position in a film: every digit takes the same width, so nothing jitters.
Row {
    id: figures

    property string text
    property int size: Theme.textSize
    property color color: Theme.text

    Repeater {
        model: figures.text.length

        Label {
            text: figures.text.charAt(index)
            size: figures.size
            color: figures.color
            width: size * (text === ":" ? 0.3 : 0.62)
            elide: Text.ElideNone
            horizontalAlignment: Text.AlignHCenter
        }
    }
}
