import QtQuick 2.15
import Velmo.Kit 1.0
import VelmoRuntime 1.0

/// The folder that the media page shows, and the moves to other folders.
QtObject {
    id: folder

    readonly property QtObject media: VelmoRuntime.LocalMedia

    /// Read once for each listing: the manager's property copies the whole list at every read.
    property var entries: []
    property bool loading
    /// Sources and folders of photos are shown as tiles.
    property bool tiled
    property bool reversed
    /// The folders entered, as identityOf() describes them.
    property var trail: []
    readonly property bool atRoot: trail.length === 0
    readonly property string name: atRoot ? "" : trail[trail.length - 1].name
    /// Of the shortcut that the trail starts at, if any.
    property string shortcutPath
    /// The entry that gets the focus in the next listing, likewise.
    property var wanted: nothing
    readonly property var nothing: ({ name: "" })
    /// Keeps the focus when a source comes or goes.
    property QtObject focused

    signal listed(int index)
    signal failed

    function enter(entry) {
        move(trail.concat(identityOf(entry)), nothing, () => media.directory = entry)
    }

    function leave() {
        if (trail.length === 1)
            shortcutPath = ""
        move(trail.slice(0, -1), trail[trail.length - 1], () => media.chdirParent())
    }

    /// Goes to a shortcut, or with null to the sources.
    function jump(shortcut) {
        shortcutPath = ""
        move([], nothing, () => media.chdirRoot())
        if (!shortcut)
            return
        shortcutPath = shortcut.path
        move([{ name: shortcut.name }], nothing, () => media.gotoShortcut(shortcut.url, shortcut.path, shortcut.name))
    }

    /// Leaves the manager at the sources. A closed page lives on for a moment, and must not list them.
    function release() {
        changes.enabled = false
        media.chdirRoot()
    }

    function reverse() {
        if (!loading)
            media.sort(media.sortField ^ LocalMedia.SortTypeReversed)
    }

    /// Outlives the entry.
    function identityOf(entry) {
        return { name: entry.name, virtualUrl: entry.virtualUrl, mountPoint: entry.mountPoint }
    }

    function placeOf(entry) {
        return media.getFileIndex(entry.virtualUrl || "", entry.mountPoint || "")
    }

    function iconOf(entry) {
        if (!entry)
            return ""
        if (atRoot)
            return entry.type === LocalSource.SOURCE_TYPE_USB ? "usb" : "server"
        return entry.isFolder ? "folder"
             : entry.mediaType === LocalSource.MediaTypeVideo ? "film"
             : entry.mediaType === LocalSource.MediaTypeAudio ? "music" : "picture"
    }

    function move(newTrail, newWanted, request) {
        media.chdirCancel()
        loading = true
        entries = []
        trail = newTrail
        wanted = newWanted
        request()
    }

    function show() {
        if (!loading && focused)
            wanted = identityOf(focused)
        const list = media.files
        const sample = list.slice(0, 100)
        entries = []
        tiled = atRoot || sample.filter(entry => entry.mediaType === LocalSource.MediaTypePicture).length > sample.length / 2
        reversed = media.sortField & LocalMedia.SortTypeReversed
        entries = list
        loading = false
        VelmoRuntime.Log.debug("listed " + list.length + " entries at depth " + trail.length)
        const place = placeOf(wanted)
        listed(place < 0 ? media.getFileIndexByName(wanted.name) : place)
    }

    Component.onCompleted: media.chdirRoot()

    readonly property Connections changes: Connections {
        target: media

        function onFilesChanged() { show() }

        function onErrorChanged() {
            failed()
            // Reading the error clears it.
            const gone = media.error === LocalMedia.LocalMediaErrorDirectoryNoLongerAvailable
            if (media.directory.type === LocalSource.SOURCE_TYPE_DLNA)
                Navigator.toast(gone ? qsTr("The server has left the network") : qsTr("Can’t open “%1”. Is its server switched on?").arg(name), "warning")
            else
                Navigator.toast(gone ? qsTr("The drive was disconnected") : qsTr("Can’t open “%1”. Is its drive connected?").arg(name), "warning")
            if (gone)
                Navigator.close(Navigator.find("media/PicturePage"))
            Qt.callLater(() => gone || trail.length < 2 ? jump(null) : leave())
        }
    }
}
