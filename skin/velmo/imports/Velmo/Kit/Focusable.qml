import QtQuick 2.15

/// Whatever can have the focus: it grows, gains the accent frame, and answers OK with `activated`.
Item {
    id: control

    property real radius: Theme.radius
    property color fill: Theme.control
    /// How far outside the control the frame lies.
    property int frameGap: 0
    /// False makes a Menu pass over it.
    property bool selectable: true
    /// A Menu starts on it, instead of on its first entry.
    property bool preferred
    /// A held OK activates it again and again.
    property bool repeats
    /// From 0 without the focus to 1 with it.
    property real emphasis: activeFocus ? 1 : 0

    signal activated

    scale: 1 + (Theme.focusScale - 1) * emphasis
    z: activeFocus ? 1 : 0

    Keys.onReturnPressed: if (repeats || !event.isAutoRepeat) activated()
    onSelectableChanged: if (!selectable) focus = false

    Behavior on emphasis {
        NumberAnimation { duration: Theme.focusTime; easing.type: Theme.easing }
    }

    Plate {
        anchors.fill: parent
        radius: control.radius
        color: control.activeFocus ? Theme.controlFocused : control.fill
        visible: color.a > 0
    }

    Plate {
        anchors.fill: parent
        anchors.margins: -control.frameGap
        z: 1
        radius: control.radius + control.frameGap
        borderColor: Theme.accent
        borderWidth: Theme.frameWidth
        opacity: control.emphasis
    }
}
