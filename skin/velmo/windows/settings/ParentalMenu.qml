import QtQuick 2.15
import Velmo.Kit 1.0
import Velmo.State 1.0

/// Every change needs the PIN, once for each visit.
Menu {
    id: menu

    readonly property bool hasPin: Pin.code !== ""
    readonly property string tvLimit: Prefs.device.parentalTVGuidelines || "TV-NR"
    readonly property string filmLimit: Prefs.device.parentalTVMPAA || "NR"

    readonly property string scope: qsTr("The highest rating allowed on live TV. Tuning adapters, apps, the internet and your own files are not locked.")

    function guard(action) {
        if (hasPin)
            Pin.open(action)
        else
            choosePin(() => Pin.admit(action))
    }

    function choosePin(then) {
        const repeat = pin => Navigator.enterText({
            title: qsTr("Enter the PIN again"),
            layout: "pin",
            check: again => again === pin ? "" : qsTr("That isn’t the same PIN."),
            action: () => {
                Prefs.setDevice({ adultContentCode: pin })
                then()
            },
        })
        Navigator.enterText({
            title: qsTr("Choose a PIN"),
            layout: "pin",
            check: pin => /^\d{4}$/.test(pin) ? "" : qsTr("A PIN has four digits."),
            action: repeat,
        })
    }

    // Beside a set limit, an empty one would refuse everything on its scale; "not rated" admits all.
    function setLimits(tv, film) {
        const none = tv === "TV-NR" && film === "NR"
        Prefs.setDevice({ parentalTVGuidelines: none ? "" : tv, parentalTVMPAA: none ? "" : film })
    }

    function ratings(names, unlimited) {
        return [{ text: qsTr("No limit"), value: unlimited }]
            .concat(names.map(name => ({ text: qsTr("Up to %1").arg(name), value: name })))
    }

    SwitchRow {
        text: qsTr("Lock with a PIN")
        help: qsTr("The PIN protects these limits, the channel list and the factory reset. Turning it off lifts the limits.")
        checked: menu.hasPin
        onActivated: {
            if (checked)
                menu.guard(() => Prefs.setDevice({ adultContentCode: "", parentalTVGuidelines: "", parentalTVMPAA: "" }))
            else
                menu.guard(() => {})
        }
    }

    ChoiceRow {
        text: qsTr("TV shows")
        help: menu.scope
        options: menu.ratings(["TV-Y", "TV-Y7", "TV-G", "TV-PG", "TV-14", "TV-MA"], "TV-NR")
        current: menu.tvLimit
        guard: menu.guard
        onChosen: menu.setLimits(choice, menu.filmLimit)
    }

    ChoiceRow {
        text: qsTr("Movies")
        help: menu.scope
        options: menu.ratings(["G", "PG", "PG-13", "R", "NC-17"], "NR")
        current: menu.filmLimit
        guard: menu.guard
        onChosen: menu.setLimits(menu.tvLimit, choice)
    }

    ListRow {
        text: qsTr("Change PIN")
        mark: "chevron"
        selectable: menu.hasPin
        visible: selectable
        onActivated: menu.guard(() => menu.choosePin(() => Navigator.toast(qsTr("PIN changed"), "check")))
    }
}
