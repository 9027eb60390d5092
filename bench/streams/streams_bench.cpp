// Streams that a phone asks the whole running box to play.

#include "../reference.h"

#include <media.h>
#include <phone/phone.h>
#include <streamserver.h>
#include <television.h>

#include <QCoreApplication>
#include <QElapsedTimer>
#include <QFileInfo>
#include <QStandardPaths>

#include <benchmark/benchmark.h>

namespace velmo::test {
namespace {

// Only sends the request. The caller has to fetch the reply with `phone.answer()` later, so that
// waiting for it is no part of the measured time.
void play(Phone &phone, const QString &url)
{
    // The URL goes into the JSON as it is, so it must not hold a quote or a backslash.
    phone.send(Phone::request("playFile", QString(R"(["%1"])").arg(url)));
}

/// From the phone's request to the picture on the board. nginx serves, so that no server waits for this
/// thread.
void firstPicture(benchmark::State &state)
{
    // At 30 frames a second, `-g 60` puts key frames at most two seconds apart.
    const QString film = media::make({"/tmp/film.ts", "8", "1280x720@30", "1", "-c:v", "libx264", "-preset",
                                      "veryfast", "-g", "60", "-b:v", "3M", "-c:a", "aac"},
                                     {"FILTERS=noise=alls=12:allf=t"});
    // This server is a temporary and ends with the statement. What is played later is
    // /tmp/hls/list.m3u8, which nginx reads from the disk.
    StreamServer().serveHls("hls", film);
    writeFile("/tmp/nginx.conf",
              "daemon off; master_process off; user root; pid /tmp/nginx.pid; events {} http {"
              "access_log off; client_body_temp_path /tmp; proxy_temp_path /tmp; fastcgi_temp_path /tmp;"
              "uwsgi_temp_path /tmp; scgi_temp_path /tmp; server { listen 8080; root /tmp; } }");
    const Program nginx({"/usr/sbin/nginx", "-e", "stderr", "-c", "/tmp/nginx.conf"});
    // Gives nginx time to open its port before the first request.
    runFor(1s);

    const QString url = "http://127.0.0.1:8080/hls/list.m3u8";
    // Taken before anything plays. Each round waits for a state that differs from this one, so
    // after "stop" the box has to come back to it, or the next round would end at once.
    const json::Value noPicture = tv::state("window.picture");
    Phone phone;
    std::vector<double> ours, theirs;
    for (auto _ : state) {
        QElapsedTimer timer;
        timer.start();
        play(phone, url);
        // The loop below sleeps in `usleep`, which runs no Qt events, so the request has to be
        // written out of the socket's buffer here.
        phone.socket().flush();
        while (tv::state("window.picture") == noPicture) {
            usleep(1000);
            if (timer.hasExpired(10'000))
                return state.SkipWithError("no picture");
        }
        ours.push_back(timer.nsecsElapsed() / 1e6);
        // The lists are in milliseconds, but the library wants seconds: 850 ms are passed on as
        // 0.85.
        state.SetIterationTime(ours.back() / 1000);
        // The reply to "playFile" is still waiting and is taken before the next call.
        phone.answer();
        phone.call("stop");
        runFor(1s);
        // mpv runs only after the box has stopped, so the two don't compete. Where it isn't
        // installed, `theirs` stays empty.
        if (!QStandardPaths::findExecutable("mpv").isEmpty())
            theirs.push_back(mpvFirstPicture(url));
    }
    state.counters["median ms"] = median(ours);
    state.counters["mpv ms"] = median(theirs);
}

/// In milliseconds.
double silenceBefore(const media::Sound &sound)
{
    // Only the left channel is looked at. At a rate of 48000, a first loud sample at index 2400
    // means 50 ms. A recording with none counts as silent for its whole length.
    const auto first = std::find_if(sound.left.begin(), sound.left.end(),
                                    [](float sample) { return std::abs(sample) > 0.01; });
    return 1e3 * double(first - sound.left.begin()) / media::Sound::rate;
}

/// From its request to its sound, which goes to a file at the pace of a sound card.
double mpvFirstSound(StreamServer &station, const QString &path)
{
    const QString card = "/tmp/card.raw";
    // A file left from the round before would look like sound that has already begun.
    QFile::remove(card);
    const int before = station.count(path);
    const Program mpv({"mpv", "--no-config", "--vo=null", "--ao=sdl", "--audio-format=s16",
                       "--audio-samplerate=48000", "--audio-channels=stereo", station.url(path)},
                      {"SDL_AUDIODRIVER=disk", "SDL_DISKAUDIOFILE=" + card});
    QElapsedTimer timer;
    // The clock starts when mpv's request reaches the station, so the start of the program itself
    // isn't counted. A wait that fails makes the result 0.
    if (!waitUntil([&] { return station.count(path) > before; }))
        return 0;
    timer.start();
    if (!waitUntil([&] { return QFileInfo(card).size() > 0; }))
        return 0;
    const double begun = timer.nsecsElapsed() / 1e6;
    media::Sound sound;
    // Reads the whole file again at each try, and `sound` keeps the last reading. If the first
    // bytes came after 120 ms and hold 50 ms of silence, the sound began after 170 ms.
    const bool sounds = waitUntil([&] { return !(sound = media::Sound::from(readFile(card))).isSilent(); });
    return sounds ? begun + silenceBefore(sound) : 0;
}

/// From the phone's request for a radio station to its sound. It is joined in the middle of a frame, and
/// sends four seconds at once, as Icecast does.
void firstSound(benchmark::State &state)
{
    StreamServer station;
    const QByteArray song = readFile(media::path("song.mp3"));
    // Bursts of 65536 bytes every four seconds come to about 131 kbit/s.
    const QString url =
        station.serve("/radio", song.mid(song.size() / 3),
                      Manner().withoutLength().header("Content-Type: audio/mpeg").inBursts(64 << 10, 4s));
    Phone phone;
    std::vector<double> ours, theirs;
    for (auto _ : state) {
        // Starts before the request, so that no sound can be missed, and anew in each round, so
        // that the sound of the last one isn't in it.
        const media::Recorder recorder;
        const auto asked = std::chrono::steady_clock::now();
        play(phone, url);
        if (!waitUntil([&] { return !recorder.soFar().isSilent(); }))
            return state.SkipWithError("no sound");
        const media::Sound sound = recorder.soFar();
        // The silence is counted from the start of the recording, so the time until the request is
        // taken off: 900 ms of silence with a request after 20 ms gives 880 ms.
        ours.push_back(silenceBefore(sound) - (asked - sound.start) / 1.0ms);
        state.SetIterationTime(ours.back() / 1000);
        phone.answer();
        phone.call("stop");
        runFor(1s);
        if (!QStandardPaths::findExecutable("mpv").isEmpty())
            theirs.push_back(mpvFirstSound(station, "/radio"));
    }
    state.counters["median ms"] = median(ours);
    state.counters["mpv ms"] = median(theirs);
}

/// The server sends 3.6 seconds of film at once, every three seconds. Times how long nine seconds take to
/// play.
void bursts(benchmark::State &state, const QString &path, const Manner &manner)
{
    StreamServer web;
    const QByteArray film = readFile(media::path("mpeg2-ac3.ts"));
    // Multiplied before it is divided, since 3 / 10 alone would be 0 in whole numbers.
    web.serve("/film.ts", film, manner.inBursts(film.size() * 3 / 10, 3s));
    // The list's only segment is the same film.ts, so both paths end at the same slow answer.
    web.serve("/list.m3u8", "#EXTM3U\n#EXT-X-TARGETDURATION:12\n#EXTINF:12,\nfilm.ts\n#EXT-X-ENDLIST\n");
    Phone phone;
    const auto position = [&] { return phone.call("getTime").toMap()["time"].toInt(); };
    for (auto _ : state) {
        play(phone, web.url(path));
        phone.answer();
        // Until it is open, the box still tells the position of the round before.
        int from = 0;
        // More than 200 shows that the film is moving. Less than 2000 rules out the old position,
        // which is beyond 9000 after a full round.
        if (!waitUntil([&] { return (from = position()) > 200 && from < 2000; }))
            return state.SkipWithError("it doesn't play");
        QElapsedTimer timer;
        timer.start();
        qint64 lastMove = 0, longestStand = 0;
        // Ends after nine seconds of film or thirty on the clock, whichever comes first. `last`
        // moves on inside the body; the step of the loop only waits.
        for (int last = from; last < from + 9000 && !timer.hasExpired(30'000); runFor(10ms)) {
            const int now = position();
            // Measured before `lastMove` is renewed, so that the round in which the position moves
            // again still counts the whole stand.
            longestStand = qMax(longestStand, timer.elapsed() - lastMove);
            if (std::exchange(last, now) != now)
                lastMove = timer.elapsed();
        }
        // Smooth play takes about 9 seconds; what is above that was spent standing still.
        state.SetIterationTime(double(timer.elapsed()) / 1e3);
        // The player reports its position every 100 ms.
        state.counters["longest stand ms"] = double(longestStand);
        phone.call("stop");
    }
}

// With manual time only what `SetIterationTime` is given counts, which leaves out stopping, the
// pauses and mpv's turn.
BENCHMARK(firstPicture)->UseManualTime()->Iterations(15)->Unit(benchmark::kMillisecond);
BENCHMARK(firstSound)->UseManualTime()->Iterations(15)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(bursts, hls, "/list.m3u8", Manner())
    ->UseManualTime()
    ->Iterations(1)
    ->Unit(benchmark::kSecond);
BENCHMARK_CAPTURE(bursts, file, "/film.ts", Manner())
    ->UseManualTime()
    ->Iterations(1)
    ->Unit(benchmark::kSecond);
// Differs from `file` only in that the server states no length.
BENCHMARK_CAPTURE(bursts, live, "/film.ts", Manner().withoutLength())
    ->UseManualTime()
    ->Iterations(1)
    ->Unit(benchmark::kSecond);

} // namespace
} // namespace velmo::test

// Starts the whole box once for all benchmarks. The settings are written before the init script
// runs, so that they are there when its programs start, and the box then gets four seconds to come
// up.
int main(int argc, char **argv)
{
    using namespace velmo::test;
    benchmark::Initialize(&argc, argv);
    const QCoreApplication application(argc, argv);
    writeFile("/.velmo/settings2.json", R"({"ftuInitialState": 5})");
    run({"/etc/init.d/rcS"});
    runFor(4s);
    benchmark::RunSpecifiedBenchmarks();
}
