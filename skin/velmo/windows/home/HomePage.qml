import QtQuick 2.15
import Velmo.Kit 1.0
import Velmo.State 1.0
import "../livetv"

/// A row of the sections, under a large picture of the one in focus and, once the guide knows it, what is on now.
Page {
    id: page

    /// Of what has the focus; `name` is that of the picture.
    readonly property var heading: nowPlaying.focus
        ? { name: "media", text: Playback.paused ? qsTr("Paused") : qsTr("Now playing"), summary: Playback.title }
        : onNow.focus && onNow.program ? { name: "livetv", text: onNow.program.title, summary: onNow.program.synopsis.slice(0, 300) }
        : tiles.current || { name: "", text: "", summary: "" }
    readonly property string art: heading.name
    /// What stands above makes room for what is on now.
    readonly property bool compact: onNow.count > 0

    /// Moves the focus up (-1) or down (1) between the rows that are there.
    function moveFocus(direction) {
        const rows = [nowPlaying, onNow, tiles].filter(row => row.visible)
        const next = rows[rows.findIndex(row => row.focus) + direction]
        if (next)
            next.focus = true
    }

    backdrop: "vivid"
    insetsVideo: videoWindow.visible
    back: () => {
        if (Playback.active)
            Playback.show()
        else if (Live.playing)
            Live.show()
    }

    Keys.onUpPressed: moveFocus(-1)
    Keys.onDownPressed: moveFocus(1)

    onCompactChanged: if (onNow.focus) tiles.focus = true
    onArtChanged: if (visible) arrival.restart()

    Image {
        x: Theme.width - Theme.marginX - width + 5 * Theme.unit * scale
        y: (page.compact ? 11 : 13) * Theme.unit
        scale: page.compact ? 0.75 : 1
        transformOrigin: Item.TopRight
        visible: !videoWindow.visible
        source: Theme.texture(page.art && "art/" + page.art)

        NumberAnimation on opacity {
            id: arrival

            running: false
            from: Theme.quiet / 2
            to: 1
            duration: Theme.focusTime
            easing.type: Theme.easing
        }
    }

    VideoWindow {
        id: videoWindow

        x: Theme.width - Theme.marginX - width
        y: (page.compact ? 14 : 16) * Theme.unit
        width: (page.compact ? 54 : 72) * Theme.unit

        Row {
            id: caption

            x: Theme.unit
            y: parent.height + 1.5 * Theme.unit
            spacing: 2 * Theme.unit
            visible: Live.playing

            LiveMark { id: mark }

            Label {
                width: videoWindow.width - mark.width - 2 * caption.spacing
                size: Theme.noteSize
                text: [(Live.channel.id + " " + Live.channel.name).trim(), Live.onAir.title].filter(Boolean).join("  ·  ")
            }
        }
    }

    Column {
        x: Theme.marginX
        y: (page.compact ? Playback.active ? 14 : 18 : 27) * Theme.unit
        width: (page.compact ? 80 : 64) * Theme.unit
        spacing: Theme.unit

        Label { width: parent.width; color: Theme.note; text: Clock.day(Clock.now, Prefs.locale) }
        Label { width: parent.width; size: Theme.titleSize; text: page.heading.text }
        Paragraph { width: parent.width; maximumLineCount: 3; text: page.heading.summary }
    }

    Button {
        id: nowPlaying

        x: Theme.marginX
        y: (page.compact ? 38 : 53) * Theme.unit
        selectable: Playback.active
        visible: selectable
        icon: Playback.music ? "music" : "film"
        text: Playback.title || qsTr("Now playing")

        onActivated: Playback.show()
        onSelectableChanged: if (!selectable && !onNow.focus) tiles.focus = true
    }

    OnNow { id: onNow; x: Theme.marginX; y: 51 * Theme.unit; active: page.visible }

    Menu {
        id: tiles

        x: Theme.marginX
        y: 65 * Theme.unit
        horizontal: true
        spacing: (Theme.contentWidth - 21 * Theme.unit) / (choices().length - 1) - 21 * Theme.unit
        focus: true

        SectionTile {
            name: "livetv"
            text: qsTr("Live TV")
            summary: qsTr("News, sports and shows from your antenna or cable, as they happen.")
            onActivated: Live.watch("")
        }

        SectionTile {
            name: "guide"
            text: qsTr("Guide")
            summary: qsTr("See what’s on now, and what’s coming up on every channel.")
            onActivated: Live.channels.length ? Navigator.open("guide/GuidePage") : Live.watch("")
        }

        SectionTile {
            name: "recordings"
            text: qsTr("Recordings")
            summary: qsTr("The shows you saved, ready when you are.")
            selectable: Recordings.lists.length > 0
            visible: selectable
            onActivated: Navigator.open("recordings/RecordingsPage")
        }

        SectionTile {
            name: "media"
            text: qsTr("Media")
            summary: qsTr("Your own movies, music and photos, on the big screen.")
            onActivated: Navigator.open("media/MediaPage")
        }

        SectionTile {
            name: "apps"
            text: qsTr("Apps")
            summary: qsTr("More to watch and listen to, from the services you love.")
            onActivated: Navigator.open("apps/AppsPage")
        }

        SectionTile {
            name: "settings"
            text: qsTr("Settings")
            summary: Updates.waiting ? qsTr("A software update is waiting for you under About.")
                                     : qsTr("Picture, sound, language and network, just the way you like them.")
            onActivated: Navigator.open("settings/SettingsPage")
        }
    }
}
