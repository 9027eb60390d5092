/*
 * Fills, copies and wraps borrowed pixel blocks; rows are found through the stride, so a part of a
 * larger image works like a whole one.
 */
#include "graphics/image.h"

#include <cstring>

namespace velmo::nexus {

void Pixels::fill(uint32_t colour) const
{
    pixman_fill(data, stride, 32, 0, 0, width, height, colour);
}

void Pixels::copyFrom(const Pixels &source) const
{
    for (int y = 0; y < height; ++y)
        std::memcpy(at(0, y), source.at(0, y), width * sizeof *data);
}

PixmanImage wrap(const Pixels &pixels)
{
    // Pixman counts the stride in bytes, not pixels.
    return PixmanImage(pixman_image_create_bits(PIXMAN_a8r8g8b8, pixels.width, pixels.height, pixels.data,
                                                pixels.stride * int(sizeof *pixels.data)));
}

} // namespace velmo::nexus
