// A folder of 10,000 songs on minidlna: from the key to the frame that shows it, beside what GUPnP alone
// needs to page through it; and scrolling in it.

#include "local/localmedia.h"
#include "reference.h"

#include <inside.h>
#include <media.h>
#include <upnp.h>

#include <QAbstractEventDispatcher>

#include <benchmark/benchmark.h>

#include <unistd.h>

namespace velmo::test {
namespace {

constexpr int songCount = 10'000;

LocalMedia &localMedia()
{
    return *Application::instance()->localMedia();
}

/// Until the listing that the key asks for has been drawn.
void pressAndSee(Qt::Key key)
{
    std::optional<FrameCounter> sinceListing;
    QObject watcher;
    QObject::connect(&localMedia(), &LocalMedia::filesChanged, &watcher, [&] { sinceListing.emplace(); });
    press(key);
    while (!sinceListing || sinceListing->frames == 0)
        QAbstractEventDispatcher::instance()->processEvents(QEventLoop::WaitForMoreEvents);
}

void open(benchmark::State &state)
{
    const QByteArray folder = qobject_cast<LocalSource *>(localMedia().ls().first())->objectId.toUtf8();
    const auto reference = [&](const char *filter) {
        double seconds = 0;
        secondsAside([&] { seconds = secondsOfPlainPaging(folder, filter, songCount); });
        return 1000 * seconds;
    };
    for (auto _ : state) {
        state.counters["GUPnP ms"] = reference("*");
        state.counters["GUPnP, titles only ms"] = reference("dc:title");
        state.SetIterationTime(secondsOf([] { pressAndSee(Qt::Key_Return); }));
        if (localMedia().ls().size() != songCount)
            return state.SkipWithError("entries are missing");
        pressAndSee(Qt::Key_Escape);
        runFor(300ms);
    }
}
BENCHMARK(open)->UseManualTime()->Iterations(1)->Repetitions(11)->ReportAggregatesOnly()->Unit(
    benchmark::kMillisecond);

/// Keys come so quickly that the list never rests.
void scroll(benchmark::State &state)
{
    pressAndSee(Qt::Key_Return);
    for (int toTheEdge = 0; toTheEdge < 12; ++toTheEdge)
        press(Qt::Key_Down);
    runFor(500ms);

    FrameCounter counter;
    for (auto _ : state) {
        const double before = processorSeconds();
        const double seconds = secondsAside([] {
            for (int step = 0; step < 100; ++step, usleep(60'000))
                press(Qt::Key_Down);
        });
        state.counters["frames/s"] = counter.frames / seconds;
        state.counters["processor ms/frame"] = 1000 * (processorSeconds() - before) / counter.frames;
    }
    pressAndSee(Qt::Key_Escape);
}
BENCHMARK(scroll)->Iterations(1)->Unit(benchmark::kSecond);

} // namespace
} // namespace velmo::test

int main(int argc, char **argv)
{
    using namespace velmo::test;
    benchmark::Initialize(&argc, argv);
    writeFile("/.velmo/settings2.json", R"({"ftuInitialState": 5})");
    const QByteArray song = readFile(media::path("short.mp3"));
    for (int number = 0; number < songCount; ++number)
        writeFile(QString("/tmp/served/Songs/Song number %1.mp3").arg(number), song);

    const InsideClient client(argv[0]);
    const MiniDlna attic("/tmp/served");
    localMedia().getDlna()->onNetworkUp();
    if (!waitUntil([] { return !localMedia().ls().isEmpty(); }))
        return 1;
    // From the first tile to "Media", the server, and its one folder.
    for (const Qt::Key key : {Qt::Key_Right, Qt::Key_Right, Qt::Key_Return, Qt::Key_Return}) {
        press(key);
        runFor(1s);
    }
    benchmark::RunSpecifiedBenchmarks();
}
