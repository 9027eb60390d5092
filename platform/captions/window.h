#pragma once

/// What the decoders make and the window library draws, in the terms of CEA-708.

#include <cstddef>
#include <cstdint>
#include <tuple>
#include <vector>

namespace velmo::captions {

struct Colour {
    enum Opacity : uint8_t { Solid, Flashing, Translucent, Transparent };

    /// Two bits each of red, green and blue.
    uint8_t rgb = 0;
    Opacity opacity = Solid;

    static Colour from(uint8_t byte) { return {uint8_t(byte & 63), Opacity(byte >> 6)}; }
    uint8_t byte() const { return uint8_t(opacity << 6 | rgb); }
};

struct Pen {
    /// 0 small, 1 standard, 2 large.
    int size = 1;
    int style = 0;
    bool italic = false;
    bool underline = false;
    /// 0 is none; all others are drawn as an outline.
    int edge = 0;
    Colour foreground{63}, background, edgeColour;

    auto key() const
    {
        return std::tuple(size, style, italic, underline, edge, foreground.byte(), background.byte(),
                          edgeColour.byte());
    }
};

struct Cell {
    /// 0 where nothing stands.
    char16_t character = 0;
    Pen pen;

    bool operator==(const Cell &other) const
    {
        return character == other.character && pen.key() == other.pen.key();
    }
};

struct Window {
    enum Justify { Left, Right, Centre };

    /// Where the anchor lies, from 0 to 1 across the safe area.
    double x = 0, y = 0;
    /// Which of the window's points it is: 0 top left, 1 top centre, and so on to 8.
    int anchor = 0;
    Justify justify = Left;
    Colour fill{0, Colour::Transparent};
    /// All of one length.
    std::vector<std::vector<Cell>> rows;

    bool operator==(const Window &other) const
    {
        return std::tie(x, y, anchor, justify, rows) ==
                   std::tie(other.x, other.y, other.anchor, other.justify, other.rows) &&
               fill.byte() == other.fill.byte();
    }
};

/// The one in front comes last.
using Windows = std::vector<Window>;

} // namespace velmo::captions
