/// The running board: 60.0 frames a second while something moves, no work while nothing does, and its share
/// of the 50 ms from a key to a changed pixel.

#include "board/board.h"

#include <nexus/inputclient.h>
#include <rig/action.h>
#include <rig/canvas.h>
#include <rig/host.h>

#include <benchmark/benchmark.h>

using namespace velmo;
using namespace velmo::test;
using namespace std::chrono_literals;

namespace {

using Clock = std::chrono::steady_clock;
using Seconds = std::chrono::duration<double>;

uint64_t compositions()
{
    return nexus::Board::instance()->screen.report().compositions;
}

/// A client that draws its whole plane anew at each tick of the frame clock.
void movingPicture(benchmark::State &state)
{
    const auto height = unsigned(state.range());
    const Host host(height == 720 ? NEXUS_VideoFormat_e720p : NEXUS_VideoFormat_e1080p);
    const Canvas canvas(0, height * 16 / 9, height);
    uint8_t shade = 0;
    Action draw([&] { canvas.show(canvas.all, 0xFF000000 | ++shade); });
    canvas.setSettings({{}, {}, draw});
    std::this_thread::sleep_for(200ms);

    const uint64_t composedBefore = compositions();
    const int drawnBefore = draw.calls();
    for (auto _ : state)
        std::this_thread::sleep_for(10s);
    state.counters["composed"] = {double(compositions() - composedBefore), benchmark::Counter::kIsRate};
    state.counters["drawn"] = {double(draw.calls() - drawnBefore), benchmark::Counter::kIsRate};
    canvas.setSettings({});
}
BENCHMARK(movingPicture)
    ->Arg(720)
    ->Arg(1080)
    ->Iterations(1)
    ->UseRealTime()
    ->MeasureProcessCPUTime()
    ->Unit(benchmark::kMillisecond);

void stillPicture(benchmark::State &state)
{
    const Host host;
    const Canvas canvas(0);
    std::this_thread::sleep_for(200ms);

    const uint64_t before = compositions();
    for (auto _ : state)
        std::this_thread::sleep_for(2s);
    state.counters["composed"] = double(compositions() - before);
}
BENCHMARK(stillPicture)->Iterations(1)->MeasureProcessCPUTime()->Unit(benchmark::kMillisecond);

/// From the remote, through receiver, router and a client that answers at once, to the composed frame.
void keyToPixel(benchmark::State &state)
{
    const Host host;
    const Canvas canvas(0);
    const auto input = NEXUS_InputClient_Acquire(0);
    Action onDisplayed;
    Action onCode([&] {
        NEXUS_InputRouterCode code;
        unsigned count = 0;
        NEXUS_InputClient_GetCodes(input, &code, 1, &count);
        canvas.show({300, 200, 256, 144}, code.code | 0xFF000000);
    });
    const NEXUS_InputClientSettings settings = {0xFFFFFFFF, onCode};
    NEXUS_InputClient_SetSettings(input, &settings);
    canvas.setSettings({onDisplayed, {}, {}});

    Seconds longest{0};
    for (auto _ : state) {
        const int before = onDisplayed.calls();
        std::this_thread::sleep_for(17ms + before % 17 * 1ms); // each moment of a frame gets its turn
        const Clock::time_point start = Clock::now();
        nexus::tvCommand("key Up");
        while (onDisplayed.calls() == before)
            std::this_thread::sleep_for(100us);
        const Seconds taken = Clock::now() - start;
        state.SetIterationTime(taken.count());
        longest = std::max(longest, taken);
    }
    state.counters["longest_ms"] = longest.count() * 1000;
    NEXUS_InputClient_Release(input);
    canvas.setSettings({});
}
BENCHMARK(keyToPixel)->Iterations(102)->UseManualTime()->Unit(benchmark::kMillisecond);

} // namespace
