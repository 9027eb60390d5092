import QtQuick 2.15

// Laid out for 1920x1080. Play starts and stops the slider, Pause a fade of the whole screen.
Item {
    id: scene

    property string mode
    property bool moving
    property string lastKey: "none"
    property int presses

    function keyName(key) {
        return ["Up", "Down", "Left", "Right", "Return", "Escape", "Home", "Tab", "Play", "Pause", "F1", "F2"]
            .find(name => Qt["Key_" + name] === key)
    }

    function report(what, event) {
        console.log(what, keyName(event.key) + (event.isAutoRepeat ? " again" : ""))
    }

    width: 1920
    height: 1080
    focus: true
    onModeChanged: console.log("mode", mode)

    Keys.onPressed: {
        report("pressed", event)
        lastKey = keyName(event.key)
        ++presses
        if (event.key === Qt.Key_Play)
            moving = !moving
        if (event.key === Qt.Key_Pause)
            veil.visible = !veil.visible
    }
    Keys.onReleased: report("released", event)

    // Changes between green and red with each key.
    Rectangle {
        x: 120; y: 120; width: 240; height: 240
        color: scene.presses % 2 ? "#ff0000" : "#00ff00"
    }

    Rectangle {
        x: 120; y: 420; width: 240; height: 120
        color: "#ffff00"

        NumberAnimation on x {
            from: 120; to: 1560; duration: 2000
            loops: Animation.Infinite
            running: scene.moving
        }
    }

    Rectangle {
        x: 120; y: 720; width: 1680; height: 240
        color: "#800000ff"

        Text {
            anchors.centerIn: parent
            text: scene.mode + "  ·  last key: " + scene.lastKey
            color: "white"
            font { family: "Inter"; pixelSize: 72 }
        }
    }

    Rectangle {
        id: veil
        anchors.fill: parent
        visible: false

        NumberAnimation on opacity {
            from: 0.1; to: 0.9; duration: 1000
            loops: Animation.Infinite
            running: veil.visible
        }
    }

    // Runs on the animations' clock, and so shows that this goes on.
    Timer {
        interval: 500
        repeat: true
        running: scene.moving
        onTriggered: console.log("tick")
    }
}
