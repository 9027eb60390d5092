#pragma once

#include "graphics/rect.h"

#include <cstddef>

namespace velmo::nexus {

struct Pixels;

/// What the samples of a picture mean.
struct ColourSpace {
    enum Matrix : uint8_t { Bt601, Bt709, Bt2020 };

    Matrix matrix = Bt601;
    bool isFullRange = false;
};

/// A borrowed picture in 8-bit YUV 4:2:0. Plane 0 has the brightness, 1 and 2 have the colour.
struct Yuv {
    int width = 0;
    int height = 0;
    ColourSpace colours;
    uint8_t *planes[3] = {};
    /// Bytes from one row to the next.
    int pitches[3] = {};

    /// The room that a picture takes which is laid out by in().
    static size_t bytesFor(int width, int height);
    static Yuv in(void *memory, int width, int height, ColourSpace colours);

    int columns(int plane) const { return plane ? (width + 1) / 2 : width; }
    int rows(int plane) const { return plane ? (height + 1) / 2 : height; }
    uint8_t *row(int plane, int number) const { return planes[plane] + ptrdiff_t(number) * pitches[plane]; }
    /// The rectangle must lie inside, and begin at an even column and row.
    Yuv part(const Rect &rect) const;

    /// Fills the target with what lies to the right of and below this point, which must be enough.
    void paint(int x, int y, const Pixels &target) const;
};

} // namespace velmo::nexus
