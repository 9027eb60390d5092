import QtQuick 2.15
import VelmoRuntime 1.0

/// Where an Image finds an entry's photo. A server has to be asked, and takes its time.
QtObject {
    id: address

    property QtObject entry
    /// For a tile: a smaller form will do.
    property bool small
    property url url
    property bool asking

    /// Also when the server has named no address.
    signal found

    function find() {
        asking = entry !== null && entry.type === LocalSource.SOURCE_TYPE_DLNA
        // A path may hold "#", "?" and "%".
        url = !entry || asking ? ""
            : entry.type === LocalSource.SOURCE_TYPE_USB ? "file://" + entry.path.split("/").map(encodeURIComponent).join("/")
            : entry.url
        if (asking)
            VelmoRuntime.LocalMedia.fillFileInfo(entry, item)
        else if (entry)
            found()
    }

    onEntryChanged: find()

    readonly property MediaItem item: MediaItem {}
    readonly property Connections answers: Connections {
        target: address.asking ? VelmoRuntime.LocalMedia : null

        function onFileInfoFilled(filled) {
            if (filled !== item)
                return
            url = small && String(item.thumbsUrl) ? item.thumbsUrl : item.url
            asking = false
            found()
        }
    }
}
