pragma Singleton
import QtQuick 2.15
import Velmo.Kit 1.0
import VelmoRuntime 1.0

/// The cable operator's tuning adapter, and what it has to say.
QtObject {
    readonly property QtObject client: VelmoRuntime.Edta
    readonly property QtObject tv: VelmoRuntime.LiveTV

    /// The channels come through it.
    readonly property bool inUse: tv.modulation === TVTunerModulation.ModulationEDTA
    /// An emergency alert is shown in place of the channel.
    readonly property bool alert: client.easInProgress
    readonly property bool outage: client.servicesUnavailable
    /// Its word on the last tune.
    property string message
    /// Why it has refused the last stream; empty when it didn't answer at all.
    property string refusal
    /// The box has just been switched on, and may not have met it yet.
    readonly property bool awaited: inUse && meeting.running

    function inPlainWords(info) {
        switch (info) {
        case qsTranslate("velmo::Edta", "EDTA device not registered"):
            return qsTr("The tuning adapter was not found")
        case qsTranslate("velmo::Edta", "Tune Error"):
            return qsTr("The tuning adapter didn’t answer")
        default:
            return info
        }
    }

    readonly property Timer meeting: Timer { interval: Theme.adapterPatience; running: true }

    readonly property Connections tunerChanges: Connections {
        target: tv

        function onInfoChanged(info) { message = inPlainWords(info) }
        function onSelectedChannelChanged() { message = "" }
        function onChannelFound() {
            meeting.stop()
            refusal = ""
        }
    }

    readonly property Connections clientChanges: Connections {
        target: client

        function onOpenFailure(status, reason) { refusal = status >= 400 ? reason : "" }
    }
}
