/// How long a viewer waits for a channel scan, and what reading the tables costs.

#include "livetv/tuner/tables/tabledecoder.h"

#include <onair.h>
#include <sections.h>
#include <support/logcapture.h>
#include <tuners.h>

#include <QCoreApplication>

#include <benchmark/benchmark.h>

using namespace velmo;
using namespace velmo::test;

namespace {

/// The 68 broadcast frequencies, four of them with a station of three channels.
void fullScan(benchmark::State &state)
{
    int argc = 0;
    const QCoreApplication application(argc, nullptr);
    QList<QJsonObject> stations;
    // Dividing whole numbers drops the last digit, so 177 MHz gives the channels 17.1, 17.2 and
    // 17.3. Four stations of three make the twelve channels that each scan has to find.
    for (const int mhz : {177, 533, 605, 695}) {
        const auto channel = [mhz](int minor) {
            return onair::channel(QString("%1.%2").arg(mhz / 10).arg(minor), "TV");
        };
        stations << onair::station(mhz, {channel(1), channel(2), channel(3)});
    }
    onair::broadcast(stations);

    Tuners tuners;
    const LogCapture log(LOG_LEVEL_INFO);
    for (auto _ : state) {
        if (tuners.scanChannels().size() != 12)
            return state.SkipWithError("channels are missing");
    }
    // The log lives through all iterations, so its counts are totals. The average flag divides
    // them by the iterations: ten lines over five scans are reported as 2.
    const auto perScan = [](int count) {
        return benchmark::Counter(count, benchmark::Counter::kAvgIterations);
    };
    for (const std::string tuner : {"tuner 0", "tuner 1"}) {
        const QString name = QString::fromStdString(tuner);
        // Failure and success are added up, which gives the locks that this tuner tried per scan.
        // Both are found by their text, so the words must match the log letter for letter.
        state.counters[tuner] =
            perScan(log.count(name + " failed to lock") + log.count(name + " succesfully"));
    }
    state.counters["lock waits run out"] = perScan(log.count("timeout waiting for lock status"));
}
BENCHMARK(fullScan)->Unit(benchmark::kMillisecond)->UseRealTime()->Iterations(5);

/// A station of eight programmes, from its packets to its records, with new decoders as in a scan.
void readTables(benchmark::State &state)
{
    constexpr int programmes = 8;
    struct Table {
        TableDecoder::Table kind;
        int program;
        QList<QByteArray> packets;
    };
    QList<Table> tables;
    // The 08 is the table's channel count and has to change along with `programmes`.
    QByteArray pat, vct = "00 08";
    for (int i = 1; i <= programmes; ++i) {
        // One entry of the PAT: i = 3 gives "0003 e030", programme 3 with its PMT on PID 0x30. The
        // single hex digit holds only up to 15 programmes.
        pat += QString::asprintf("%04x e0%x0", i, i).toLatin1();
        vct += vctChannel("WAAA", 7, i, i, i);
        const QByteArray streams = "02 e031 f000  81 e034 f006 0a04 656e6700  81 e035 f006 0a04 73706100";
        tables << Table{TableDecoder::Pmt, i, packets({section(0x02, i, "e031 f000" + streams)})};
    }
    tables.prepend({TableDecoder::Pat, 0, packets({section(0x00, 1, pat)})});
    tables.append({TableDecoder::Vct, 0, packets({section(0xC8, 1, vct + "fc00")})});

    for (auto _ : state) {
        NotingService service;
        for (const Table &table : tables) {
            TableDecoder decoder(service, table.kind, uint(table.program));
            for (const QByteArray &packet : table.packets)
                decoder.push(reinterpret_cast<const uint8_t *>(packet.constData()));
        }
        // One PAT, eight PMTs and one VCT make ten tables. The service is new in each round, so
        // its count starts afresh.
        if (service.scannedPids.size() != tables.size())
            return state.SkipWithError("tables are missing");
    }
}
BENCHMARK(readTables)->Unit(benchmark::kMicrosecond);

} // namespace
