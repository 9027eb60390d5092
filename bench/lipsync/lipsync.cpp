/// Plays a film for ten minutes, and compares when each second begins on the screen with when it begins in
/// the sound that leaves the mixer.

#include "board/board.h"
#include "deck.h"

#include <rig/host.h>

#include <QCoreApplication>

#include <benchmark/benchmark.h>

using namespace velmo::test;
using namespace velmo::nexus;
using Clock = std::chrono::steady_clock;

namespace {

constexpr int filmLength = 600;
const QRect window(0, 0, 320, 180);

/// When the first picture of each second was put on the screen.
std::vector<Clock::time_point> watch(const Deck &deck)
{
    Screen &screen = Board::instance()->screen;
    std::atomic<Clock::time_point> composed{};
    screen.setViewer([&] { composed = Clock::now(); });

    std::vector<Clock::time_point> seen;
    Image copy;
    for (int last = 0; deck.ends == 0; std::this_thread::sleep_for(4ms)) {
        const Clock::time_point when = composed;
        if (screen.copyChanges(copy).empty())
            continue;
        const Pixels pixels = copy.pixels();
        const QImage image(reinterpret_cast<uchar *>(pixels.data), pixels.width, pixels.height,
                           QImage::Format_RGB32);
        const int time = media::timeShown(image, window);
        if (std::exchange(last, time) != time && time > 0 && time % 1000 == 0 && when == composed.load())
            seen.push_back(when);
    }
    screen.setViewer({});
    return seen;
}

void lipSync(benchmark::State &state)
{
    const QString file = media::make({"/tmp/long.ts", QString::number(filmLength), "320x180@25", "1", "-c:v",
                                      "libx264", "-preset", "veryfast", "-c:a", "ac3"});
    const Host host;
    offerDecoders(host.window);
    NEXUS_VideoWindowSettings settings;
    settings.position = {0, 0, uint16_t(window.width()), uint16_t(window.height())};
    NEXUS_VideoWindow_SetSettings(host.window, &settings);

    for (auto _ : state) {
        media::Recorder recorder;
        Deck deck;
        if (!deck.play(file))
            return state.SkipWithError("it does not play");
        const std::vector<Clock::time_point> pictures = watch(deck);
        const std::vector<Clock::time_point> beats = recorder.stop().beats();

        std::vector<double> leads;
        for (const Clock::time_point picture : pictures) {
            const auto beat = std::lower_bound(beats.begin(), beats.end(), picture - 500ms);
            leads.push_back(beat == beats.end() ? -500 : (picture - *beat) / 1.0ms);
        }
        if (leads.empty())
            return state.SkipWithError("no picture was seen");
        state.counters["seconds compared"] = double(leads.size());
        state.counters["beyond 40 ms"] = double(
            std::count_if(leads.begin(), leads.end(), [](double lead) { return std::abs(lead) > 40; }));
        state.counters["first sound ahead ms"] = leads.front();
        state.counters["last ms"] = leads.back();
        std::sort(leads.begin(), leads.end());
        state.counters["least ms"] = leads.front();
        state.counters["median ms"] = leads[leads.size() / 2];
        state.counters["most ms"] = leads.back();
    }
}
BENCHMARK(lipSync)->Iterations(1)->Unit(benchmark::kSecond);

} // namespace

int main(int argc, char **argv)
{
    QCoreApplication application(argc, argv);
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
}
