import QtQuick 2.15

/// One of graphics/icons. The texture pack holds each in two sizes.
Image {
    property string name
    property bool large

    width: large ? Theme.largeIconSize : Theme.iconSize
    height: width
    visible: name !== ""
    source: name ? Theme.texture((large ? "icons/large/" : "icons/") + name) : ""
}
