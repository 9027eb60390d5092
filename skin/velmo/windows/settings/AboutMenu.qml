import QtQuick 2.15
import Velmo.Kit 1.0
import Velmo.State 1.0

Menu {
    function askForReset() {
        const reset = () => Navigator.open("system/FarewellPage", {
            text: qsTr("Erasing everything…"),
            action: () => VelmoRuntime.Application.factoryReset(),
        })
        Navigator.ask({
            icon: "warning",
            title: qsTr("Erase everything?"),
            text: qsTr("Settings, channels and apps will be removed for good. Your USB drives are not touched."),
            buttons: [{ text: qsTr("Cancel") }, { text: qsTr("Erase"), action: reset }],
        })
    }

    ListRow {
        text: qsTr("Software update")
        value: Updates.downloading ? qsTr("Downloading") : Updates.waiting ? qsTr("Available") : ""
        mark: "chevron"
        onActivated: Navigator.open("system/UpdatePage")
    }

    SwitchRow {
        text: qsTr("Early updates")
        help: qsTr("Get new versions before they are finished. They may have flaws.")
        checked: Prefs.device.acceptBeta
        onActivated: Prefs.setDevice({ acceptBeta: !checked })
    }

    ListRow { text: qsTr("Restart"); mark: "chevron"; onActivated: Navigator.open("system/RebootDialog") }

    ListRow {
        text: qsTr("Factory reset")
        help: qsTr("Returns Velmo to the way it came out of the box.")
        mark: "chevron"
        onActivated: Pin.open(askForReset)
    }

    ListRow { selectable: false; text: qsTr("Version"); value: VelmoRuntime.Application.velmoVersion() }

    ListRow {
        selectable: false
        text: qsTr("Model")
        value: [VelmoRuntime.DeviceInfo.sku, VelmoRuntime.DeviceInfo.revision, VelmoRuntime.DeviceInfo.region].join(" · ")
    }

    ListRow { selectable: false; text: qsTr("Serial number"); value: VelmoRuntime.DeviceInfo.serialNumber }
}
