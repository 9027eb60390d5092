// Live TV in the running system, on channels of 720p60 MPEG-2 at 9 Mb/s with a key frame every 0.5 s.
// The long watch takes an hour and runs only when asked for: --benchmark_filter=hour

#include "../reference.h"

#include <smallair.h>
#include <television.h>

#include <QCoreApplication>
#include <QDir>
#include <QElapsedTimer>
#include <QFile>
#include <QStandardPaths>

#include <benchmark/benchmark.h>

#include <random>
#include <sys/resource.h>

namespace velmo::test {
namespace {

using Clock = std::chrono::steady_clock;

constexpr int filmLength = 20;

/// A film that tells its time, with the channel's colour in its top left corner.
QString filmOf(const smallair::Channel &channel)
{
    const QString file = QString("/tmp/%1.ts").arg(channel.colour);
    if (!QFile::exists(file)) {
        media::make(
            QStringList{file, QString::number(filmLength), "1280x720@60", "1"} +
                QString("-c:v mpeg2video -b:v 9M -maxrate 9M -bufsize 4M -g 30 -bf 2 -c:a ac3").split(' '),
            {QString("FILTERS=format=yuv420p,noise=alls=8:allf=t,drawbox=w=96:h=96:t=fill:c=") +
                 channel.colour,
             "MATRIX=bt709"});
    }
    return file;
}

bool isShown(const smallair::Channel &channel)
{
    const QColor seen = tv::pixel(20, 20), wanted(channel.colour);
    return qAbs(seen.red() - wanted.red()) + qAbs(seen.green() - wanted.green()) +
               qAbs(seen.blue() - wanted.blue()) <
           120;
}

double processorSeconds(qint64 pid)
{
    clockid_t clock;
    timespec time{};
    if (clock_getcpuclockid(pid, &clock) == 0)
        clock_gettime(clock, &time);
    return time.tv_sec + time.tv_nsec / 1e9;
}

/// Of the threads that stand for the air and the tuners; they also take the stream apart.
double frontendSeconds(qint64 pid)
{
    double seconds = 0;
    for (const QFileInfo &thread :
         QDir(QString("/proc/%1/task").arg(pid)).entryInfoList(QDir::Dirs | QDir::NoDotAndDotDot))
        if (readFile(thread.filePath() + "/comm").startsWith("nexus frontend"))
            seconds += readFile(thread.filePath() + "/schedstat").split(' ').value(0).toDouble() / 1e9;
    return seconds;
}

/// For decoding alone, as fast as it can; its own start is included.
double ffmpegSeconds(const QString &file)
{
    const auto used = [] {
        rusage usage;
        getrusage(RUSAGE_CHILDREN, &usage);
        return usage.ru_utime.tv_sec + usage.ru_stime.tv_sec +
               (usage.ru_utime.tv_usec + usage.ru_stime.tv_usec) / 1e6;
    };
    std::vector<double> runs;
    while (runs.size() < 7) {
        const double before = used();
        Program({"ffmpeg", "-nostdin", "-threads", "1", "-i", file, "-f", "null", "-"}).waitForExit(5min);
        runs.push_back(used() - before);
    }
    return median(runs);
}

/// A box that has been switched on, and shows 7.2: below it lies 7.1, above it 14.1 on another frequency.
struct Watching {
    static bool prepare()
    {
        const auto channel = [](const smallair::Channel &channel) {
            return onair::channel(channel.id, channel.name, {{"film", filmOf(channel)}});
        };
        onair::broadcast({onair::station(177, {channel(smallair::red), channel(smallair::green)}),
                          onair::station(473, {channel(smallair::blue)})});
        smallair::storeChannels();
        writeFile("/.velmo/settings2.json", R"({"ftuInitialState": 5, "lastChannel": "7.2"})");
        return true;
    }

    const QString mode = "720p";
    const bool prepared = prepare();
    Server server{{}, {"BOARD_SETUP=hdmi modes " + mode}};
    Program client{{"client", "--standalone"}, {"DISABLE_CONSOLE_LOG=1"}};
    const bool plays = waitUntil([] { return isShown(smallair::green); });
};

/// In milliseconds, each at another moment of the film as it comes over UDP.
std::vector<double> mpvFirstPictures(const QString &file, int times)
{
    const QString address = "udp://127.0.0.1:5004";
    const Program sender({"ffmpeg", "-nostdin", "-loglevel", "error", "-re", "-stream_loop", "-1", "-i", file,
                          "-c", "copy", "-f", "mpegts", address + "?pkt_size=1316"});
    std::mt19937 random;
    std::vector<double> waits;
    while (times-- > 0) {
        runFor(500ms + 1ms * (random() % 500));
        waits.push_back(mpvFirstPicture(address));
    }
    return waits;
}

/// Goes to and fro between 7.2 and its neighbour; each time from the key to the new channel's first picture.
void channelChange(benchmark::State &state, smallair::Channel other, const char *there, const char *back)
{
    std::vector<double> waits;
    {
        const Watching box;
        if (!box.plays)
            return state.SkipWithError("it does not play");
        std::mt19937 random;
        for (auto _ : state) {
            runFor(1s + 1ms * (random() % 500));
            const bool away = waits.size() % 2 == 0;
            QElapsedTimer wait;
            wait.start();
            tv::press(away ? there : back);
            while (!isShown(away ? other : smallair::green) && wait.elapsed() < 10'000)
                usleep(2000);
            waits.push_back(wait.nsecsElapsed() / 1e6);
            state.SetIterationTime(waits.back() / 1000);
        }
    }
    state.counters["median ms"] = median(waits);
    state.counters["worst ms"] = *std::max_element(waits.begin(), waits.end());
    if (!QStandardPaths::findExecutable("mpv").isEmpty())
        state.counters["mpv ms"] = median(mpvFirstPictures(filmOf(other), 9));
}

/// The client's time holds the simulated air and tuners too.
void processorTime(benchmark::State &state, const char *mode)
{
    const double decoding = ffmpegSeconds(filmOf(smallair::green));
    const Watching box{mode};
    runFor(30s);
    for (auto _ : state) {
        const double client = processorSeconds(box.client.pid()), server = processorSeconds(box.server.pid());
        const double frontends = frontendSeconds(box.client.pid());
        runFor(1s * filmLength);
        const double used = processorSeconds(box.client.pid()) - client;
        state.counters["% of a core"] = 100 * used / filmLength;
        state.counters["of ffmpeg's time"] = used / decoding;
        state.counters["without air and tuners"] =
            (used - (frontendSeconds(box.client.pid()) - frontends)) / decoding;
        state.counters["board % of a core"] =
            100 * (processorSeconds(box.server.pid()) - server) / filmLength;
    }
}

/// How far the sound is ahead of the picture, in milliseconds, over five seconds.
double soundAhead()
{
    media::Recorder recorder;
    // When the film's second began, by each picture; the earliest was seen with the least delay.
    std::map<int, Clock::time_point> seconds;
    for (const auto end = Clock::now() + 5s; Clock::now() < end; usleep(3000)) {
        const Clock::time_point asked = Clock::now();
        if (const int time = media::timeOnScreen(); time >= 0) {
            const Clock::time_point began = asked - 1ms * (time % 1000);
            Clock::time_point &earliest = seconds.try_emplace(time / 1000, began).first->second;
            earliest = std::min(earliest, began);
        }
    }
    std::vector<double> leads;
    for (const Clock::time_point beat : recorder.stop().beats()) {
        for (const auto &[second, began] : seconds) {
            if (std::chrono::abs(began - beat) < 500ms)
                leads.push_back((began - beat) / 1.0ms);
        }
    }
    return leads.empty() ? 500 : median(leads);
}

double residentMegabytes(qint64 pid)
{
    return readFile(QString("/proc/%1/statm").arg(pid)).split(' ').value(1).toDouble() * getpagesize() / 1e6;
}

void hour(benchmark::State &state)
{
    const Watching box;
    for (auto _ : state) {
        std::vector<double> leads, memory;
        for (int minute = 1; minute <= 60; ++minute) {
            runFor(55s);
            leads.push_back(soundAhead());
            memory.push_back(residentMegabytes(box.client.pid()));
            std::clog << "minute " << minute << ": sound " << leads.back() << " ms ahead, " << memory.back()
                      << " MB\n";
        }
        state.counters["least ms"] = *std::min_element(leads.begin(), leads.end());
        state.counters["most ms"] = *std::max_element(leads.begin(), leads.end());
        state.counters["MB at minute 5"] = memory[4];
        state.counters["MB at the end"] = memory.back();
    }
}

BENCHMARK_CAPTURE(channelChange, sameFrequency, smallair::red, "Down", "Up")->Iterations(30)->UseManualTime();
BENCHMARK_CAPTURE(channelChange, otherFrequency, smallair::blue, "Up", "Down")
    ->Iterations(30)
    ->UseManualTime();
BENCHMARK_CAPTURE(processorTime, 720p, "720p")->Iterations(1);
BENCHMARK_CAPTURE(processorTime, 1080p, "1080p")->Iterations(1);
BENCHMARK(hour)->Iterations(1);

} // namespace
} // namespace velmo::test

int main(int argc, char **argv)
{
    benchmark::SetBenchmarkFilter("-hour");
    benchmark::SetDefaultTimeUnit(benchmark::kMillisecond);
    benchmark::Initialize(&argc, argv);
    const QCoreApplication application(argc, argv);
    benchmark::RunSpecifiedBenchmarks();
}
