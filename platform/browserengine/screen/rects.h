/*
 * Does the arithmetic of pixel rectangles whose right and bottom edges lie just outside them.
 */
#pragma once

#include <browserengine/gogi.h>

#include <algorithm>

namespace velmo::web {

using Rect = GOGI_Rect;

inline bool isEmpty(const Rect &rect)
{
    return rect.width <= 0 || rect.height <= 0;
}

inline bool contains(const Rect &rect, int x, int y)
{
    return x >= rect.x && y >= rect.y && x < rect.x + rect.width && y < rect.y + rect.height;
}

inline Rect moved(const Rect &rect, int dx, int dy)
{
    return {rect.x + dx, rect.y + dy, rect.width, rect.height};
}

inline Rect intersection(const Rect &a, const Rect &b)
{
    const int x = std::max(a.x, b.x), y = std::max(a.y, b.y);
    const Rect both = {x, y, std::min(a.x + a.width, b.x + b.width) - x,
                       std::min(a.y + a.height, b.y + b.height) - y};
    // Apart, {0, 0, 10, 10} and {20, 0, 5, 5} give a width of 10 - 20 = -10, which becomes an
    // all-zero Rect.
    return isEmpty(both) ? Rect() : both;
}

/// The smallest rectangle that holds both.
inline Rect bounds(const Rect &a, const Rect &b)
{
    // An empty rectangle's position means nothing, so it mustn't stretch the bounds.
    if (isEmpty(a) || isEmpty(b))
        return isEmpty(a) ? b : a;
    const int x = std::min(a.x, b.x), y = std::min(a.y, b.y);
    return {x, y, std::max(a.x + a.width, b.x + b.width) - x, std::max(a.y + a.height, b.y + b.height) - y};
}

} // namespace velmo::web
