import QtQuick 2.15
import QtQuick.Shapes 1.15

/// A rounded rectangle. The software renderer draws a Rectangle's corners from a small bitmap,
/// which turns ragged when the frame is scaled; this one is smooth at every resolution.
Shape {
    id: plate

    property real radius: Math.min(width, height) / 2
    property alias color: outline.fillColor
    property alias borderColor: outline.strokeColor
    property real borderWidth

    ShapePath {
        id: outline

        fillColor: "transparent"
        strokeWidth: plate.borderWidth || -1

        PathSvg {
            // The edge keeps a pixel's distance, since nothing outside the item is ever repainted.
            readonly property real inset: plate.borderWidth / 2 + 1

            path: {
                const r = Math.max(0, Math.min(plate.radius, plate.width / 2, plate.height / 2) - inset)
                const across = plate.width - 2 * (inset + r)
                const down = plate.height - 2 * (inset + r)
                const turn = (x, y) => `a ${r} ${r} 0 0 1 ${x * r} ${y * r}`
                return `M ${inset + r} ${inset} h ${across} ${turn(1, 1)} v ${down} ${turn(-1, 1)} `
                     + `h ${-across} ${turn(-1, -1)} v ${-down} ${turn(1, -1)} z`
            }
        }
    }
}
