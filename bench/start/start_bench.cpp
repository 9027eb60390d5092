// From the start of a program to its first full picture on the television, and its memory two seconds later.

#include <television/television.h>

#include <QCoreApplication>
#include <QElapsedTimer>
#include <QRegularExpression>

#include <benchmark/benchmark.h>

#include <ctime>
#include <utility>

namespace velmo::test {
namespace {

/// A picture is full when something in it is as bright as text; a backdrop alone is not.
bool showsSomethingBright()
{
    const QImage picture = tv::screenshot();
    for (int y = 0; y < picture.height(); y += 4)
        for (int x = 0; x < picture.width(); x += 4)
            if (qGray(picture.pixel(x, y)) > 220)
                return true;
    return false;
}

double residentMegabytes(qint64 pid)
{
    const QString status = readFile(QString("/proc/%1/status").arg(pid));
    return QRegularExpression(R"(VmRSS:\s*(\d+))").match(status).captured(1).toDouble() / 1024;
}

/// Unlike the time on the clock, this means something on a busy machine too.
double processorMilliseconds(qint64 pid)
{
    clockid_t clock;
    timespec used{};
    if (clock_getcpuclockid(pid_t(pid), &clock) == 0)
        clock_gettime(clock, &used);
    return double(used.tv_sec) * 1e3 + double(used.tv_nsec) / 1e6;
}

void firstPicture(benchmark::State &state, const QStringList &command)
{
    int argc = 0;
    const QCoreApplication application(argc, nullptr);
    writeFile("/.velmo/settings2.json", R"({"ftuInitialState": 5})");
    const Program maker({"maker"});

    for (auto _ : state) {
        const Server server;
        QElapsedTimer clock;
        clock.start();
        const Program program(command);
        // A screenshot takes its time, so each picture is dated first and looked at only once.
        json::Value seen;
        double seconds = 0;
        const auto pictureIsFull = [&] {
            const json::Value pictures = tv::state("compositor.compositions");
            seconds = double(clock.nsecsElapsed()) / 1e9;
            return std::exchange(seen, pictures) != pictures && showsSomethingBright();
        };
        if (!waitUntil(pictureIsFull)) {
            state.SkipWithError("no picture");
            break;
        }
        state.SetIterationTime(seconds);
        state.counters["processorMs"] = processorMilliseconds(program.pid());
        runFor(2s);
        state.counters["residentMB"] = residentMegabytes(program.pid());
    }
}

void fiveTimes(benchmark::internal::Benchmark *benchmark)
{
    benchmark->UseManualTime()->Iterations(1)->Repetitions(5)->Unit(benchmark::kMillisecond);
}

BENCHMARK_CAPTURE(firstPicture, emptyWindow, {"bench/emptywindow"})->Apply(fiveTimes);
BENCHMARK_CAPTURE(firstPicture, homeScreen, {"client", "--standalone"})->Apply(fiveTimes);

} // namespace
} // namespace velmo::test
