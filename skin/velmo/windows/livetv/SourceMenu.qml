import QtQuick 2.15
import Velmo.Kit 1.0
import VelmoRuntime 1.0

/// The ways in which channels reach the box.
Menu {
    id: menu

    signal chosen(int modulation)

    ListRow {
        icon: "antenna"
        text: qsTr("Antenna")
        mark: "chevron"
        onActivated: menu.chosen(TVTunerModulation.ModulationVSB)
    }

    ListRow {
        icon: "cable"
        text: qsTr("Cable")
        mark: "chevron"
        preferred: VelmoRuntime.LiveTV.modulation === TVTunerModulation.ModulationQAM
        onActivated: menu.chosen(TVTunerModulation.ModulationQAM)
    }

    ListRow {
        icon: "server"
        text: qsTr("Tuning adapter")
        mark: "chevron"
        preferred: VelmoRuntime.LiveTV.modulation === TVTunerModulation.ModulationEDTA
        onActivated: menu.chosen(TVTunerModulation.ModulationEDTA)
    }
}
