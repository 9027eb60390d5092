#include "videowindow/placement.h"

#include <cmath>

namespace velmo::nexus {

namespace {

/// In every mode, so the pixels of 480p are not square.
constexpr double televisionShape = 16.0 / 9;

/// A stretch along one axis, in display pixels.
struct Span {
    double start;
    double length;

    /// Around its middle. Bars of a hair's breadth, as 854x480 would get, are left out.
    Span shrunk(double factor) const
    {
        return factor > 0.995 ? *this : Span{start + length * (1 - factor) / 2, length * factor};
    }
    int first() const { return rounded(start); }
    int end() const { return rounded(start + length); }
    /// The pixel of a source of that size which lies at this display pixel.
    int toSource(int pixel, int size) const
    {
        return std::clamp(rounded((pixel - start) / length * size), 0, size);
    }

    static int rounded(double value) { return int(std::lround(std::clamp(value, -1e6, 1e6))); }
};

/// Where all of the clip base would lie, if the window showed more of it than the clip.
Span unclipped(int position, int length, int clipStart, int clipLength, int baseLength)
{
    const double scale = double(length) / clipLength;
    return {position - clipStart * scale, baseLength * scale};
}

} // namespace

VideoPlacement place(int width, int height, double shape, const VideoWindowLayout &layout)
{
    const Rect &window = layout.position;
    const Rect visible = window & layout.display;
    if (visible.isEmpty())
        return {};

    Span across{double(window.x), double(window.width)};
    Span down{double(window.y), double(window.height)};
    if (const Rect &clip = layout.clipRect; !clip.isEmpty() && !layout.clipBase.isEmpty()) {
        across = unclipped(window.x, window.width, clip.x, clip.width, layout.clipBase.width);
        down = unclipped(window.y, window.height, clip.y, clip.height, layout.clipBase.height);
    }
    // Stretching is meant for old television; a film from an upright phone would be three times too wide.
    if (!layout.stretch || shape < 1) {
        const double room =
            televisionShape * (across.length / layout.display.width) / (down.length / layout.display.height);
        across = across.shrunk(shape / room);
        down = down.shrunk(room / shape);
    }

    const Rect whole = Rect::between(across.first(), down.first(), across.end(), down.end());
    const Rect target = whole & visible;
    if (target.isEmpty())
        return {};
    across = {double(whole.x), double(whole.width)};
    down = {double(whole.y), double(whole.height)};
    const Rect source =
        Rect::between(across.toSource(target.x, width) & ~1, down.toSource(target.y, height) & ~1,
                      across.toSource(target.right(), width), down.toSource(target.bottom(), height));
    return source.isEmpty() ? VideoPlacement() : VideoPlacement{source, target};
}

} // namespace velmo::nexus
