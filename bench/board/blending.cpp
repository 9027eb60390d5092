/// Putting planes together. Three full planes may take 3 times what memcpy needs for their bytes, and a
/// changed tile 0.1 ms.

#include "graphics/blender.h"

#include <benchmark/benchmark.h>

#include <chrono>
#include <cstring>

using namespace velmo::nexus;

namespace {

using Clock = std::chrono::steady_clock;

/// Video under two planes of the given colours.
struct Stack {
    // The width follows from the height at 16:9: 720 gives 1280, 1080 gives 1920. Damage left by
    // setting up is taken at the end, so that the first take in changedTile yields its tile and
    // not the whole area.
    Stack(int height, uint32_t browserColour, uint32_t interfaceColour) : area{0, 0, height * 16 / 9, height}
    {
        // One surface fills both planes in turn. It ends with the interface's colour, and
        // changedTile updates from it.
        for (auto [plane, colour] : {std::pair(&browser, browserColour), {&interface, interfaceColour}}) {
            surface.pixels().fill(colour);
            plane->place({area, area}, damage);
            plane->update(surface.pixels(), {area}, damage);
        }
        damage.take(area);
    }

    void blend(const std::vector<Rect> &rects)
    {
        blender.blend({&video, 0, {&browser, &interface}}, frame.pixels(), rects);
    }

    // The order matters: whatever is sized by area comes after it, and video, made from film's
    // memory, comes after film.
    const Rect area;
    std::vector<uint8_t> film = std::vector<uint8_t>(Yuv::bytesFor(area.width, area.height), 100);
    Image surface{area.width, area.height};
    Image frame{area.width, area.height};
    VideoPicture video{Yuv::in(film.data(), area.width, area.height, {}), area, nullptr};
    Plane browser;
    Plane interface;
    Region damage;
    Blender blender;
};

template <class Work>
double secondsFor(Work work)
{
    const Clock::time_point start = Clock::now();
    work();
    // Before the clock is read again, so that the compiler cannot drop the work's writes or move
    // them out of the measured time.
    benchmark::ClobberMemory();
    return std::chrono::duration<double>(Clock::now() - start).count();
}

// Sorts a copy, so the caller's samples keep their order. Of four values it takes the third; there
// must be at least one.
double median(std::vector<double> values)
{
    std::sort(values.begin(), values.end());
    return values[values.size() / 2];
}

/// The worst case: both upper planes are half-transparent everywhere.
void threeFullPlanes(benchmark::State &state)
{
    Stack stack(int(state.range()), 0x80402010, 0x60102040);
    std::vector<double> blending, copying;
    for (auto _ : state) {
        blending.push_back(secondsFor([&] { stack.blend({stack.area}); }));
        state.SetIterationTime(blending.back());
    }
    // As many copies as blends, after the timed loop. The surface stands in for the film, so 720p
    // copies 3 * 1280 * 720 * 4 = 11,059,200 bytes. Each plane goes as one block, which needs rows
    // without gaps.
    while (copying.size() < blending.size()) {
        copying.push_back(secondsFor([&] {
            for (const Pixels &plane :
                 {stack.surface.pixels(), stack.browser.pixels(), stack.interface.pixels()})
                std::memcpy(stack.frame.pixels().data, plane.data, plane.width * plane.height * 4);
        }));
    }
    state.counters["median_us"] = median(blending) * 1e6;
    state.counters["memcpy_us"] = median(copying) * 1e6;
    state.counters["times_memcpy"] = median(blending) / median(copying);
}
BENCHMARK(threeFullPlanes)->Arg(720)->Arg(1080)->UseManualTime()->Unit(benchmark::kMicrosecond);

void filmUnderEmptyPlanes(benchmark::State &state)
{
    Stack stack(int(state.range()), 0, 0);
    for (auto _ : state)
        stack.blend({stack.area});
}
BENCHMARK(filmUnderEmptyPlanes)->Arg(720)->Arg(1080)->UseRealTime()->Unit(benchmark::kMicrosecond);

/// Taking a tile of the interface from its surface, and putting all three planes together there.
void changedTile(benchmark::State &state)
{
    Stack stack(int(state.range()), 0x80402010, 0x60102040);
    const Rect tile = {300, 200, 256, 144};
    for (auto _ : state) {
        // The update notes the tile in damage and take hands it on, so the blend covers 256 * 144
        // pixels, 4% of a 720p frame.
        stack.interface.update(stack.surface.pixels(), {tile}, stack.damage);
        stack.blend(stack.damage.take(stack.area));
    }
}
BENCHMARK(changedTile)->Arg(720)->Arg(1080)->Unit(benchmark::kMicrosecond);

} // namespace
