// The guide with 100 channels and 14 days, 67,200 programmes, while a channel of the default air plays. This
// program is `client` itself, so that it can store rows as the collector does and count the frames drawn.
// RESOLUTION=1 in the environment makes it 1080p instead of 720p. `store` needs the program sqlite3.

#include "application.h"
#include "livetv/guide/livetvdatabase.h"
#include "livetv/guide/livetvservercomm.h"
#include "video/mediaplayermanager.h"

#include <basekit/wallclock.h>
#include <inside.h>
#include <television.h>

#include <benchmark/benchmark.h>

#include <future>
#include <unistd.h>

namespace velmo::test {
namespace {

// Counted in half hours: a batch is 8 hours, and a fortnight is 672, which makes 42 batches for
// each channel.
constexpr int channelCount = 100, batch = 16;
constexpr quint32 halfHour = 1800, perDay = 48, perFortnight = 14 * perDay;

using Events = QVector<LiveTvDatabase::Event>;

// Four subchannels to a major number: 0 is "4.1", 3 is "4.4", 99 is "28.4". The settings and the
// stored programmes both take their ids from here, so that they match.
QString channelId(int number)
{
    return QString("%1.%2").arg(4 + number / 4).arg(1 + number % 4);
}

/// The collector's batches for all channels, for so many half hours from the one numbered `first`.
void forEachBatch(quint32 first, quint32 count,
                  const std::function<void(const QString &, const Events &)> &take)
{
    // Fixed at the first call, so that later calls continue the same timetable even after `week`
    // has moved the clock. A time of 10,000 s gives 9,000 + 1.
    static const auto origin = quint32(WallClock::secsSinceEpoch()) / halfHour * halfHour + 1;
    const QString synopsis = QString("A description of the length that stations send. ").repeated(4);
    // Goes through all channels before the next batch. A count that is no multiple of `batch` is
    // rounded up to whole batches.
    for (quint32 slot = first; slot < first + count; slot += batch) {
        for (int channel = 0; channel < channelCount; ++channel) {
            Events events;
            for (quint32 id = slot; id < slot + batch; ++id) {
                const QString title = QString("Programme %1 of channel %2").arg(id).arg(channel);
                events.append({origin + id * halfHour, halfHour, id, title, synopsis, "TV-PG"});
            }
            take(channelId(channel), events);
        }
    }
}

// The rows go in before the signal, so that whoever follows it can find them. This also runs on
// the thread of Collector.
void collect(const QString &channel, const Events &events)
{
    LiveTvDatabase::instance()->addPrograms(channel, events);
    Application::instance()->liveTvServerCommAgent()->sendNewDataSignal();
}

// Asks for 13 days although it stores 14, so that the time passing during a run doesn't cause a
// second filling. An empty database counts as ending at 0 and is filled.
void fillOnce()
{
    if (LiveTvDatabase::instance()->lastEnd().value_or(0) < WallClock::secsSinceEpoch() + 13 * 86400)
        secondsAside([] { forEachBatch(0, perFortnight, collect); });
}

// Home comes first, so that Escape leads to live TV from whichever screen the last round ended on.
void showLiveTv()
{
    press(Qt::Key_Home);
    runFor(300ms);
    press(Qt::Key_Escape);
    runFor(700ms);
}

/// A hundred batches a second, far more than any broadcast brings.
class Collector {
public:
    // Only asks the thread to stop. The members then go in reverse order: m_work's destructor
    // waits for the thread, which still reads m_stop, so m_stop must be declared first. The round
    // under way is finished, at least a second for 100 channels.
    ~Collector() { m_stop = true; }

private:
    // Starts where fillOnce ends and is shared by successive collectors, so that each goes on with
    // new programmes. It is not locked, so there may be only one collector at a time.
    static inline quint32 next = perFortnight;
    std::atomic<bool> m_stop{false};
    std::future<void> m_work = std::async(std::launch::async, [this] {
        for (; !m_stop; next += batch) {
            forEachBatch(next, batch, [](const QString &channel, const Events &events) {
                collect(channel, events);
                usleep(10'000);
            });
        }
    });
};

void store(benchmark::State &state)
{
    // The reference gets the schema of the client's own database, and below the same events, with
    // a transaction for each batch.
    QByteArray script = "PRAGMA journal_mode = WAL; PRAGMA synchronous = NORMAL;\n" +
                        run({"sqlite3", LiveTvDatabase::instance()->getDBPath(), ".schema"}).output.toUtf8();
    forEachBatch(0, perFortnight, [&](const QString &channel, const Events &events) {
        script += "BEGIN;\n";
        for (const LiveTvDatabase::Event &event : events) {
            // The numbers are made strings so that one arg call replaces all places at once; a
            // percent sign in a title could not be taken for a place.
            script += QString("INSERT INTO events VALUES ('%1%2', %3, %4, '%2', '%5', '%6', '%7');\n")
                          .arg(QString::number(event.eventId), channel, QString::number(event.start),
                               QString::number(event.start + event.duration), event.title, event.synopsis,
                               event.rating)
                          .toUtf8();
        }
        script += "COMMIT;\n";
    });
    writeFile("/tmp/rows.sql", script);

    for (auto _ : state) {
        const double reference = secondsAside([&] {
            if (system("sqlite3 /.velmo/reference.sqlite < /tmp/rows.sql > /dev/null") != 0)
                state.SkipWithError("sqlite3 has failed");
        });
        // Making the events is part of this time, whereas the script for sqlite3 was written
        // before its clock started.
        const double ours = secondsAside([] { forEachBatch(0, perFortnight, collect); });
        state.SetIterationTime(ours);
        state.counters["sqlite3 s"] = reference;
        state.counters["ratio"] = ours / reference;
    }
}

/// From the remote's key to the board's next picture after the guide was drawn. Screenshots would slow it
/// down, so there is only one, afterwards, in which the first row must have its frame.
void open(benchmark::State &state)
{
    fillOnce();
    // With the argument 1 a collector writes throughout the benchmark; with 0 the pointer stays
    // null.
    const auto collector = state.range() ? std::make_unique<Collector>() : nullptr;
    const auto compositions = [] { return tv::state("compositor.compositions").asInt(); };
    double worst = 0, processor = 0;
    for (auto _ : state) {
        showLiveTv();
        FrameCounter counter;
        // Subtracted before and added after, so that the sum holds only the stretches between key
        // and picture, without showLiveTv and the screenshot.
        processor -= processorSeconds();
        const double seconds = secondsAside([&] {
            tv::press("Left");
            while (counter.answers == 0)
                usleep(500);
            for (const int before = compositions(); compositions() == before;)
                usleep(500);
        });
        processor += processorSeconds();
        state.SetIterationTime(seconds);
        worst = std::max(worst, seconds);

        const QImage picture = tv::screenshot();
        // The point is given for a width of 1920; at 1280 it becomes (373, 304). Multiplying
        // before dividing keeps the scale from being cut to 0.
        if (picture.pixelColor(QPoint(560, 456) * picture.width() / 1920).blue() < 200)
            state.SkipWithError("the guide was not in that picture");
    }
    state.counters["worst ms"] = 1000 * worst;
    state.counters["processor ms"] = 1000 * processor / double(state.iterations());
}

/// Keys come so quickly that the grid never rests.
void scroll(benchmark::State &state, Qt::Key key)
{
    fillOnce();
    const auto collector = state.range() ? std::make_unique<Collector>() : nullptr;
    showLiveTv();
    press(Qt::Key_Left);
    // Gets the selection to the edge first, so that each key measured moves the grid and not just
    // the selection.
    for (int toTheEdge = 0; toTheEdge < 6; ++toTheEdge)
        press(key);
    runFor(500ms);

    // Made after the grid has settled, and not reset between rounds, so the figures hold for the
    // single iteration that is registered.
    FrameCounter counter;
    for (auto _ : state) {
        const double before = processorSeconds();
        const double seconds = secondsAside([key] {
            for (int step = 0; step < 90; ++step, usleep(90'000))
                press(key);
        });
        state.counters["frames/s"] = counter.frames / seconds;
        state.counters["processor ms/frame"] = 1000 * (processorSeconds() - before) / counter.frames;
    }
}

// The second field of statm is the resident pages: 50,000 pages of 4096 bytes are 204.8 MB.
double residentMegabytes()
{
    return readFile("/proc/self/statm").split(' ').value(1).toDouble() * double(getpagesize()) / 1e6;
}

/// Half hour by half hour: the clock moves on, the guide grows at its far end and is cleaned up at the near
/// one, and the viewer looks at the home screen, at live TV and at the guide.
void week(benchmark::State &state)
{
    fillOnce();
    const QDateTime start = WallClock::now();
    for (auto _ : state) {
        for (quint32 slot = 1; slot <= 7 * perDay; ++slot) {
            // Reckoned from the fixed start, so that the time the keys take doesn't add up over
            // the 336 steps.
            WallClock::replace(start.addSecs(slot * halfHour));
            secondsAside([slot] {
                // Every 8 hours, the batch that keeps the guide 14 days long: step 16 adds half
                // hours 672 to 687, step 32 those from 688.
                if (slot % batch == 0) {
                    forEachBatch(perFortnight + slot - batch, batch, collect);
                    LiveTvDatabase::instance()->deleteOldEntries();
                }
                for (const Qt::Key key :
                     {Qt::Key_Home, Qt::Key_Escape, Qt::Key_Left, Qt::Key_Down, Qt::Key_Right}) {
                    press(key);
                    usleep(50'000);
                }
            });
            // A day is three batches, so old entries have just been deleted whenever memory is
            // read.
            if (slot % perDay == 0)
                state.counters["MB day " + std::to_string(slot / perDay)] = residentMegabytes();
        }
    }
}

BENCHMARK(store)->Iterations(1)->UseManualTime()->Unit(benchmark::kSecond);
BENCHMARK(open)->ArgName("writing")->DenseRange(0, 1)->Iterations(10)->UseManualTime()->Unit(
    benchmark::kMillisecond);
BENCHMARK_CAPTURE(scroll, down, Qt::Key_Down)
    ->ArgName("writing")
    ->DenseRange(0, 1)
    ->Iterations(1)
    ->Unit(benchmark::kSecond);
BENCHMARK_CAPTURE(scroll, right, Qt::Key_Right)
    ->ArgName("writing")
    ->DenseRange(0, 1)
    ->Iterations(1)
    ->Unit(benchmark::kSecond);
// Stays last, because it leaves the clock a week ahead.
BENCHMARK(week)->Iterations(1)->Unit(benchmark::kSecond);

void writeSettings(const QByteArray &resolution)
{
    QByteArrayList channels;
    for (int number = 0; number < channelCount; ++number) {
        // The channels differ only in their virtual id; frequency and program are the same for
        // all.
        channels << R"({"service_name": "KVEL-DT", "frequency": "189000000", "program_id": "1", )"
                    R"("virtual_channel_id": ")" +
                        channelId(number).toUtf8() + "\"}";
    }
    writeFile("/.velmo/devicesettings.json",
              R"({"livetv": {"modulation": "8VSB"}, "channels": [)" + channels.join(',') + "]}");
    writeFile("/.velmo/settings2.json", R"({"ftuInitialState": 5, "resolution": )" + resolution + "}");
}

} // namespace
} // namespace velmo::test

int main(int argc, char **argv)
{
    using namespace velmo;
    benchmark::Initialize(&argc, argv);
    // Unset or not a number gives 0, which is 720p. The settings must be written before the client
    // starts.
    const QByteArray resolution = QByteArray::number(qEnvironmentVariableIntValue("RESOLUTION"));
    test::writeSettings(resolution);
    const test::InsideClient client(argv[0], {"-res", resolution});
    if (!test::waitUntil([] { return Application::instance()->mediaPlayerManager()->playing(); }))
        return 1;
    benchmark::RunSpecifiedBenchmarks();
}
