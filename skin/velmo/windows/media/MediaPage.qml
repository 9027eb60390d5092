import QtQuick 2.15
import Velmo.Kit 1.0
import Velmo.State 1.0
import VelmoRuntime 1.0

/// Shortcuts on the left; on the right the folder, as a list or as a grid of tiles.
Page {
    id: page

    readonly property QtObject media: VelmoRuntime.LocalMedia
    readonly property QtObject entry: folder.entries[files.currentIndex] || null
    /// The side bar takes the focus whenever there is no entry to give it to.
    property bool inFolder: true

    function open(entry) {
        if (entry.isFolder)
            return folder.enter(entry)
        typeAhead.forget()
        if (entry.mediaType !== LocalSource.MediaTypePicture)
            return Playback.play(entry)
        if (Playback.video) // Music goes well with photos; the sound of a film doesn't.
            Playback.stop()
        Navigator.open("media/PicturePage", { first: entry }).shown.connect(entry => files.jumpTo(folder.placeOf(entry)))
    }

    function offerOptions() {
        const options = []
        const shortcut = shortcuts.focus ? media.shortcuts[shortcuts.currentIndex] : null
        const target = files.focus && entry && entry.isFolder ? entry : null
        if (shortcut && shortcut.type === "shortcut")
            options.push({ icon: "minus", text: qsTr("Remove shortcut"), value: () => media.removeShortcut(shortcut.name) })
        if (target && !media.shortcuts.some(known => known.path === target.path))
            options.push({ icon: "star", text: qsTr("Add to shortcuts"), value: () => media.addShortcut(target) })
        options.push({ icon: "sort", text: folder.reversed ? qsTr("Sort from A to Z") : qsTr("Sort from Z to A"),
                       value: () => folder.reverse() })
        Navigator.pick({ title: target ? target.name : qsTr("Options"), options: options, action: command => command() })
    }

    title: folder.atRoot ? qsTr("Media") : folder.name
    back: () => {
        typeAhead.forget()
        if (folder.atRoot)
            close()
        else
            folder.leave()
    }

    Keys.onLeftPressed: inFolder = false
    Keys.onRightPressed: inFolder = true
    Keys.onTabPressed: if (!event.isAutoRepeat) offerOptions()
    onClosed: {
        typeAhead.forget()
        folder.release()
    }

    Folder {
        id: folder

        focused: page.entry
        onListed: files.jumpTo(index)
        onFailed: typeAhead.forget()
    }

    // While the player hides the list, its focus follows the playlist.
    Connections {
        target: Playback
        enabled: !page.visible

        function onCurrentEntryChanged() {
            const index = Playback.currentEntry ? folder.placeOf(Playback.currentEntry) : -1
            if (index >= 0)
                files.jumpTo(index)
        }
    }

    TypeAhead {
        id: typeAhead

        waiting: folder.loading
        focus: page.inFolder && waiting
        onReplayed: {
            if (event.key === Qt.Key_Return && page.entry) {
                page.open(page.entry)
            } else if (!files.move(event) && event.key === Qt.Key_Left) {
                page.inFolder = false
                forget()
            }
        }
    }

    Collection {
        id: shortcuts

        readonly property var entries: page.media.shortcuts

        x: Theme.marginX
        y: Theme.contentTop
        width: Theme.sidebarWidth - 8 * Theme.unit
        height: Theme.contentHeight
        focus: !page.inFolder || (files.count === 0 && !folder.loading)
        model: entries.length

        delegate: ListRow {
            readonly property QtObject shortcut: shortcuts.entries[index] || null
            readonly property bool isSources: !shortcut || shortcut.type === "sources"

            width: shortcuts.width
            fill: (isSources ? "" : shortcut.path) === folder.shortcutPath ? Theme.control : "transparent"
            icon: isSources ? "usb" : "star"
            text: isSources ? qsTr("Sources") : shortcut.name
            onActivated: {
                page.inFolder = true
                folder.jump(isSources ? null : shortcut)
            }
        }
    }

    Paragraph {
        x: Theme.marginX + 2 * Theme.unit
        y: Theme.contentTop + Theme.rowHeight + Theme.padding
        width: shortcuts.width - 4 * Theme.unit
        size: Theme.noteSize
        visible: shortcuts.count === 1
        text: qsTr("Press Info on a folder to keep a shortcut to it here.")
    }

    Collection {
        id: files

        x: Theme.paneX - 8 * Theme.unit
        y: Theme.contentTop
        width: Theme.paneWidth + 8 * Theme.unit + (folder.tiled ? Theme.padding : 0)
        height: Theme.contentHeight + (folder.tiled ? 4 * Theme.unit : 0)
        focus: page.inFolder && count > 0 && !folder.loading
        columns: folder.tiled ? 4 : 1
        cellHeight: folder.tiled ? height / 3 : Theme.rowHeight + Theme.gap
        model: folder.entries.length
        delegate: folder.tiled ? tile : row
    }

    Component {
        id: row

        ListRow {
            readonly property QtObject entry: folder.entries[index] || null

            width: files.width
            icon: folder.iconOf(entry)
            text: Playback.nameOf(entry)
            elide: Text.ElideMiddle // Episodes differ only at the ends of their names.
            value: entry ? entry.name.slice(text.length + 1).toUpperCase() : ""
            mark: entry && entry.isFolder ? "chevron" : ""
            onActivated: page.open(entry)
        }
    }

    Component {
        id: tile

        Tile {
            id: cell

            readonly property QtObject entry: folder.entries[index] || null

            width: files.cellWidth - Theme.padding
            height: (folder.atRoot ? 14 : 13) * Theme.unit
            radius: picture.status === Image.Ready && !folder.atRoot ? 0 : Theme.radius
            icon: folder.iconOf(entry)
            text: Playback.nameOf(entry)
            textSize: folder.atRoot ? Theme.textSize : Theme.noteSize
            picture.source: !entry ? "" : folder.atRoot ? Theme.texture("tiles/" + icon) : Theme.picture(photo.url)
            picture.sourceSize: Qt.size(width, height)
            picture.fillMode: folder.atRoot ? Image.Stretch : Image.PreserveAspectCrop
            picture.asynchronous: !folder.atRoot
            picture.autoTransform: true
            onActivated: page.open(entry)

            PictureAddress {
                id: photo

                small: true
                entry: cell.entry && cell.entry.mediaType === LocalSource.MediaTypePicture ? cell.entry : null
            }
        }
    }

    Spinner { anchors.centerIn: files; running: folder.loading; text: qsTr("Reading the folder…") }

    Notice {
        anchors.centerIn: files
        visible: files.count === 0 && !folder.loading
        icon: folder.atRoot ? "usb" : "folder"
        title: folder.atRoot ? qsTr("No drives or servers found") : qsTr("Nothing to play here")
        text: folder.atRoot ? qsTr("Plug a USB drive into your Velmo, or start a media server on your home network, and it appears here.")
                            : [qsTr("This folder holds no movies, music or photos."), qsTr("One file that Velmo can’t open")][page.media.unplayableFiles]
                              || qsTr("%1 files that Velmo can’t open").arg(page.media.unplayableFiles)
    }

    KeyHints {
        x: Theme.marginX + 2 * Theme.unit
        y: Theme.height - Theme.marginY - height
        hints: [{ key: "info", text: qsTr("Sorting and shortcuts") }]
    }

    Label {
        x: Theme.paneX + Theme.paneWidth - width
        y: Theme.height - Theme.marginY - 3.5 * Theme.unit
        size: Theme.noteSize
        visible: files.count > 1
        text: qsTr("%1 of %2").arg((files.currentIndex + 1).toLocaleString(Prefs.locale, "f", 0))
                              .arg(files.count.toLocaleString(Prefs.locale, "f", 0))
    }
}
