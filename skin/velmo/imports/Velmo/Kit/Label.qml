import QtQuick 2.15

/// One line of text. It is never read as markup, so names from outside are safe in it.
Text {
    property int size: Theme.textSize

    color: size === Theme.noteSize ? Theme.note : Theme.text
    textFormat: Text.PlainText
    elide: Text.ElideRight
    maximumLineCount: 1
    font.family: Theme.typeface
    font.pixelSize: size
    font.weight: size >= Theme.chosenSize ? Font.DemiBold : Font.Normal
    font.letterSpacing: size === Theme.titleSize ? -1.5 : 0
    // Hinted letters would be spaced for the frame and not for the screen it is scaled to.
    font.hintingPreference: Font.PreferNoHinting
}
