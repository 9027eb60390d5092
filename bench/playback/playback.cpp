/// How quickly and how cheaply files play, against mpv (where it is installed) and ffmpeg. The board runs in
/// `server`, so its time counts apart.

#include "../reference.h"
#include "deck.h"
#include "television.h"

#include <QCoreApplication>
#include <QFile>
#include <QRegularExpression>
#include <QStandardPaths>

#include <benchmark/benchmark.h>

#include <random>
#include <sys/resource.h>
#include <thread>

using namespace velmo::test;
using Clock = std::chrono::steady_clock;
using Seconds = std::chrono::duration<double>;

namespace {

constexpr int filmLength = 20;

struct Film {
    const char *name;
    const char *options;

    /// 720p at 60 pictures a second, with grain so that the codecs have work.
    QString path() const
    {
        const QString file = QString("/tmp/") + name;
        if (!QFile::exists(file))
            media::make(QStringList{file, QString::number(filmLength), "1280x720@60", "1"} +
                            QString(options).split(' '),
                        {"FILTERS=format=yuv420p,noise=alls=10:allf=t", "MATRIX=bt709"});
        return file;
    }
};

const Film films[] = {
    {"mpeg2.ts", "-c:v mpeg2video -b:v 12M -g 30 -bf 2 -c:a ac3"},
    {"h264.ts", "-c:v libx264 -preset veryfast -b:v 6M -g 60 -c:a ac3"},
    {"h264.mkv", "-c:v libx264 -preset veryfast -b:v 6M -g 60 -c:a flac"},
    {"h264-key-every-5s.mp4", "-c:v libx264 -preset veryfast -b:v 6M -g 300 -sc_threshold 0 -c:a aac"},
    {"mpeg4.avi", "-c:v mpeg4 -b:v 6M -g 60 -bf 2 -c:a libmp3lame"},
};

double millisecondsSince(Clock::time_point start)
{
    return 1000 * Seconds(Clock::now() - start).count();
}

double processorSeconds(int who)
{
    rusage usage;
    getrusage(who, &usage);
    const auto seconds = [](timeval time) { return double(time.tv_sec) + double(time.tv_usec) / 1e6; };
    return seconds(usage.ru_utime) + seconds(usage.ru_stime);
}

/// From acquiring the decoders, through the probe, to the picture's handing to the board.
void firstPicture(benchmark::State &state, Film film)
{
    const QString file = film.path();
    std::vector<double> ours, theirs;
    for (auto _ : state) {
        {
            const auto start = Clock::now();
            Deck deck;
            if (!deck.play(file) || deck.waitForPts() < 0)
                return state.SkipWithError("no picture");
            ours.push_back(millisecondsSince(start));
            state.SetIterationTime(ours.back() / 1000);
        }
        if (!QStandardPaths::findExecutable("mpv").isEmpty())
            theirs.push_back(mpvFirstPicture(file));
    }
    state.counters["median ms"] = median(ours);
    state.counters["mpv ms"] = median(theirs);
}

void seek(benchmark::State &state, Film film)
{
    Deck deck;
    if (!deck.play(film.path()))
        return state.SkipWithError("it does not play");
    deck.pause();
    deck.waitForPts();

    std::mt19937 random(1);
    std::vector<double> first, exact;
    for (auto _ : state) {
        std::this_thread::sleep_for(200ms);
        const unsigned shown = deck.videoStatus().numDisplayed;
        const auto start = Clock::now();
        deck.seek(int(deck.position() + 2000 + random() % 15000) % (1000 * filmLength));
        while (deck.videoStatus().numDisplayed == shown)
            std::this_thread::sleep_for(500us);
        first.push_back(millisecondsSince(start));
        deck.waitForPts();
        exact.push_back(millisecondsSince(start));
        state.SetIterationTime(exact.back() / 1000);
    }
    state.counters["first ms"] = median(first);
    state.counters["exact ms"] = median(exact);
    state.counters["worst exact ms"] = *std::max_element(exact.begin(), exact.end());
}

void play(benchmark::State &state, Film film)
{
    const QString file = film.path();
    const double children = processorSeconds(RUSAGE_CHILDREN);
    Program({"ffmpeg", "-nostdin", "-threads", "1", "-i", file, "-vf", "format=bgra", "-f", "null", "-"})
        .waitForExit(5min);
    const double ffmpeg = processorSeconds(RUSAGE_CHILDREN) - children;

    for (auto _ : state) {
        const int droppedByBoard = tv::state("window.droppedPictures").asInt();
        const double before = processorSeconds(RUSAGE_SELF);
        Deck deck;
        if (!deck.play(file))
            return state.SkipWithError("it does not play");
        while (deck.ends == 0)
            std::this_thread::sleep_for(100ms);
        state.counters["of ffmpeg's time"] = (processorSeconds(RUSAGE_SELF) - before) / ffmpeg;
        state.counters["dropped"] = 60 * filmLength - int(deck.videoStatus().numDisplayed) +
                                    tv::state("window.droppedPictures").asInt() - droppedByBoard;
    }
}

} // namespace

int main(int argc, char **argv)
{
    QCoreApplication application(argc, argv);
    benchmark::Initialize(&argc, argv);
    benchmark::SetDefaultTimeUnit(benchmark::kMillisecond);
    for (const Film &film : films) {
        const auto add = [&](const std::string &name, auto function) {
            return benchmark::RegisterBenchmark((name + "/" + film.name).c_str(), function, film);
        };
        add("firstPicture", firstPicture)->UseManualTime()->Iterations(9);
        add("seek", seek)->UseManualTime()->Iterations(20);
        add("play", play)->Iterations(1);
    }

    const Server server({"-now"}, {"BOARD_SETUP=hdmi modes 720p"});
    benchmark::RunSpecifiedBenchmarks();
}
