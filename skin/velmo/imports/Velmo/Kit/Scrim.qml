import QtQuick 2.15

/// Darkens the foot of a film or picture, so that text can stand on it.
Rectangle {
    width: Theme.width
    anchors.bottom: parent.bottom
    gradient: Gradient {
        GradientStop { position: 0; color: Qt.rgba(Theme.surface.r, Theme.surface.g, Theme.surface.b, 0) }
        GradientStop { position: 0.1; color: Qt.rgba(Theme.surface.r, Theme.surface.g, Theme.surface.b, 0.1) }
        GradientStop { position: 0.32; color: Qt.rgba(Theme.surface.r, Theme.surface.g, Theme.surface.b, 0.7) }
        GradientStop { position: 0.45; color: Theme.surfaceOverVideo }
    }
}
