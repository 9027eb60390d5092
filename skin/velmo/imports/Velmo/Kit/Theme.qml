pragma Singleton
import QtQuick 2.15

/// Every colour, size and duration of the interface. Sizes are pixels of the 1920 x 1080 frame;
/// what has no name here is a number of units.
QtObject {
    readonly property color black: "#000000"
    readonly property color surface: "#0E1320"
    readonly property color surfaceOverVideo: "#E00E1320"
    readonly property color sheet: "#171D30"
    /// Calms the background behind lists and text.
    readonly property color veil: "#8C0E1320"
    /// Lies between a dialog and the page below it.
    readonly property color shade: "#B804060C"
    readonly property color control: "#0FFFFFFF"
    readonly property color controlFocused: "#26FFFFFF"
    readonly property color line: "#1FFFFFFF"
    readonly property color track: "#38FFFFFF"
    readonly property color text: "#F2FFFFFF"
    /// The least that keeps a contrast of 7 to 1 on every background and over a white film.
    readonly property color note: "#CCFFFFFF"
    /// For the focus and nothing else.
    readonly property color accent: "#7CD0FF"
    readonly property color live: "#FF6B57"
    readonly property color warning: "#FFC857"
    readonly property real quiet: 0.65

    readonly property string typeface: "Inter"
    readonly property int titleSize: 72
    readonly property int chosenSize: 42
    readonly property int textSize: 32
    readonly property int noteSize: 26

    readonly property int unit: 12
    readonly property int width: 1920
    readonly property int height: 1080
    /// A unit more than the safe area, which leaves the focus room to grow.
    readonly property int marginX: 108
    readonly property int marginY: 60
    readonly property int contentWidth: width - 2 * marginX
    readonly property int contentTop: 216
    readonly property int contentHeight: 7 * (rowHeight + gap)
    readonly property int sidebarWidth: 504
    readonly property int paneX: marginX + sidebarWidth + 6 * unit
    readonly property int paneWidth: width - marginX - paneX - 2 * unit
    readonly property int rowHeight: 84
    readonly property int gap: 12
    readonly property int padding: 36
    readonly property int radius: 24
    readonly property int iconSize: 48
    readonly property int largeIconSize: 120
    readonly property int barHeight: 12
    readonly property int hairline: 2
    readonly property int frameWidth: 5

    readonly property real focusScale: 1.06
    readonly property int focusTime: 120
    readonly property int pageTime: 200
    readonly property int easing: Easing.OutCubic
    /// How long a wait may last before it shows, and before it says what it is for.
    readonly property int patience: 500
    readonly property int longPatience: 2000
    /// A tuning adapter takes seconds to be found, or to change its channel.
    readonly property int adapterPatience: 8000
    readonly property int retryTime: 1000
    /// How long a network may take to let the box in.
    readonly property int connectionPatience: 45000
    /// How long a toast or the player's controls stay.
    readonly property int glanceTime: 4000
    /// Before a setting that couldn't be saved is tried again.
    readonly property int savingPause: 60000
    /// How long the parental PIN holds without a key.
    readonly property int pinTime: 60000
    /// A text that is too long stands for that long, and then moves by so many pixels a second.
    readonly property int readingPause: 900
    readonly property int readingSpeed: 216

    function texture(name) {
        return name ? "image://texture/" + name + ".png" : ""
    }

    /// For the `source` of an Image: refuses pictures that are too large for the memory.
    function picture(address) {
        return /^(https?|file):/.test(address) ? "image://picture/" + encodeURIComponent(address) : address
    }
}
