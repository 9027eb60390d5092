import QtQuick 2.15
import Velmo.Kit 1.0
import Velmo.State 1.0

/// A dim clock for screens that stay lit in power save. It takes a new place every minute, so
/// that it doesn't burn in.
Rectangle {
    readonly property int minute: Clock.now.getMinutes()

    width: Theme.width
    height: Theme.height
    color: Theme.black

    Column {
        x: Theme.marginX + (Theme.contentWidth - width) * (minute * 23 % 60) / 60
        y: Theme.marginY + (Theme.height - 2 * Theme.marginY - height) * (minute * 37 % 60) / 60

        Label { size: Theme.titleSize; color: Theme.note; text: Clock.time(Clock.now, Prefs.device.time24) }
        Label { color: Theme.note; text: Clock.day(Clock.now, Prefs.locale) }
    }
}
