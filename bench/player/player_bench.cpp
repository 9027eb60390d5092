/// What the viewer waits for between two films: from the request to the first picture on the screen,
/// and how long the interface's thread is held meanwhile.

#include "video/mediaitem.h"
#include "video/player/mediaplayer.h"
#include "video/player/playerfactory.h"

#include <media.h>
#include <television.h>

#include <QCoreApplication>
#include <QElapsedTimer>

#include <benchmark/benchmark.h>

#include <thread>

using namespace velmo;
using namespace velmo::test;

namespace {

void firstPicture(benchmark::State &state, const char *film)
{
    const std::unique_ptr<MediaPlayer> player = PlayerFactory::createPlayer();
    MediaItem item;
    item.setUrl(QUrl(media::path(film)));
    const json::Value noPicture = tv::state("window.picture");
    double heldNs = 0;

    for (auto _ : state) {
        QElapsedTimer timer;
        timer.start();
        player->setMediaItem(item);
        heldNs += timer.nsecsElapsed();
        while (tv::state("window.picture") == noPicture) {
            std::this_thread::sleep_for(1ms);
            if (timer.hasExpired(10'000))
                return state.SkipWithError("no picture");
        }
        state.SetIterationTime(timer.nsecsElapsed() / 1e9);

        QCoreApplication::processEvents();
        timer.restart();
        player->stop();
        heldNs += timer.nsecsElapsed();
        if (!tv::waitForState("window.picture", noPicture))
            return state.SkipWithError("the picture stays");
    }
    state.counters["interface held ms"] = heldNs / 1e6 / state.iterations();
}

} // namespace

int main(int argc, char **argv)
{
    QCoreApplication application(argc, argv);
    benchmark::Initialize(&argc, argv);
    for (const char *film : {"mpeg2-ac3.ts", "h264-aac.ts", "h264-aac.mp4", "h264-flac.mkv", "h264-mp3.avi"})
        benchmark::RegisterBenchmark(film, firstPicture, film)
            ->UseManualTime()
            ->Iterations(20)
            ->Unit(benchmark::kMillisecond);
    const Server server({"-now"});
    benchmark::RunSpecifiedBenchmarks();
}
