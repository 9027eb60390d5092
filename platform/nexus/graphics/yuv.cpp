/*
 * Lays out, crops and converts 8-bit YUV 4:2:0 pictures, the last into 32-bit pixels. Each paint()
 * turns the colour space into fixed-point weights and picks a row painter to suit the processor.
 * Whole pairs of pixels, which share one colour sample, go through that painter; a pair cut by the
 * target's edge goes through singlePixel(), which does the same arithmetic, so both give equal
 * colours. bytesFor() and in() must agree on the layout: three planes in succession, their rows
 * padded by pitchFor().
 */
#include "graphics/yuv.h"

#include "graphics/image.h"

#include <cmath>
#include <cstring>

namespace velmo::nexus {

namespace {

/// Rows begin where vector instructions like them to.
int pitchFor(int columns)
{
    // 64 columns give 64 bytes, 65 give 128.
    return (columns + 63) / 64 * 64;
}

/// The sums are made in 16 bits, of which so many lie behind the point.
constexpr int fraction = 5;

/// Not libyuv's conversion, which cuts deep blues short, nor libswscale's, which is slow to load and takes
/// whole pictures only.
struct Weights {
    explicit Weights(ColourSpace colours)
    {
        const auto [red, blue] = colours.matrix == ColourSpace::Bt709    ? std::pair(0.2126, 0.0722)
                                 : colours.matrix == ColourSpace::Bt2020 ? std::pair(0.2627, 0.0593)
                                                                         : std::pair(0.299, 0.114);
        const double luma = colours.isFullRange ? 1 : 255.0 / 219;
        const double chroma = colours.isFullRange ? 2 : 2 * 255.0 / 224;
        // A sample in the upper byte, times this, shifted right by 16, leaves 5 bits behind the
        // point: 256 * 256 * 32 / 65536 = 32. Weights must stay below 4 to fit.
        const auto fixed = [](double weight) { return int16_t(std::lround(weight * (256 << fraction))); };
        y = uint16_t(fixed(luma));
        // Taking this away removes the black level and adds the half that makes level() round.
        // Limited range gives (18.63 - 0.5) * 32 = 580, so brightness 235 becomes (8756 - 580) >>
        // 5 = 255.
        black = int16_t(std::lround(((colours.isFullRange ? 0 : 16) * luma - 0.5) * (1 << fraction)));
        vToRed = fixed(chroma * (1 - red));
        uToBlue = fixed(chroma * (1 - blue));
        vToGreen = fixed(-chroma * (1 - red) * red / (1 - red - blue));
        uToGreen = fixed(-chroma * (1 - blue) * blue / (1 - red - blue));
    }

    uint16_t y;
    int16_t black, vToRed, uToBlue, vToGreen, uToGreen;
};

/// Half a pixel, as the loop below writes it.
using Half [[gnu::may_alias]] = uint16_t;

/// Two pixels share their colour. Written so that the compiler can keep to vectors of 16-bit numbers.
[[gnu::always_inline]] inline void paintPairs(Half *__restrict target, const uint8_t *ys, const uint8_t *us,
                                              const uint8_t *vs, ptrdiff_t pairs, const Weights weights)
{
    // Flipping the top bit makes 128, which means no colour, a signed 0.
    const auto weigh = [](uint8_t sample, int16_t weight) {
        return int16_t(int16_t((sample ^ 0x80) << 8) * weight >> 16);
    };
    // Clamping must precede the packing, or a sum out of range would spill into the neighbouring
    // byte.
    const auto level = [](int16_t sum) {
        return uint16_t(std::clamp<int16_t>(int16_t(sum >> fraction), 0, 255));
    };
    for (ptrdiff_t i = 0; i < pairs; ++i) {
        const auto red = int16_t(weigh(vs[i], weights.vToRed) - weights.black);
        const auto green =
            int16_t(weigh(us[i], weights.uToGreen) + weigh(vs[i], weights.vToGreen) - weights.black);
        const auto blue = int16_t(weigh(us[i], weights.uToBlue) - weights.black);
        uint16_t both;
        std::memcpy(&both, ys + 2 * i, sizeof both);
        // On a little-endian processor the left pixel is the low byte; both are weighed from the
        // upper byte.
        const auto left = int16_t(uint32_t(uint16_t(both << 8)) * weights.y >> 16);
        const auto right = int16_t(uint32_t(uint16_t(both & 0xFF00)) * weights.y >> 16);
        target[4 * i] = uint16_t(level(int16_t(left + blue)) | level(int16_t(left + green)) << 8);
        target[4 * i + 1] = level(int16_t(left + red));
        target[4 * i + 2] = uint16_t(level(int16_t(right + blue)) | level(int16_t(right + green)) << 8);
        target[4 * i + 3] = level(int16_t(right + red));
    }
}

using PairPainter = void (*)(Half *, const uint8_t *, const uint8_t *, const uint8_t *, ptrdiff_t, Weights);

#ifdef __x86_64__
// paintPairs() must be inlined here to be compiled for AVX2.
template <class... Arguments>
[[gnu::target("avx2")]] void paintPairsWithAvx2(Arguments... arguments)
{
    paintPairs(arguments...);
}
#endif

PairPainter quickestPairPainter()
{
#ifdef __x86_64__
    if (__builtin_cpu_supports("avx2"))
        return paintPairsWithAvx2;
#endif
    return [](auto... arguments) { paintPairs(arguments...); };
}

/// One whose neighbour lies outside.
uint32_t singlePixel(uint8_t y, uint8_t u, uint8_t v, const Weights &weights)
{
    const uint8_t ys[2] = {y, y};
    uint32_t pair[2];
    paintPairs(reinterpret_cast<Half *>(pair), ys, &u, &v, 1, weights);
    return pair[0];
}

} // namespace

size_t Yuv::bytesFor(int width, int height)
{
    return size_t(pitchFor(width)) * height + size_t(2) * pitchFor((width + 1) / 2) * ((height + 1) / 2);
}

Yuv Yuv::in(void *memory, int width, int height, ColourSpace colours)
{
    Yuv picture{width, height, colours};
    for (int plane = 0; plane < 3; ++plane) {
        picture.pitches[plane] = pitchFor(picture.columns(plane));
        // Each plane begins where the previous one ends, so that one's pitch and address must be
        // set first.
        picture.planes[plane] =
            plane ? picture.row(plane - 1, picture.rows(plane - 1)) : static_cast<uint8_t *>(memory);
    }
    return picture;
}

Yuv Yuv::part(const Rect &rect) const
{
    // Borrows the same samples and keeps the pitches, as rows lie as far apart as before.
    return {rect.width,
            rect.height,
            colours,
            {row(0, rect.y) + rect.x, row(1, rect.y / 2) + rect.x / 2, row(2, rect.y / 2) + rect.x / 2},
            {pitches[0], pitches[1], pitches[2]}};
}

void Yuv::paint(int x, int y, const Pixels &target) const
{
    const PairPainter paintRow = quickestPairPainter();
    const Weights weights(colours);
    // With x = 3 and width 6, pixel 3 is painted singly, 4 to 7 as two pairs, and 8 singly.
    const int firstPair = (x + 1) / 2;
    const int end = x + target.width;
    for (int line = 0; line < target.height; ++line) {
        const uint8_t *ys = row(0, y + line), *us = row(1, (y + line) / 2), *vs = row(2, (y + line) / 2);
        uint32_t *pixels = target.at(0, line);
        if (x % 2)
            pixels[0] = singlePixel(ys[x], us[x / 2], vs[x / 2], weights);
        paintRow(reinterpret_cast<Half *>(pixels + x % 2), ys + 2 * firstPair, us + firstPair, vs + firstPair,
                 end / 2 - firstPair, weights);
        if (end % 2)
            pixels[target.width - 1] = singlePixel(ys[end - 1], us[end / 2], vs[end / 2], weights);
    }
}

} // namespace velmo::nexus
