/*
 * Checks the simulated air at the level of transport packets. onair::command and onair::broadcast
 * change which stations there are, and the tests then read the first of them through
 * air::Multiplex in slices of 10 ms, or record it to a file for ffprobe. From the packets they
 * judge clocks, counters, the intervals between tables and the effect of faults. Time is a number
 * passed to the multiplex, so half a minute of air need not take half a minute.
 */
#include "media.h"
#include "onair.h"

#include <air/multiplex.h>
#include <transport/section.h>

#include <QJsonArray>
#include <QJsonDocument>
#include <QProcess>

#include <set>

namespace velmo::test {
namespace {

using namespace testing;
using namespace transport;

// The empty command answers with the stations as JSON, so this sees what a user of the commands
// would see, in the order of the answer.
QList<int> frequenciesListed()
{
    QList<int> listed;
    const QJsonArray stations = QJsonDocument::fromJson(onair::command({}).toUtf8()).array();
    for (const QJsonValue &station : stations)
        listed << station["mhz"].toInt();
    return listed;
}

/// Shows `look` what the first station sends, with the time of each packet.
void receive(air::Time from, air::Time length, const std::function<void(Packet, air::Time)> &look)
{
    // Takes the front of the list, so at least one station must be on the air. Each call begins
    // with a new Multiplex and carries no state over from the last.
    air::Multiplex multiplex(air::stations()->front());
    for (air::Time time = from; time < from + length; time += 10ms) {
        Bytes packets;
        multiplex.read(time, time + 10ms, packets);
        // Steps by whole packets, which requires that a read never ends within one.
        for (size_t at = 0; at < packets.size(); at += packetSize)
            look({&packets[at]}, time);
    }
}

/// When sections with a right CRC came, by their PID and table id.
std::map<std::pair<unsigned, int>, std::vector<air::Time>> receiveTables(air::Time length = 2s)
{
    // One gatherer for each PID, since a section may span several packets and those of other PIDs
    // come in between.
    std::map<unsigned, SectionGatherer> gatherers;
    std::map<std::pair<unsigned, int>, std::vector<air::Time>> tables;
    receive(air::now(), length, [&](Packet packet, air::Time time) {
        gatherers[packet.pid()].take(packet, [&](const uint8_t *data, size_t size) {
            // A section that does not parse leaves no entry, so a table that is sent damaged looks
            // here like one that is not sent.
            if (Section::parse(data, size))
                tables[{packet.pid(), data[0]}].push_back(time);
        });
    });
    return tables;
}

/// The times of a track's packets, in seconds, as ffprobe reads them.
std::vector<double> probeTimes(const QString &file, const QString &track)
{
    QProcess probe;
    probe.start("ffprobe", {"-v", "fatal", "-select_streams", track, "-show_entries", "packet=dts_time",
                            "-of", "default=nw=1:nk=1", file});
    probe.waitForFinished(-1);
    std::vector<double> times;
    // Without output the split still gives one empty line, which becomes a single 0. Callers must
    // therefore check the number of times before they trust the distances.
    for (const QByteArray &line : probe.readAll().trimmed().split('\n'))
        times.push_back(line.toDouble());
    return times;
}

/// mpeg2-ac3.ts, but in its second half the picture, which carries the clock, has another PID.
QString movedClock()
{
    QByteArray film = readFile(media::path("mpeg2-ac3.ts"));
    const auto packetAt = [&](qsizetype at) { return Packet{reinterpret_cast<uint8_t *>(film.data()) + at}; };
    qsizetype first = 0;
    // Relies on the film having a clock somewhere, as the loop has no other end.
    while (!packetAt(first).pcr())
        first += packetSize;
    const unsigned clock = packetAt(first).pid();
    // Dividing before multiplying lands on the start of a packet: of 11 packets, the changed half
    // begins at packet 5.
    for (qsizetype at = film.size() / packetSize / 2 * packetSize; at < film.size(); at += packetSize) {
        if (packetAt(at).pid() == clock)
            film.data()[at + 2] ^= char(0x80);
    }
    writeFile("/tmp/moved.ts", film);
    return "/tmp/moved.ts";
}

TEST(Air, IsChangedByCommands)
{
    EXPECT_THAT(frequenciesListed(), SizeIs(Ge(4)));
    onair::command("clear");
    EXPECT_THAT(*air::stations(), IsEmpty());

    const QString film = media::path("4x3.ts");
    // 533 is added twice but must be listed once, so adding a station again replaces it.
    for (const char *mhz : {"533", "539", "533"})
        onair::command(QString("add %1 %2").arg(mhz, film));
    onair::command("level 533 -71.5");
    onair::command("off 539");
    // A station that is off leaves both lists but is not forgotten: "on" brings it back without
    // naming its film again.
    EXPECT_THAT(frequenciesListed(), ElementsAre(533));
    EXPECT_THAT(*air::stations(), ElementsAre(Field(&air::Station::level, -71.5)));
    onair::command("on 539");
    EXPECT_THAT(frequenciesListed(), UnorderedElementsAre(533, 539));

    writeFile("/tmp/wrong.json", R"([{"mhz": 533, "channels": [{"number": "seven"}]}])");
    // Each is wrong in its own way: a missing file, a file that is no film, a frequency that does
    // not exist, a station that was never added, a level that is no number, a missing argument.
    // The list is compared afterwards, because a refused load must not have cleared the air first.
    const QString refused[] = {"add 545 /tmp/none.ts", "add 545 /etc/passwd", "add 5 " + film,
                               "level 545 -50",        "level 533 loud",      "off",
                               "record 533 0 /x",      "load /tmp/wrong.json"};
    for (const QString &words : refused)
        EXPECT_ANY_THROW(onair::command(words)) << qPrintable(words);
    EXPECT_THAT(frequenciesListed(), UnorderedElementsAre(533, 539));

    onair::command("reset");
    EXPECT_THAT(frequenciesListed(), SizeIs(Ge(4)));
}

TEST(Air, TheDefaultFilmsGoRoundWithoutASeam)
{
    onair::command("record 189 34 /tmp/recorded.ts");
    for (const auto &[track, step] : {std::pair("v:0", 1 / 30.0), {"v:1", 1 / 30.0}, {"a:1", 0.032}}) {
        const std::vector<double> times = probeTimes("/tmp/recorded.ts", track);
        // The bound is 990 packets for a step of 1/30 s and 1031 for 0.032 s, so a recording that
        // is empty or breaks off cannot pass for want of distances to compare.
        ASSERT_GT(times.size(), 33 / step) << track;
        for (size_t i = 1; i < times.size(); ++i)
            ASSERT_NEAR(times[i] - times[i - 1], step, 0.0001) << track << " at " << i;
    }
}

TEST(Air, ClocksAndCountersGoOnOverTheEndOfAFileAndTheWrapOfTheStamps)
{
    // A station that is put together from channels, one that replays a recording, and one whose
    // recording moves its clock to another PID halfway.
    const QJsonObject stations[] = {onair::station(533, {onair::channel("7.1", "WAAA")}),
                                    onair::station(533, {}, {{"recording", media::path("mpeg2-ac3.ts")}}),
                                    onair::station(533, {}, {{"recording", movedClock()}})};
    for (const QJsonObject &station : stations) {
        onair::broadcast({station});
        std::map<unsigned, unsigned> counters;
        int clocks = 0;
        // Begins 20 s before the stamps wrap and ends 10 s after, so each station crosses the
        // wrap.
        receive(stampWrap - 20s, 30s, [&](Packet packet, air::Time time) {
            if (const auto pcr = packet.pcr()) {
                // The time runs on past the wrap while the PCR starts again at 0. Adding two wraps
                // keeps the sum positive before the remainder is taken: a PCR of 5 ms at exactly
                // stampWrap gives 5 ms. A PCR that lags behind the time comes out as almost a
                // whole wrap and fails.
                ASSERT_LE((*pcr - time + 2 * stampWrap) % stampWrap, 50ms) << "the PCR shows the air's time";
                ++clocks;
            }
            // The counter goes up only with packets that have a payload, and the first packet of a
            // PID has nothing to be compared with.
            if (counters.count(packet.pid()) && packet.hasPayload()) {
                ASSERT_EQ(packet.counter(), (counters[packet.pid()] + 1) % 16) << "PID " << packet.pid();
            }
            counters[packet.pid()] = packet.counter();
        });
        // At least ten a second on average. Without this a station that sends no clock would pass.
        EXPECT_GT(clocks, 300);
    }
}

TEST(Air, RepeatsItsTablesAsABroadcasterMustAndLaterHoursAsSeldomAsMostDo)
{
    onair::broadcast({onair::station(
        533, {onair::channel("7.1", "WAAA", {{"shows", QJsonArray{onair::show("News", 30, "Today's.")}}})})});
    // Long enough for a table that may take 10 s to come twice. The map is not const because the
    // lookup below adds an empty list for a missing table, which the check for two times then
    // reports.
    auto tables = receiveTables(22s);
    const struct {
        unsigned pid;
        int id;
        air::Time interval;
    } rules[] = {{patPid, 0x00, 100ms},  {0x30, 0x02, 400ms}, {psipPid, 0xC7, 150ms},
                 {psipPid, 0xC8, 400ms}, {psipPid, 0xCD, 1s}, {0x1D00, 0xCB, 500ms},
                 {0x1D01, 0xCB, 3s},     {0x1E03, 0xCC, 4s},  {0x1D04, 0xCB, 10s}};
    for (const auto &[pid, id, interval] : rules) {
        const std::vector<air::Time> &times = tables[{pid, id}];
        ASSERT_GE(times.size(), 2u) << "table " << id;
        for (size_t i = 1; i < times.size(); ++i)
            EXPECT_LE(times[i] - times[i - 1], interval) << "table " << id;
    }
    // The upper limit for the later hours: at 0, 10 and 20 s a table comes three times in 22 s,
    // and a fourth would mean that it is sent too often.
    EXPECT_LE((tables[{0x1D04, 0xCB}].size()), 3u);
}

TEST(Air, FaultsSpoilWhatTheyNameAndNothingElse)
{
    // All three kinds must look alike to receiveTables, whether the table is absent, incomplete or
    // has a wrong CRC.
    for (const char *kind : {"silent", "cut", "crc"}) {
        onair::broadcast({onair::station(
            533, {onair::channel("7.1", "WAAA", onair::fault("pmt", kind)), onair::channel("7.2", "WBBB")},
            onair::fault("vct", kind))});
        const auto tables = receiveTables();
        EXPECT_FALSE(tables.count({0x30, 0x02}) || tables.count({psipPid, 0xC8})) << kind;
        // The second channel's 0x02 table and the station's 0xC7 table have no fault and must
        // still come.
        EXPECT_TRUE(tables.count({0x40, 0x02}) && tables.count({psipPid, 0xC7})) << kind;
    }

    onair::broadcast({onair::station(533, {onair::channel("7.1", "WAAA", onair::fault("video", "silent")),
                                           onair::channel("7.2", "WBBB", {{"scrambled", true}})})});
    std::set<unsigned> clear, scrambled;
    receive(air::now(), 2s, [&](Packet packet, air::Time) {
        // Keeps to the low PIDs of the two channels and the PAT, leaving out tables such as those
        // from 0x1D00 on.
        if (packet.pid() < 0x100 && packet.hasPayload())
            (packet.isScrambled() ? scrambled : clear).insert(packet.pid());
    });
    // 0x31 is missing since the first channel's video is silent. 0x40, the second channel's table,
    // stays clear although its tracks are scrambled, as a receiver must read it to find them.
    EXPECT_THAT(clear, ElementsAre(patPid, 0x30, 0x34, 0x35, 0x40));
    EXPECT_THAT(scrambled, ElementsAre(0x41, 0x44, 0x45));
}

} // namespace
} // namespace velmo::test
