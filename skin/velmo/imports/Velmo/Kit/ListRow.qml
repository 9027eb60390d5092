import QtQuick 2.15

/// A line of a list or menu: icon, text, value and a mark at its end. All but the text may be empty.
Focusable {
    id: row

    property string icon
    property string text
    /// Where a text that is too long is shortened.
    property int elide: Text.ElideRight
    property string value
    /// An icon at the end: "chevron" for a row that leads on, "check" for the chosen one.
    property string mark
    /// What the page says about the row while it has the focus.
    property string help
    /// Room to keep free at the end.
    property int endSpace: mark ? Theme.iconSize : 0

    width: parent ? parent.width : 0
    height: Theme.rowHeight
    fill: selectable ? Theme.control : "transparent"

    Icon {
        x: 2 * Theme.unit
        anchors.verticalCenter: parent.verticalCenter
        name: row.icon
        opacity: row.activeFocus ? 1 : Theme.quiet
    }

    ScrollingLabel {
        x: row.icon ? Theme.iconSize + 4 * Theme.unit : Theme.padding
        width: valueLabel.x - x - (row.value ? Theme.padding : 0)
        anchors.verticalCenter: parent.verticalCenter
        text: row.text
        elide: row.elide
        revealing: row.activeFocus
    }

    Label {
        id: valueLabel

        x: parent.width - width - row.endSpace - (row.endSpace ? 2 * Theme.unit : Theme.padding)
        width: Math.min(implicitWidth, parent.width / 2)
        anchors.verticalCenter: parent.verticalCenter
        text: row.value
        color: row.activeFocus ? Theme.text : Theme.note
    }

    Icon {
        x: parent.width - width - 1.5 * Theme.unit
        anchors.verticalCenter: parent.verticalCenter
        name: row.mark
        opacity: row.activeFocus || row.mark === "check" ? 1 : Theme.quiet
    }
}
