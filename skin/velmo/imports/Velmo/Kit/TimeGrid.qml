import QtQuick 2.15

/// Rows of cells along a time line, from now on. Only the rows and the hours in sight exist, so it is
/// as quick with a hundred rows and a fortnight as with three and an evening. Times are in seconds.
FocusScope {
    id: grid

    /// Each has an `id` and a `name`, which head the row.
    property var rows: []
    property string markedId
    /// (id, from, to) gives the cells that cover that span: `start`, `end`, `known` and `title`.
    property var cellsOf
    /// Change it to have the cells read again.
    property int revision
    property real now
    /// Right leads no further than this.
    property real horizon
    /// Gives a time's words for the ruler.
    property var timeText
    /// Stands left of the ruler.
    property alias corner: corner.text
    property string unknownText

    property int currentIndex
    readonly property var currentRow: rows[currentIndex] || null
    /// The moment that has the focus, which Up and Down keep.
    readonly property real time: Math.max(now, wantedTime)
    readonly property var currentCell: currentRow ? cellAt(time) : null
    readonly property bool atPresent: from === earliest && !!currentCell && currentCell.start <= now

    readonly property int halfHour: 1800
    readonly property int span: 4 * halfHour
    readonly property int headWidth: 25 * Theme.unit
    readonly property int rulerHeight: 5 * Theme.unit
    readonly property int pitch: 6 * Theme.unit
    readonly property int seam: Theme.gap / 3
    /// The thinnest that is still drawn at 480p.
    readonly property int stroke: Theme.unit / 4
    readonly property int rowsInSight: Math.floor((height - rulerHeight) / pitch)
    readonly property real pixelsPerSecond: (width - headWidth) / span

    property real wantedTime
    property real wantedFrom
    readonly property real earliest: floorTime(now)
    /// The time and the row in the top left corner, and where they are on their way there.
    readonly property real from: Math.max(earliest, wantedFrom)
    property int topRow: centeredTop()
    property real shownFrom: from
    property real shownTop: topRow
    readonly property bool resting: shownTop === topRow
    /// A short way is scrolled, a long one is jumped.
    property bool gliding
    /// The span whose cells exist: all that the last step in time has passed over.
    property var loaded: null

    signal activated

    function floorTime(time) {
        return Math.floor(time / halfHour) * halfHour
    }

    function xOf(time) {
        return (time - shownFrom) * pixelsPerSecond
    }

    /// A gap reaches as far as it is in sight; out of sight it counts half hour by half hour.
    function cellAt(time) {
        void revision
        const inSight = time >= from && time < from + span
        const first = inSight ? from : floorTime(time)
        return cellsOf(currentRow.id, first, first + (inSight ? span : halfHour)).find(cell => cell.end > time)
    }

    /// Puts the focus on a row, in the middle of the grid if it can be.
    function jumpTo(index) {
        gliding = false
        currentIndex = Math.max(0, Math.min(rows.length - 1, index))
        topRow = centeredTop()
    }

    function centeredTop() {
        return Math.max(0, Math.min(rows.length - rowsInSight, currentIndex - Math.floor(rowsInSight / 2)))
    }

    function returnToPresent() {
        gliding = false
        wantedTime = wantedFrom = 0
    }

    /// A single press goes round the ends; a held key stops there.
    function moveRows(direction, event) {
        const wanted = currentIndex + direction * Pace.steps(event, rows.length / 20)
        const index = event.isAutoRepeat ? Math.max(0, Math.min(rows.length - 1, wanted)) : (wanted + rows.length) % rows.length
        const top = Math.min(index, Math.max(topRow, index - rowsInSight + 1))
        gliding = Math.abs(top - topRow) <= 2
        currentIndex = index
        topRow = top
    }

    /// To the next cell, but by no more than an hour past the edge, so that no other row's cell goes unseen.
    function moveLater(event) {
        const hours = Pace.steps(event, 12) - 1
        const wanted = Math.min(currentCell.end, from + span)
        if (wanted >= Math.max(horizon, earliest + span))
            return
        const next = Math.max(wanted, Math.min(wanted + hours * 2 * halfHour, horizon - 1))
        const end = Math.min(cellAt(next).end, next + 2 * halfHour)
        show(next, Math.max(from, floorTime(end - 1) + halfHour - span))
    }

    function moveEarlier(event) {
        const hours = Pace.steps(event, 12) - 1
        const next = Math.max(now, Math.max(currentCell.start, from) - 1 - hours * 2 * halfHour)
        const start = Math.max(cellAt(next).start, next + 1 - 2 * halfHour, earliest)
        show(start, Math.min(from, floorTime(start)))
    }

    // What is at the present is kept as 0, and so follows the clock wherever it goes.
    function show(time, left) {
        gliding = Math.abs(left - from) <= span
        wantedTime = time > now ? time : 0
        wantedFrom = left > earliest ? left : 0
    }

    function load() {
        const before = gliding && Math.abs(shownFrom - from) <= span ? shownFrom : from
        loaded = { from: Math.min(from, before), to: Math.max(from, before) + span }
    }

    Keys.onUpPressed: if (currentRow) moveRows(-1, event)
    Keys.onDownPressed: if (currentRow) moveRows(1, event)
    Keys.onLeftPressed: if (currentRow) moveEarlier(event)
    Keys.onRightPressed: if (currentRow) moveLater(event)
    Keys.onReturnPressed: if (currentRow && !event.isAutoRepeat) activated()

    // A row or an hour that stood in sight may be gone.
    onRowsChanged: if (currentIndex >= rows.length || topRow > Math.max(0, rows.length - rowsInSight)) jumpTo(currentIndex)
    onEarliestChanged: if (wantedTime >= Math.max(earliest, wantedFrom) + span) returnToPresent()

    onFromChanged: if (loaded) load()

    Component.onCompleted: {
        jumpTo(currentIndex)
        load()
    }

    component Glide: NumberAnimation { duration: Theme.focusTime; easing.type: Theme.easing }

    Behavior on shownFrom { enabled: grid.gliding; Glide {} }
    Behavior on shownTop { enabled: grid.gliding; Glide {} }

    Label {
        id: corner

        x: 2 * Theme.unit
        width: grid.headWidth - x
        height: grid.rulerHeight - Theme.unit
        verticalAlignment: Text.AlignVCenter
        size: Theme.noteSize
        color: Theme.text
        font.weight: Font.DemiBold
    }

    Item {
        x: grid.headWidth
        width: grid.width - x
        height: corner.height
        clip: true

        Repeater {
            model: 5

            Label {
                readonly property real time: grid.floorTime(grid.shownFrom) + index * grid.halfHour

                x: grid.xOf(time) + 1.5 * Theme.unit
                anchors.verticalCenter: parent.verticalCenter
                size: Theme.noteSize
                text: grid.timeText(time)

                Rectangle { x: -1.5 * Theme.unit; width: grid.stroke; height: parent.height; color: Theme.track }
            }
        }
    }

    Item {
        id: body

        y: grid.rulerHeight
        width: grid.width
        height: Math.min(grid.rows.length, grid.rowsInSight) * grid.pitch
        clip: true

        // The row that leaves at one end comes back at the other.
        Repeater {
            id: ring

            model: grid.rowsInSight + 1

            TimeGridRow {
                readonly property int first: Math.floor(grid.shownTop)
                readonly property int number: first + ((index - first) % ring.count + ring.count) % ring.count

                y: (number - grid.shownTop) * grid.pitch
                owner: grid
                row: grid.rows[number] || null
                current: number === grid.currentIndex
            }
        }
    }

    // The present. Its line goes on in the gaps between the rows, where it strikes out no title.
    Rectangle {
        x: grid.headWidth + grid.xOf(grid.now)
        y: grid.rulerHeight - height
        width: grid.stroke
        height: Theme.unit / 2
        color: Theme.live
        visible: x >= grid.headWidth

        Plate { x: (parent.width - width) / 2; y: -height / 2; width: 1.5 * Theme.unit; height: width; color: Theme.live }
    }

    // One frame for all cells, round the part of the current one that is in sight.
    Plate {
        readonly property int growth: grid.seam
        readonly property real start: grid.currentCell ? Math.max(grid.currentCell.start, grid.from) : 0
        readonly property real end: grid.currentCell ? Math.min(grid.currentCell.end, grid.from + grid.span) : 0

        x: grid.headWidth + (start - grid.from) * grid.pixelsPerSecond - growth
        y: body.y + (grid.currentIndex - grid.topRow) * grid.pitch - growth
        width: Math.max(Theme.unit, (end - start) * grid.pixelsPerSecond - grid.seam) + 2 * growth
        height: grid.pitch - grid.seam + 2 * growth
        radius: Theme.unit + growth
        color: Theme.control
        borderColor: Theme.accent
        borderWidth: Theme.frameWidth
        visible: grid.activeFocus && !!grid.currentCell

        Behavior on x { enabled: grid.gliding; Glide {} }
        Behavior on y { enabled: grid.gliding; Glide {} }
        Behavior on width { enabled: grid.gliding; Glide {} }
    }

    Plate {
        x: grid.width + 1.5 * Theme.unit
        y: body.y + (body.height - grid.seam - height) * grid.shownTop / Math.max(1, grid.rows.length - grid.rowsInSight)
        width: Theme.unit * 2 / 3
        height: Math.max(4 * Theme.unit, body.height * grid.rowsInSight / Math.max(1, grid.rows.length))
        color: Theme.track
        visible: grid.rows.length > grid.rowsInSight
    }
}
