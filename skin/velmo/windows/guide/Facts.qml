import QtQuick 2.15
import Velmo.Kit 1.0
import Velmo.State 1.0

/// When a programme is on, and its rating.
Row {
    id: facts

    property var program

    height: rating.height
    spacing: 2 * Theme.unit

    Label { anchors.verticalCenter: parent.verticalCenter; size: Theme.noteSize; color: Theme.text; text: Guide.when(facts.program) }
    Badge { id: rating; text: facts.program.rating || "" }
}
