/*
 * Rectangle arithmetic with exclusive right and bottom edges, used for clipping and for comparing
 * areas.
 */
#pragma once

#include <nexus/types.h>

#include <algorithm>

namespace velmo::nexus {

/// A rectangle of pixels.
struct Rect {
    int x = 0;
    int y = 0;
    int width = 0;
    int height = 0;

    static Rect from(const NEXUS_Rect &rect) { return {rect.x, rect.y, rect.width, rect.height}; }
    static Rect between(int left, int top, int right, int bottom)
    {
        return {left, top, right - left, bottom - top};
    }

    /// The first column and row beyond it.
    int right() const { return x + width; }
    int bottom() const { return y + height; }
    bool isEmpty() const { return width <= 0 || height <= 0; }

    /// The part that both cover.
    Rect operator&(const Rect &other) const
    {
        // {0, 0, 10, 10} and {8, 4, 10, 10} share {8, 4, 2, 6}. Rectangles without a common pixel
        // get a width or height of zero or less, which isEmpty() catches.
        const Rect both = between(std::max(x, other.x), std::max(y, other.y),
                                  std::min(right(), other.right()), std::min(bottom(), other.bottom()));
        // All empty results become the same value, so comparing them does not depend on where they
        // lay.
        return both.isEmpty() ? Rect() : both;
    }

    bool operator==(const Rect &other) const
    {
        return x == other.x && y == other.y && width == other.width && height == other.height;
    }
    bool operator!=(const Rect &other) const { return !(*this == other); }
};

} // namespace velmo::nexus
