import QtQuick 2.15
import Velmo.Kit 1.0

Tile {
    /// Of its pictures in graphics/tiles and graphics/art.
    property string name
    property string summary

    fill: "transparent"
    picture.source: Theme.texture("tiles/" + name)
}
