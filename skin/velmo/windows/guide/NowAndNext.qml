import QtQuick 2.15
import Velmo.Kit 1.0
import Velmo.State 1.0

/// A card over the picture with what is on a channel and what follows, where the guide knows it.
Plate {
    id: card

    property string channelId
    readonly property OnAir onAir: OnAir { channelId: card.channelId }

    height: lines.height + 2 * lines.y
    radius: Theme.radius + Theme.unit
    color: Theme.surfaceOverVideo
    borderColor: Theme.line
    borderWidth: Theme.hairline
    visible: !!onAir.now

    Column {
        id: lines

        x: Theme.padding
        y: 2.5 * Theme.unit
        width: parent.width - 2 * x
        spacing: Theme.unit

        ScrollingLabel { width: parent.width; size: Theme.chosenSize; revealing: true; text: card.onAir.title }
        Facts { program: card.onAir.stretch }

        Label {
            width: parent.width
            color: Theme.note
            visible: !!card.onAir.next
            text: card.onAir.next ? qsTr("Next: %1").arg(card.onAir.next.title) : ""
        }
    }
}
