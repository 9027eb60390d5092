// From OK on an installed app's tile to the first picture on the television that has something of the app.

#include <television/television.h>

#include <QCoreApplication>
#include <QElapsedTimer>

#include <benchmark/benchmark.h>

#include <thread>

namespace velmo::test {
namespace {

/// That is the second picture after the key, since a page fades in from nothing.
void firstPicture(benchmark::State &state, const QString &appId, int tile)
{
    int argc = 0;
    const QCoreApplication application(argc, nullptr);
    writeFile("/.velmo/settings2.json", R"({"ftuInitialState": 5})");
    const Program maker({"maker"});
    const Server server;
    Program client({"client", "--standalone", "app://" + appId});
    if (!client.waitForOutput("showing apps/AppPage"))
        return state.SkipWithError("the app was not installed");
    // Apps is the last tile but one, however many the home screen has.
    tv::press("Home Right Right Right Right Right Left Select");
    if (!client.waitForOutput("showing apps/AppsPage"))
        return state.SkipWithError("no apps page");
    for (int step = 0; step < tile; ++step)
        tv::press("Right");

    const auto pictures = [] { return tv::state("compositor.compositions").asInt(); };
    for (auto _ : state) {
        runFor(1s);
        const int before = pictures();
        const int starts = client.output().count("showing apps/AppPage");
        QElapsedTimer clock;
        clock.start();
        tv::hold("Select", 1ms);
        while (pictures() < before + 2 && !clock.hasExpired(10'000))
            std::this_thread::sleep_for(1ms);
        state.SetIterationTime(double(clock.nsecsElapsed()) / 1e9);
        runFor(500ms);
        if (client.output().count("showing apps/AppPage") != starts + 1)
            return state.SkipWithError("the app did not start");
        tv::press("Back");
    }
}

void tenTimes(benchmark::internal::Benchmark *benchmark)
{
    benchmark->UseManualTime()->Iterations(10)->Unit(benchmark::kMillisecond);
}

BENCHMARK_CAPTURE(firstPicture, doubles, "doubles", 0)->Apply(tenTimes);
BENCHMARK_CAPTURE(firstPicture, fourInARow, "fourinarow", 1)->Apply(tenTimes);

} // namespace
} // namespace velmo::test
