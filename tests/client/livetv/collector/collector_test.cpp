#include "livetv/collector/livetveitmonitor.h"
#include "livetv/control/servicelist.h"
#include "livetv/guide/livetvdatabase.h"
#include "livetv/tuner/tvtuner.h"
#include "livetv/tuner/tvtunerservicebrcm.h"

#include <clienttest.h>
#include <onair.h>
#include <tuners.h>

#include <QDateTime>
#include <QSqlQuery>

namespace velmo::test {
namespace {

using namespace testing;

/// A channel whose two shows of that length take turns, the first one beginning at midnight UTC.
QJsonObject channel(const QString &number, int minutes = 180)
{
    return onair::channel(
        number, "NAME",
        {{"shows", QJsonArray{onair::show("Día " + number, minutes, "About " + number, "TV-PG"),
                              onair::show("Other", minutes, "Else")}}});
}

class Collector : public Test {
protected:
    Collector()
    {
        tuner.setModulation(TVTunerModulation::ModulationVSB);
        tuner.start();
        database.setDatabaseName(LiveTvDatabase::instance()->getDBPath());
        database.open();
        QObject::connect(&collector, &LiveTVEITMonitor::programsAdded, &tuner, [this] { ++signalled; });
        collector.start();
    }

    ~Collector() override
    {
        collector.close();
        tuner.stop();
    }

    void collect(const QList<QJsonObject> &stations, const QList<int> &frequencies)
    {
        onair::broadcast(stations);
        QVariantList records;
        for (const int mhz : frequencies)
            records << QVariantMap{{"frequency", mhz * 1000000}, {"service_name", "NAME"}};
        services.rebuild(records);
        collector.startScanning();
    }

    QStringList select(const QString &statement)
    {
        QStringList rows;
        for (QSqlQuery query(statement, database); query.next();)
            rows << query.value(0).toString();
        return rows;
    }

    QStringList channelsStored() { return select("SELECT DISTINCT channel_id FROM events ORDER BY 1"); }

    FakeTunerHost host;
    TVTuner tuner{host,
                  std::make_unique<TVTunerServiceBrcm>(1, host, *Application::instance()->localSettings())};
    ServiceList services;
    LiveTVEITMonitor collector{&tuner, services};
    QSqlDatabase database = QSqlDatabase::addDatabase("QSQLITE", "test");
    int signalled = 0;
};

TEST_F(Collector, StoresEachStationsProgrammesAtTheirTimesWhateverTheOthersDo)
{
    collect(
        {onair::station(533, {channel("7.1"), channel("107.10")}, {{"gpsOffset", 0}, {"eventTables", 64}}),
         onair::station(545, {channel("8.1")}, onair::fault("vct", "crc")),
         onair::station(551, {channel("9.1")}, {{"gpsOffset", 14}})},
        {533, 539, 545, 551});
    ASSERT_TRUE(waitUntil([&] { return signalled >= 3 && channelsStored().contains("9.1"); }));

    EXPECT_THAT(
        select("SELECT DISTINCT channel_id || '|' || title || '|' || synopsis || '|' || rating || '|' || "
               "(start % 21600) || '|' || (end - start) FROM events WHERE title != 'Other' ORDER BY 1"),
        ElementsAre("107.10|Día 107.10|About 107.10|TV-PG|0|10800", "7.1|Día 7.1|About 7.1|TV-PG|0|10800",
                    "9.1|Día 9.1|About 9.1|TV-PG|0|10800"));
    const qint64 last = select("SELECT max(start) FROM events").value(0).toLongLong();
    EXPECT_THAT(last - QDateTime::currentSecsSinceEpoch(), AllOf(Gt(8 * 3600), Le(12 * 3600)));
}

TEST_F(Collector, GoesOnInTheNextPassWhereAChannelHadTooManyProgrammes)
{
    collect({onair::station(533, {channel("7.1", 20)})}, {533});
    const qint64 goal = QDateTime::currentSecsSinceEpoch() + 11 * 3600;
    ASSERT_TRUE(
        waitUntil([&] { return select("SELECT max(end) FROM events").value(0).toLongLong() > goal; }));
    EXPECT_THAT(select("SELECT max(end) - min(start) - sum(end - start) FROM events"), ElementsAre("0"))
        << "no gap";
    EXPECT_THAT(select("SELECT DISTINCT synopsis FROM events"), UnorderedElementsAre("About 7.1", "Else"));
}

TEST_F(Collector, LeavesTheTunerAloneOnceStoppedAndWhileItRecords)
{
    collect({onair::station(533, {channel("7.1")}, onair::fault("stt", "silent")),
             onair::station(539, {channel("9.1")})},
            {533, 539});
    for (int round = 0; round < 50; ++round) {
        collector.startScanning();
        runFor(round % 10 * 15ms);
        collector.stopScanning();
    }
    tuner.tune(545000000);
    runFor(1200ms);
    tuner.setRecording(true);
    collector.startScanning();
    runFor(1200ms);
    EXPECT_EQ(tuner.frequency(), 545000000u);
    EXPECT_THAT(channelsStored(), IsEmpty());

    tuner.setRecording(false);
    EXPECT_TRUE(waitUntil([&] { return channelsStored() == QStringList{"9.1"}; }));
}

} // namespace
} // namespace velmo::test
