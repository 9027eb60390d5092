pragma Singleton
import QtQuick 2.15
import VelmoRuntime 1.0

/// The lists of the recordings in the cloud.
QtObject {
    readonly property var lists: [
        { text: qsTr("Recorded"), icon: "record", model: recent },
        { text: qsTr("Planned"), icon: "guide", model: upcoming }].filter(list => list.model.count > 0)

    readonly property RecordingsFilteredModel recent: RecordingsFilteredModel { modelType: RecordingsModel.RecordingsModelRecent }
    readonly property RecordingsFilteredModel upcoming: RecordingsFilteredModel { modelType: RecordingsModel.RecordingsModelUpcoming }

    Component.onCompleted: [recent, upcoming].forEach(model => model.obtainData())
}
