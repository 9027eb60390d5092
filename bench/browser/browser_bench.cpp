// The browser as the viewer meets it: how soon the sample app shows, how soon it follows a key, how smoothly
// a page moves, and what a page costs while it stands still.

#include <television/television.h>

#include <QCoreApplication>
#include <QDir>
#include <QElapsedTimer>
#include <QUrl>

#include <benchmark/benchmark.h>

#include <unistd.h>

#include <ctime>

namespace velmo::test {
namespace {

constexpr char sampleApp[] = "file:///.velmo/apps/faraway/index.html";
/// The browser says this once the page's first picture is on its plane.
constexpr char pageShows[] = "loading finished event";

/// The whole television, with the sample app installed and open.
struct RunningApp {
    RunningApp()
    {
        if (!client.waitForOutput(pageShows, 120s))
            throw std::runtime_error("The sample app doesn't open");
        runFor(3s);
    }

    const bool isSetUp = (writeFile("/.velmo/settings2.json", R"({"ftuInitialState": 5})"), true);
    const Program maker{{"maker"}};
    const Server server;
    Program client{{"client", "--standalone", "app://faraway"}};
};

/// As `client` starts it.
Program startBrowser(const QString &url)
{
    return Program({"browser/velmo-browser", "-u", url, "-p", "/tmp/browser.sock", "-c", "/tmp/nobody.sock"},
                   {"FREETYPE_FONT_SET=YES", "OPERA_HOME=/data/.persistent/apps/opera",
                    "OPERA_FONTS=/usr/share/fonts", "dfb_clientid=1", "OPERA_FB_SIZE=1280x720"});
}

Program startBareView(const QString &url)
{
    return Program({"bench/barewebview", url});
}

int compositions()
{
    return tv::state("compositor.compositions").asInt();
}

double secondsOn(const QElapsedTimer &clock)
{
    return double(clock.nsecsElapsed()) / 1e9;
}

/// Of the browser or the bare view, and WebKit's processes. It means something on a busy machine too.
double processorSeconds()
{
    double seconds = 0;
    for (const QString &pid : QDir("/proc").entryList({"[0-9]*"})) {
        const QByteArray name = readFile("/proc/" + pid + "/comm");
        clockid_t clock;
        timespec used{};
        if ((name.startsWith("WPE") || name == "velmo-browser\n" || name == "barewebview\n") &&
            clock_getcpuclockid(pid.toInt(), &clock) == 0 && clock_gettime(clock, &used) == 0)
            seconds += double(used.tv_sec) + double(used.tv_nsec) / 1e9;
    }
    return seconds;
}

/// The two take turns, so that they meet the same load; the time is the browser's.
void firstPicture(benchmark::State &state)
{
    if (!QFile::exists(QUrl(sampleApp).path()))
        RunningApp();
    const Server server;
    const auto measure = [&](Program (*start)(const QString &), const char *sign, const std::string &name) {
        (void)waitUntil([] { return processorSeconds() == 0; });
        QElapsedTimer clock;
        clock.start();
        Program program = start(sampleApp);
        if (!program.waitForOutput(sign, 60s))
            state.SkipWithError("no picture");
        const double seconds = secondsOn(clock);
        state.counters[name + "ProcessorMs"] = 1000 * processorSeconds();
        return seconds;
    };
    for (auto _ : state) {
        const double bare = measure(startBareView, "picture\n", "bare");
        const double own = measure(startBrowser, pageShows, "own");
        state.SetIterationTime(own);
        state.counters["bareMs"] = 1000 * bare;
        state.counters["extraMs"] = 1000 * (own - bare);
    }
}

/// From the remote through `server` and `client` to the first picture with the other button lit.
void keyToFocus(benchmark::State &state)
{
    const RunningApp app;
    tv::press("Right");
    std::vector<double> times;
    for (auto _ : state) {
        runFor(500ms + 1ms * (times.size() * 7 % 17));
        const int before = compositions();
        QElapsedTimer clock;
        clock.start();
        tv::hold(times.size() % 2 ? "Left" : "Right", 1ms);
        while (compositions() == before && !clock.hasExpired(5000))
            usleep(200);
        times.push_back(secondsOn(clock));
        state.SetIterationTime(times.back());
    }
    std::sort(times.begin(), times.end());
    state.counters["medianMs"] = 1000 * times[times.size() / 2];
    state.counters["worstMs"] = 1000 * times.back();
}

/// The bare view's rate is not held to the screen's.
void animation(benchmark::State &state, const char *style)
{
    writeFile("/tmp/page/index.html", QByteArray(R"(<body style="background: #123; overflow: hidden"><style>
        div { position: absolute; top: 0; background: linear-gradient(#c63, #36c); font-size: 90px;
              animation: slide 1.3s linear infinite alternate; )") +
                                          style + R"( }
        @keyframes slide { from { transform: translateX(40px) } to { transform: translateX(900px) } }
        </style><div>Velmo</div>)");
    const QString url = "file:///tmp/page/index.html";
    const Server server;
    const auto measure = [&](Program &program, const char *sign, const std::string &name, auto pictures) {
        if (!program.waitForOutput(sign, 60s))
            state.SkipWithError("no picture");
        runFor(2s);
        const double processorBefore = processorSeconds();
        const int before = pictures();
        QElapsedTimer clock;
        clock.start();
        runFor(5s);
        const int count = pictures() - before;
        state.counters[name + "Fps"] = count / secondsOn(clock);
        state.counters[name + "ProcessorMsPerFrame"] = 1000 * (processorSeconds() - processorBefore) / count;
    };
    for (auto _ : state) {
        {
            Program bare = startBareView(url);
            measure(bare, "picture\n", "bare", [&] { return bare.output().count("picture\n"); });
        }
        Program browser = startBrowser(url);
        measure(browser, pageShows, "own", compositions);
    }
}

void idle(benchmark::State &state)
{
    const RunningApp app;
    runFor(15s); // WebKit tidies up for a while after a load.
    for (auto _ : state) {
        const double before = processorSeconds();
        runFor(20s);
        state.counters["percentOfCore"] = 100 * (processorSeconds() - before) / 20;
    }
}

BENCHMARK(firstPicture)->UseManualTime()->Iterations(1)->Repetitions(7)->Unit(benchmark::kMillisecond);
BENCHMARK(keyToFocus)->UseManualTime()->Iterations(30)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(animation, tile, "width: 320px; height: 240px")->Iterations(1)->Unit(benchmark::kSecond);
BENCHMARK_CAPTURE(animation, wholeScreen, "width: 1280px; height: 720px")
    ->Iterations(1)
    ->Unit(benchmark::kSecond);
BENCHMARK(idle)->Iterations(1)->Unit(benchmark::kSecond);

} // namespace
} // namespace velmo::test

int main(int argc, char **argv)
{
    benchmark::Initialize(&argc, argv);
    const QCoreApplication application(argc, argv);
    benchmark::RunSpecifiedBenchmarks();
}
