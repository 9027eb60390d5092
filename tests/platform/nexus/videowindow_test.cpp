/*
 * Checks the steps a video picture goes through in software: its place on the screen, the joining
 * of its fields and the conversion of its colours, and also the pool that lends memory. Placement
 * and deinterlacing are run on tables of cases, the colours on generated bytes against a formula.
 * The frames have odd sizes, so that row ends and shared chroma are covered too.
 */
#include "core/memorypool.h"
#include "graphics/image.h"
#include "videowindow/deinterlace.h"
#include "videowindow/placement.h"

#include <gtest/gtest.h>

#include <cmath>
#include <random>

using namespace velmo::nexus;

namespace velmo::nexus {

// GoogleTest finds this by argument-dependent lookup, so it has to be in the namespace of Rect.
void PrintTo(const Rect &rect, std::ostream *out)
{
    *out << rect.width << "x" << rect.height << " at " << rect.x << "," << rect.y;
}

} // namespace velmo::nexus

namespace {

TEST(Placement, KeepsTheShapeUnlessStretchedAndShowsOnlyTheClip)
{
    const Rect hd{0, 0, 1280, 720};
    const Rect sd{0, 0, 720, 480};
    // The edges are rounded, not the sizes. The cinema picture is 1280 / 2.4 = 533.3 high and lies
    // from 93.3 to 626.7, which gives 93 to 627 and a height of 534. In the case clipped on the
    // left, 1600 pixels lie on 800 units, so a clip from 100 with width 700 takes 1400 pixels from
    // 200 on. Half off the screen, 320 of 640 columns remain, and so half of the 1280 pixels.
    const struct {
        const char *name;
        int width, height;
        double shape;
        VideoWindowLayout layout;
        Rect source, target;
    } cases[] = {
        {"4:3 between bars", 720, 480, 4.0 / 3, {hd, hd, {}, {}}, sd, {160, 0, 960, 720}},
        {"4:3 stretched", 720, 480, 4.0 / 3, {hd, hd, {}, {}, true}, sd, hd},
        {"upright, never stretched",
         720,
         1280,
         9.0 / 16,
         {hd, hd, {}, {}, true},
         {0, 0, 720, 1280},
         {438, 0, 405, 720}},
        {"cinema", 1920, 800, 2.4, {hd, hd, {}, {}}, {0, 0, 1920, 800}, {0, 93, 1280, 534}},
        {"nearly 16:9", 854, 480, 854.0 / 480, {hd, hd, {}, {}}, {0, 0, 854, 480}, hd},
        {"16:9 fills 480p", 1280, 720, 16.0 / 9, {sd, sd, {}, {}}, hd, sd},
        {"clipped on the left",
         1600,
         900,
         16.0 / 9,
         {hd, {200, 100, 700, 450}, {100, 0, 700, 450}, {0, 0, 800, 450}},
         {200, 0, 1400, 900},
         {200, 100, 700, 450}},
        {"half off the screen",
         1280,
         720,
         16.0 / 9,
         {hd, {960, 0, 640, 360}, {}, {}},
         {0, 0, 640, 720},
         {960, 0, 320, 360}},
        {"only a bar is in the clip",
         720,
         480,
         4.0 / 3,
         {hd, {0, 0, 100, 720}, {0, 0, 100, 720}, hd},
         {},
         {}},
        {"hidden", 720, 480, 4.0 / 3, {hd, {}, {}, {}}, {}, {}},
    };
    for (const auto &each : cases) {
        const VideoPlacement placement = place(each.width, each.height, each.shape, each.layout);
        EXPECT_EQ(placement.source, each.source) << each.name;
        EXPECT_EQ(placement.target, each.target) << each.name;
    }
}

struct Frame : Yuv {
    // The base is built before the bytes exist, so the planes are laid over them in the body. A
    // moved vector keeps its buffer, so a frame can be returned by value.
    Frame(int width, int height, ColourSpace colours = {}) : bytes(bytesFor(width, height))
    {
        Yuv::operator=(in(bytes.data(), width, height, colours));
    }

    std::vector<uint8_t> bytes;
};

/// Its lines are light and dark by turns.
Frame stripes(uint8_t even, uint8_t odd)
{
    Frame frame(33, 7);
    for (int plane = 0; plane < 3; ++plane)
        for (int y = 0; y < frame.rows(plane); ++y)
            std::fill_n(frame.row(plane, y), frame.columns(plane), y % 2 ? odd : even);
    return frame;
}

TEST(Deinterlacer, KeepsWhatStandsStillAndUncombsWhatMoves)
{
    const Frame same = stripes(200, 20), other = stripes(20, 200), none(0, 0);
    // The picture has 200 on even lines and 20 on odd ones. If the one before is the same, both
    // stay. If it differs or there is none, the lines of the named field stay and the others are
    // filled from them: Top gives 200 everywhere, Bottom 20.
    const struct {
        const char *name;
        const Yuv &before;
        Field field;
        int even, odd;
    } cases[] = {{"still", same, Field::Top, 200, 20},
                 {"top field", other, Field::Top, 200, 200},
                 {"bottom field", other, Field::Bottom, 20, 20},
                 {"nothing before", none, Field::Top, 200, 200}};
    for (const auto &each : cases) {
        const Frame whole = stripes(0, 0);
        deinterlace(stripes(200, 20), each.field, each.before, whole);
        for (int y = 0; y < 7; ++y)
            EXPECT_EQ(whole.row(0, y)[32], y % 2 ? each.odd : each.even) << each.name << y;
    }
}

/// The interface's changes cut a picture anywhere, also between two pixels that share their colour.
TEST(Yuv, AnyPartHasTheColoursOfTheStandard)
{
    // Without full range, luma runs from 16 to 235, and 1.1644 is 255 / 219. With it, black is 0
    // and the factor 1.
    const struct {
        ColourSpace colours;
        double luma, black, vToRed, uToGreen, vToGreen, uToBlue;
    } standards[] = {{{ColourSpace::Bt601, false}, 1.1644, 16, 1.5960, 0.3918, 0.8130, 2.0172},
                     {{ColourSpace::Bt601, true}, 1, 0, 1.402, 0.3441, 0.7141, 1.772},
                     {{ColourSpace::Bt709, false}, 1.1644, 16, 1.7927, 0.2132, 0.5329, 2.1124},
                     {{ColourSpace::Bt2020, false}, 1.1644, 16, 1.6787, 0.1873, 0.6504, 2.1418}};
    for (const auto &standard : standards) {
        Frame frame(201, 31, standard.colours);
        // The generator has its default seed, so each run sees the same bytes.
        std::generate(frame.bytes.begin(), frame.bytes.end(), std::mt19937());
        for (const Rect &part :
             {Rect{0, 0, 201, 31}, {1, 1, 199, 2}, {3, 30, 1, 1}, {4, 7, 1, 1}, {5, 2, 2, 3}}) {
            Image image(part.width, part.height);
            frame.paint(part.x, part.y, image.pixels());
            for (int y = part.y; y < part.bottom(); ++y) {
                for (int x = part.x; x < part.right(); ++x) {
                    const double luma = standard.luma * (frame.row(0, y)[x] - standard.black);
                    // Two by two pixels share one chroma sample: a part that starts at x = 3
                    // begins with the second pixel of the pair 2 and 3.
                    const int u = frame.row(1, y / 2)[x / 2] - 128, v = frame.row(2, y / 2)[x / 2] - 128;
                    const double wanted[] = {luma + standard.uToBlue * u,
                                             luma - standard.uToGreen * u - standard.vToGreen * v,
                                             luma + standard.vToRed * v};
                    const uint32_t pixel = *image.pixels().at(x - part.x, y - part.y);
                    // Channel 0 is blue in the lowest byte, then green and red, as in wanted. The
                    // tolerance leaves 0.5 for rounding and a little for the arithmetic.
                    for (int channel = 0; channel < 3; ++channel)
                        ASSERT_NEAR(pixel >> 8 * channel & 0xFF, std::clamp(wanted[channel], 0.0, 255.0), 0.7)
                            << x << "," << y << " of " << part.x << "," << part.y;
                }
            }
        }
    }
}

TEST(MemoryPool, ServesABlockAgainOnlyWhenItIsBackAndGivesUpWhatIsNotNeeded)
{
    MemoryPool pool;
    auto first = pool.take(4096);
    *static_cast<char *>(first->data()) = 1;
    // Returns a copy of the first byte; the block itself goes back to the pool when the expression
    // ends.
    const auto mark = [&] { return *static_cast<char *>(pool.take(4096)->data()); };
    EXPECT_EQ(mark(), 0);
    first = nullptr;
    // Two blocks are free now, and the one that came back last is served first, still with its
    // mark.
    EXPECT_EQ(mark(), 1);
    // So many takes of another size make the pool give up the idle 4096-byte blocks, and the next
    // one is fresh and reads 0.
    for (int picture = 0; picture < 200; ++picture)
        EXPECT_EQ(pool.take(8192)->size(), 8192u);
    EXPECT_EQ(mark(), 0);
}

} // namespace
