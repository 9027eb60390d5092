import QtQuick 2.15
import Velmo.Kit 1.0
import Velmo.State 1.0
import VelmoRuntime 1.0

/// The channel scan: from where the channels come, the search, and what it has found.
Page {
    id: page

    enum Stage { Choosing, Scanning, Paused, Done, Empty, ChoosingAdapter }

    /// With one given, the scan starts at once.
    property int modulation: TVTunerModulation.ModulationUnknown
    /// In the first set-up, what goes on with it: called when the viewer leaves with channels or means to do without,
    /// before the page closes.
    property var finished

    property int stage: ScanPage.Stage.Choosing
    readonly property bool underWay: stage === ScanPage.Stage.Scanning || stage === ScanPage.Stage.Paused
    property bool sourceGiven
    property int percent
    /// What this scan has found. Each has an `id` and a `name`.
    property var found: []
    readonly property var listed: stage === ScanPage.Stage.Done ? Live.channels : found
    readonly property int hidden: Live.allChannels.length - Live.channels.length
    /// What played before the scan; it comes back when the scan is given up.
    property string interrupted

    readonly property var words: [
        { title: qsTr("Scan for channels"),
          text: Live.allChannels.length ? qsTr("How does TV reach you? The channels found will replace your present ones.")
                                        : qsTr("How does TV reach you? Velmo looks for all the channels that it can receive.") },
        { title: qsTr("Scanning…"), text: qsTr("Channels appear as they are found. This won’t take long.") },
        { title: qsTr("Paused"), text: qsTr("The scan goes on from here when you resume it.") },
        { title: found.length === 1 ? qsTr("One channel") : qsTr("%1 channels").arg(found.length),
          text: !hidden ? qsTr("All set. Start watching, or pick a channel from the list.")
                : !Live.channels.length ? qsTr("You have hidden all that was found. “Watch TV” lets you show it again.")
                : hidden === 1 ? qsTr("One of them is hidden.") : qsTr("%1 of them are hidden.").arg(hidden) },
        { title: qsTr("No channels"),
          text: modulation === TVTunerModulation.ModulationEDTA
                ? qsTr("The tuning adapter offers none. Your cable operator can tell you why.")
                : qsTr("Check that the antenna or cable is plugged in. An antenna does best high up and near a window.") },
        { title: qsTr("Tuning adapter"),
          text: qsTr("Choose your cable operator’s adapter. It appears here when it is switched on and on the same network as Velmo.") },
    ][stage]

    function choose(source) {
        if (source === TVTunerModulation.ModulationEDTA)
            stage = ScanPage.Stage.ChoosingAdapter
        else
            Pin.ask(() => start(source))
    }

    function start(chosen) {
        modulation = chosen
        interrupted = Live.playing ? Live.channelId : interrupted
        percent = 0
        found = []
        stage = ScanPage.Stage.Scanning
        Live.tv.modulation = chosen
        Live.tv.startScan()
    }

    function leave() {
        if (finished)
            finished()
        close()
    }

    function watch(id) {
        leave()
        const home = Navigator.find("home/HomePage")
        Navigator.closeAbove(home)
        Live.watch(id)
    }

    function askToStop() {
        Navigator.ask({
            objectName: "StopScan",
            icon: "search",
            title: qsTr("Stop the scan?"),
            text: qsTr("What it has found so far won’t be kept."),
            buttons: [{ text: qsTr("Keep scanning") }, { text: qsTr("Stop"), action: close }],
        })
    }

    function end(state) {
        Navigator.close(Navigator.find("StopScan"))
        if (state === LiveTVScanStates.ScanStop) {
            if (found.length)
                Navigator.toast(qsTr("The channels couldn’t be saved"), "warning")
            stage = ScanPage.Stage.Choosing
        } else if (found.length) {
            interrupted = ""
            stage = ScanPage.Stage.Done
        } else {
            stage = ScanPage.Stage.Empty
        }
    }

    backdrop: "vivid"
    insetsVideo: stage === ScanPage.Stage.Done
    back: () => {
        if (underWay)
            return askToStop()
        if (stage === ScanPage.Stage.ChoosingAdapter && !sourceGiven)
            return stage = ScanPage.Stage.Choosing
        stage === ScanPage.Stage.Done ? leave() : close()
    }

    Keys.onRightPressed: if (stage === ScanPage.Stage.Done) grid.focus = true
    Keys.onLeftPressed: menu.focus = true

    Component.onCompleted: {
        sourceGiven = modulation !== TVTunerModulation.ModulationUnknown
        if (sourceGiven)
            Qt.callLater(choose, modulation) // Once the page stands, since it may ask for the PIN.
    }
    onClosed: {
        if (underWay)
            Live.tv.stopScan()
        if (interrupted)
            Live.tune(interrupted)
    }

    Connections {
        target: Live.tv
        enabled: page.underWay

        function onScanProgress(progress) { page.percent = progress }
        function onScanFoundChannels(channels) { page.found = channels }
        function onScanStateChanged(state) {
            // Before the first progress, a stop is that of an earlier scan.
            if (state === LiveTVScanStates.ScanDone || (state === LiveTVScanStates.ScanStop && page.percent > 0))
                page.end(state)
        }
    }

    Column {
        x: Theme.marginX
        y: 21 * Theme.unit
        width: 58 * Theme.unit
        spacing: Theme.unit

        Label { color: Theme.note; text: qsTr("Channel scan") }
        Label { width: parent.width; size: Theme.titleSize; text: page.words.title }
        Paragraph { width: parent.width; maximumLineCount: 3; text: page.words.text }
    }

    Item {
        x: Theme.marginX
        y: 47 * Theme.unit
        width: menu.width
        visible: page.underWay

        Label { text: [qsTr("Nothing found yet"), qsTr("One channel found")][page.found.length] || qsTr("%1 channels found").arg(page.found.length) }
        Label { x: parent.width - width; color: Theme.note; text: qsTr("%1%").arg(page.percent) }
        ProgressBar { y: 5 * Theme.unit; width: parent.width; value: page.percent / 100 }
    }

    VideoWindow {
        x: Theme.marginX
        y: 53 * Theme.unit
        width: menu.width
        wanted: page.insetsVideo
    }

    Loader {
        id: menu

        x: Theme.marginX
        y: (page.underWay ? 58 : page.stage === ScanPage.Stage.Done ? 44 : 47) * Theme.unit
        width: 56 * Theme.unit
        focus: true
        sourceComponent: page.underWay ? runningMenu : page.stage === ScanPage.Stage.Done ? doneMenu
                       : page.stage === ScanPage.Stage.ChoosingAdapter ? adapterMenu : sourceMenu
    }

    Image {
        x: Theme.width - Theme.marginX - width + 5 * Theme.unit
        y: 22 * Theme.unit
        visible: !page.listed.length
        source: Theme.texture("art/livetv")
    }

    Collection {
        id: grid

        x: 73 * Theme.unit
        y: 21 * Theme.unit
        width: Theme.width - Theme.marginX - x + 2 * Theme.unit
        height: 8 * cellHeight
        columns: 2
        model: page.listed.length

        onCountChanged: jumpTo(page.underWay ? count - 1 : 0)

        delegate: ChannelRow {
            readonly property var channel: page.listed[index] || { id: "", name: "" }

            width: grid.cellWidth - 2 * Theme.unit
            number: channel.id
            text: channel.name
            onActivated: page.watch(channel.id)
        }
    }

    Component {
        id: sourceMenu

        SourceMenu {
            focus: true
            onChosen: page.choose(modulation)

            ListRow {
                icon: "next"
                text: qsTr("Set up later")
                visible: selectable
                selectable: page.finished !== undefined
                focus: selectable && page.stage === ScanPage.Stage.Empty
                onActivated: page.leave()
            }
        }
    }

    Component {
        id: adapterMenu

        AdapterMenu {
            focus: true
            onGivenUp: page.back()
            onChosen: Pin.ask(() => {
                VelmoRuntime.DeviceSettings.edtaDeviceUuid = uuid
                page.start(TVTunerModulation.ModulationEDTA)
            })
        }
    }

    Component {
        id: runningMenu

        Menu {
            horizontal: true
            spacing: 2 * Theme.unit
            focus: true

            Button {
                readonly property bool paused: page.stage === ScanPage.Stage.Paused

                icon: paused ? "play" : "pause"
                text: paused ? qsTr("Resume") : qsTr("Pause")
                onActivated: {
                    paused ? Live.tv.resumeScan() : Live.tv.pauseScan()
                    page.stage = paused ? ScanPage.Stage.Scanning : ScanPage.Stage.Paused
                }
            }

            Button { icon: "stop"; text: qsTr("Stop"); onActivated: page.close() }
        }
    }

    Component {
        id: doneMenu

        Menu {
            focus: true

            Component.onCompleted: grid.jumpTo(0)

            ListRow { icon: "tv"; text: qsTr("Watch TV"); mark: "chevron"; onActivated: page.watch("") }
        }
    }
}
