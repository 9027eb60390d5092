/*
 * Rebuilds a full picture, plane by plane, from the lines of one field. Lines of the kept field
 * are copied; a line between them goes from its own samples towards the mean of its neighbours, by
 * as much as the spot differs from the previous frame. Without a previous frame of equal size the
 * mean alone is used.
 */
#include "videowindow/deinterlace.h"

#include <algorithm>
#include <cstring>

namespace velmo::nexus {

namespace {

/// A line of the other field, between its neighbours of this one.
struct Lines {
    const uint8_t *above;
    const uint8_t *other;
    const uint8_t *below;
};

uint8_t distance(uint8_t a, uint8_t b)
{
    return std::max(a, b) - std::min(a, b);
}

uint8_t mean(uint8_t a, uint8_t b)
{
    return uint8_t((a + b + 1) >> 1);
}

void fillLine(uint8_t *__restrict line, Lines now, Lines before, int width)
{
    for (int x = 0; x < width; ++x) {
        const uint8_t other = now.other[x];
        const uint8_t guess = mean(now.above[x], now.below[x]);
        const uint8_t motion =
            std::max(distance(other, before.other[x]), std::max(distance(now.above[x], before.above[x]),
                                                                distance(now.below[x], before.below[x])));
        // The sample goes towards the guess by no more than the motion and never past it, so the
        // result stays within a byte. With other 100 and guess 145, motion 0 keeps 100, 10 gives
        // 110 and 60 gives 145.
        const uint8_t step = std::min(distance(other, guess), motion);
        line[x] = guess > other ? other + step : other - step;
    }
}

} // namespace

void deinterlace(const Yuv &frame, Field field, const Yuv &before, const Yuv &whole)
{
    const bool knowsMotion = before.width == frame.width && before.height == frame.height;
    const int keptParity = field == Field::Bottom;

    for (int plane = 0; plane < 3; ++plane) {
        const int width = frame.columns(plane);
        const int height = frame.rows(plane);
        for (int y = 0; y < height; ++y) {
            const auto linesOf = [&](const Yuv &source) {
                // At the top or bottom edge the one neighbour there is stands in for both, so they
                // still belong to the kept field.
                return Lines{source.row(plane, y > 0 ? y - 1 : std::min(1, height - 1)), source.row(plane, y),
                             source.row(plane, y + 1 < height ? y + 1 : std::max(y - 1, 0))};
            };
            uint8_t *line = whole.row(plane, y);
            const Lines now = linesOf(frame);
            if (y % 2 == keptParity)
                std::memcpy(line, now.other, width);
            else if (knowsMotion)
                fillLine(line, now, linesOf(before), width);
            else
                std::transform(now.above, now.above + width, now.below, line, mean);
        }
    }
}

} // namespace velmo::nexus
