// The whole way from the remote control to the screen, with the test scene as `client`.
// The argument of each benchmark is the code of a resolution: 0 is 720p, 1 is 1080p.

#include <requests.h>
#include <scene.h>
#include <television.h>

#include <QCoreApplication>
#include <QElapsedTimer>

#include <benchmark/benchmark.h>

#include <ctime>
#include <random>

namespace velmo::test {
namespace {

double secondsSince(const QElapsedTimer &start)
{
    return start.nsecsElapsed() / 1e9;
}

int compositions()
{
    return tv::state("compositor.compositions").asInt();
}

QColor lampColour()
{
    const QImage picture = tv::screenshot();
    return picture.pixelColor(Scene::Lamp * picture.width() / 1920);
}

struct RunningTelevision {
    explicit RunningTelevision(const benchmark::State &state)
        : server({"-res", QString::number(state.range())})
    {
        EXPECT_TRUE(waitUntil([] { return tv::state("planes.0.surface.0").asInt() > 0; }));
    }

    /// Used so far by both programs.
    double processorSeconds() const
    {
        double sum = 0;
        for (const qint64 pid : {server.pid(), scene.pid()}) {
            clockid_t clock;
            timespec time;
            if (clock_getcpuclockid(pid, &clock) == 0 && clock_gettime(clock, &time) == 0)
                sum += time.tv_sec + time.tv_nsec / 1e9;
        }
        return sum;
    }

    /// Watches for 10 seconds without touching it.
    void reportLoad(benchmark::State &state) const
    {
        runFor(1s);
        for (auto _ : state) {
            const double used = processorSeconds();
            const int composed = compositions();
            QElapsedTimer start;
            start.start();
            runFor(10s);
            state.counters["frames/s"] = (compositions() - composed) / secondsSince(start);
            state.counters["% of a core"] = 100 * (processorSeconds() - used) / secondsSince(start);
        }
    }

    Server server;
    Scene scene;
};

void startToPicture(benchmark::State &state)
{
    for (auto _ : state) {
        QElapsedTimer start;
        start.start();
        const RunningTelevision television(state);
        state.SetIterationTime(secondsSince(start));
    }
}

void keyToPixel(benchmark::State &state)
{
    const RunningTelevision television(state);
    std::mt19937 random;
    double worst = 0;
    for (auto _ : state) {
        runFor(50ms + 1ms * (random() % 17));
        const QColor before = lampColour();
        int composed = compositions();
        QElapsedTimer start;
        start.start();
        tv::press("Up");

        // The count is quick to ask for; the screenshot then shows whether that frame was the one.
        double seconds;
        do {
            while (compositions() == composed)
                usleep(200);
            seconds = secondsSince(start);
            ++composed;
        } while (lampColour() == before);
        state.SetIterationTime(seconds);
        worst = std::max(worst, seconds);
    }
    state.counters["worst ms"] = 1000 * worst;
}

void moving(benchmark::State &state, const char *key)
{
    const RunningTelevision television(state);
    tv::press(key);
    television.reportLoad(state);
}

void idle(benchmark::State &state)
{
    RunningTelevision(state).reportLoad(state);
}

void request(benchmark::State &state)
{
    const Server server;
    for (auto _ : state)
        askServer("get_current_resolution");
}

BENCHMARK(startToPicture)->DenseRange(0, 1)->Iterations(5)->UseManualTime()->Unit(benchmark::kMillisecond);
BENCHMARK(keyToPixel)->DenseRange(0, 1)->Iterations(60)->UseManualTime()->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(moving, tile, "PlayPause")->DenseRange(0, 1)->Iterations(1)->Unit(benchmark::kSecond);
BENCHMARK_CAPTURE(moving, wholeScreen, "Pause")->DenseRange(0, 1)->Iterations(1)->Unit(benchmark::kSecond);
BENCHMARK(idle)->Arg(1)->Iterations(1)->Unit(benchmark::kSecond);
BENCHMARK(request)->Iterations(2000)->UseRealTime()->Unit(benchmark::kMicrosecond);

} // namespace
} // namespace velmo::test

int main(int argc, char **argv)
{
    benchmark::Initialize(&argc, argv);
    const QCoreApplication application(argc, argv);
    benchmark::RunSpecifiedBenchmarks();
}
