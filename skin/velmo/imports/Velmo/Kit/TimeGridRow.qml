import QtQuick 2.15

/// One row of a TimeGrid: its head, and the cells that are in sight or about to be.
Item {
    id: line

    property Item owner
    property var row
    property bool current

    readonly property string rowId: row ? row.id : ""
    readonly property var wanted: rowId && owner.loaded ? (owner.revision, owner.cellsOf(rowId, owner.loaded.from, owner.loaded.to)) : []

    function keyOf(cell) {
        return [cell.start, cell.end, cell.title].join()
    }

    /// Cells that stay are left alone: making one is the dearest part of scrolling.
    function update() {
        const missing = {} // No Map: Qt reads past the end of one that loses an entry.
        wanted.forEach(cell => missing[keyOf(cell)] = cell)
        for (let index = cells.count - 1; index >= 0; --index) {
            const key = cells.get(index).key
            if (key in missing)
                delete missing[key]
            else
                cells.remove(index)
        }
        for (const key in missing) {
            const cell = missing[key]
            cells.append({ key: key, start: cell.start, end: cell.end, title: cell.title || "", known: cell.known })
        }
    }

    width: owner.width
    height: owner.pitch - owner.seam
    visible: !!row

    onWantedChanged: update()

    Plate {
        width: line.owner.headWidth - Theme.gap
        height: parent.height
        radius: Theme.unit
        color: line.current ? Theme.controlFocused : "transparent"

        Label {
            id: number

            x: 2 * Theme.unit
            width: Math.max(7 * Theme.unit, implicitWidth + Theme.gap)
            anchors.verticalCenter: parent.verticalCenter
            color: line.rowId === line.owner.markedId ? Theme.live : Theme.text
            font.weight: Font.DemiBold
            text: line.rowId
        }

        Label {
            x: number.x + number.width
            width: parent.width - x - Theme.gap
            anchors.baseline: number.baseline
            size: Theme.noteSize
            text: line.row ? line.row.name : ""
        }
    }

    Item {
        x: line.owner.headWidth
        width: parent.width - x
        height: parent.height
        clip: true

        Repeater {
            model: ListModel { id: cells }

            Plate {
                id: cell

                readonly property Item grid: line.owner
                // However long it lasts, it is drawn only a little beyond the edges.
                readonly property real first: Math.max(model.start, grid.loaded.from - grid.halfHour)
                readonly property real last: Math.min(model.end, grid.loaded.to + grid.halfHour)
                readonly property bool onNow: model.start <= grid.now && grid.now < model.end

                x: grid.xOf(first)
                width: Math.max(Theme.hairline, (last - first) * grid.pixelsPerSecond - grid.seam)
                height: line.height
                radius: Theme.unit
                color: model.known && onNow ? Theme.line : Theme.control

                // The title begins at the grid's edge when the cell begins before it.
                Label {
                    readonly property real margin: 1.5 * Theme.unit
                    readonly property real room: (Math.min(model.end, cell.grid.from + cell.grid.span) - Math.max(model.start, cell.grid.from))
                                                 * cell.grid.pixelsPerSecond

                    x: Math.max(0, Math.min(-cell.x, cell.width + cell.grid.seam - width - 2 * margin)) + margin
                    width: (room > 0 ? room : cell.width) - 2 * margin
                    anchors.verticalCenter: parent.verticalCenter
                    visible: width > 3 * Theme.unit
                    color: model.known && model.end > cell.grid.now ? Theme.text : Theme.note
                    size: model.known ? Theme.textSize : Theme.noteSize
                    text: model.known ? model.title : cell.grid.unknownText
                }
            }
        }
    }

    // Not while the rows scroll, which it would slow down.
    Rectangle {
        x: line.owner.headWidth + line.owner.xOf(line.owner.now)
        y: line.height
        width: line.owner.stroke
        height: line.owner.seam
        color: Theme.live
        visible: line.owner.resting && x >= line.owner.headWidth
    }
}
