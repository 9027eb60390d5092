/*
 * Runs the collecting of programmes from end to end: simulated stations broadcast, a tuner on a
 * fake host receives them, and the results are read from the guide's database through a connection
 * of the test's own. Most cases leave the tuner to the collector, which visits the stations of the
 * channel list by itself. The others close the collector and let a WatchedGuide read the station
 * that the tuner is watching. Both work in the background, so the cases poll the database or
 * collect signals until the expected state is there.
 */
#include "livetv/collector/livetveitmonitor.h"
#include "livetv/collector/watchedguide.h"
#include "livetv/control/servicelist.h"
#include "livetv/guide/livetvdatabase.h"
#include "livetv/tuner/tvtuner.h"
#include "livetv/tuner/tvtunerservicebrcm.h"

#include <basekit/wallclock.h>
#include <clienttest.h>
#include <onair.h>
#include <tuners.h>

#include <QDateTime>
#include <QSqlQuery>

#include <mutex>

namespace velmo::test {
namespace {

using namespace testing;

/// A channel with a show of that length again and again, the first one beginning at midnight UTC.
QJsonObject channel(const QString &number, int minutes = 180)
{
    // At 180 minutes a show fills 10800 seconds, so each start is a multiple of that.
    const QJsonArray shows{onair::show("Día " + number, minutes, "About " + number, "TV-PG")};
    return onair::channel(number, "NAME", {{"shows", shows}});
}

class Collector : public Test {
protected:
    Collector()
    {
        tuner.setModulation(TVTunerModulation::ModulationVSB);
        tuner.start();
        database.setDatabaseName(LiveTvDatabase::instance()->getDBPath());
        database.open();
        // With the tuner as context the counting runs on the thread the tuner belongs to, wherever
        // the signal comes from.
        QObject::connect(&collector, &LiveTVEITMonitor::programsAdded, &tuner, [this] { ++signalled; });
        collector.start();
    }

    ~Collector() override
    {
        // The collector uses the tuner, so it has to end first.
        collector.close();
        tuner.stop();
    }

    // A row of the channel list as the service list takes it, with megahertz turned into hertz:
    // 533 becomes 533000000. The source has the programme's number.
    static QVariantMap stored(const QString &number, int mhz, int program = 1, const QString &name = "NAME")
    {
        return {{"virtual_channel_id", number},
                {"frequency", mhz * 1000000},
                {"program_id", program},
                {"source_id", program},
                {"service_name", name}};
    }

    // The stations and the list have to be in place before the scan starts, as it goes by both.
    void collect(const QList<QJsonObject> &stations, const QVariantList &channels)
    {
        onair::broadcast(stations);
        services.rebuild(channels);
        collector.startScanning();
    }

    // Reading makes sense once the tuner has locked on to the station, so that is awaited first. A
    // failed lock leaves this helper but not the case.
    void watch(WatchedGuide &guide, const QString &id, int mhz)
    {
        tuner.setVirtualId(id);
        tuner.tune(mhz * 1000000);
        ASSERT_TRUE(tuner.waitForLock());
        guide.read(tuner);
    }

    // The first column of each row; a statement that fails gives an empty list.
    QStringList select(const QString &statement)
    {
        QStringList rows;
        for (QSqlQuery query(statement, database); query.next();)
            rows << query.value(0).toString();
        return rows;
    }

    // Sorted as text, which puts 107.10 before 7.1.
    QStringList channelsStored() { return select("SELECT DISTINCT channel_id FROM events ORDER BY 1"); }

    // The order matters: the tuner needs the host, and the collector needs the tuner and the
    // services. They are built from top to bottom and destroyed the other way round.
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
    // One good station with two channels, one whose channel table is damaged, and one with another
    // offset to GPS time. Nothing is broadcast at 539, where 6.1 is expected. The failing ones
    // mustn't hold up or spoil the rest.
    collect(
        {onair::station(533, {channel("7.1"), channel("107.10")}, {{"gpsOffset", 0}, {"eventTables", 64}}),
         onair::station(545, {channel("8.1")}, onair::fault("vct", "crc")),
         onair::station(551, {channel("9.1")}, {{"gpsOffset", 14}})},
        {stored("7.1", 533), stored("107.10", 533, 2), stored("6.1", 539), stored("8.1", 545),
         stored("9.1", 551)});
    // Times are stored as text; with ten digits each, they sort the same way as numbers.
    const QString far = QString::number(QDateTime::currentSecsSinceEpoch() + 8 * 3600);
    ASSERT_TRUE(waitUntil([&] {
        return select("SELECT DISTINCT channel_id FROM events WHERE start > '" + far + "'").size() == 2;
    }));
    EXPECT_GE(signalled, 3);
    // What is on now comes from all of them before the first one tells the rest.
    EXPECT_THAT(
        select("SELECT DISTINCT channel_id || '|' || title || '|' || rating || '|' || (start % 10800) "
               "|| '|' || (end - start) FROM events ORDER BY 1"),
        ElementsAre("107.10|Día 107.10|TV-PG|0|10800", "7.1|Día 7.1|TV-PG|0|10800",
                    "9.1|Día 9.1|TV-PG|0|10800"));
    EXPECT_THAT(select("SELECT DISTINCT synopsis FROM events WHERE channel_id != '9.1'"),
                UnorderedElementsAre("About 7.1", "About 107.10"));
    // 64 tables of three hours would reach 192 hours ahead, but what is stored begins no later
    // than twelve hours from now.
    const qint64 last = select("SELECT max(start) FROM events").value(0).toLongLong();
    EXPECT_THAT(last - QDateTime::currentSecsSinceEpoch(), AllOf(Gt(8 * 3600), Le(12 * 3600)));
}

TEST_F(Collector, GivesEachStoredChannelWhatItReceivesWhateverNumberTheStationUses)
{
    QList<QJsonObject> crowd;
    // The stored number and the station's may differ, as 26.1 here is 702.1 on the air. Frequency
    // and programme tell which channel is meant.
    QVariantList channels{stored("7.1", 533), stored("7.4", 539, 2), stored("26.1", 545, 1, "")};
    for (int program = 1; program <= 20; ++program) {
        crowd << channel("88." + QString::number(program));
        // Padded to two digits, so the list has 88.01 where the station says 88.1.
        channels << stored(QString("88.%1").arg(program, 2, 10, QChar('0')), 551, program);
    }
    collect(
        {onair::station(533, {channel("7.1")}),
         onair::station(539, {onair::channel("7.1", "FAR", {{"shows", QJsonArray{onair::show("Far", 60)}}}),
                              channel("7.4")}),
         onair::station(545, {channel("702.1")}), onair::station(551, crowd)},
        channels);
    // From here on this hides the fixture's function of the same name.
    const auto stored = [&] { return select("SELECT DISTINCT channel_id || title FROM events"); };
    // 20 from the crowded station and one each for 7.1, 7.4 and 26.1. The 7.1 on 539 isn't in the
    // list at that frequency, so its show must not end up under the other 7.1.
    EXPECT_TRUE(waitUntil([&] { return stored().filter("Día").size() == 23; }));
    EXPECT_THAT(stored(), AllOf(Contains("7.1Día 7.1"), Contains("7.4Día 7.4"), Contains("26.1Día 702.1"),
                                Contains("88.20Día 88.20"), Not(Contains("7.1Far"))));
}

TEST_F(Collector, LeavesNoGapWhereAChannelHasManyProgrammes)
{
    // Shows of five minutes make 36 in a table of three hours.
    collect({onair::station(533, {channel("7.1", 5)})}, {stored("7.1", 533)});
    const qint64 goal = QDateTime::currentSecsSinceEpoch() + 11 * 3600;
    ASSERT_TRUE(
        waitUntil([&] { return select("SELECT max(end) FROM events").value(0).toLongLong() > goal; }));
    // The whole span less the sum of the lengths: one missing show of five minutes would leave
    // 300. SQLite turns the stored text into numbers for this.
    EXPECT_THAT(select("SELECT max(end) - min(start) - sum(end - start) FROM events"), ElementsAre("0"))
        << "no gap";
    EXPECT_THAT(select("SELECT DISTINCT synopsis FROM events"), ElementsAre("About 7.1"));
}

TEST_F(Collector, TakesALostTimeFromTheOnlyStationUntilTwoOthersAgree)
{
    // This station's clock is a whole day ahead.
    const auto wrong = onair::station(533, {channel("7.1")}, {{"clockAhead", 86400}});
    // WallClock is the client's own time, set here apart from the system's, which serves as the
    // true one.
    const auto aheadOfUs = [] { return WallClock::secsSinceEpoch() - QDateTime::currentSecsSinceEpoch(); };
    // 20 seconds after the epoch counts as a lost time. With one station on the air there is
    // nothing to compare it with, so even its wrong time is taken.
    WallClock::replace(QDateTime::fromSecsSinceEpoch(20));
    collect({wrong}, {stored("7.1", 533), stored("9.1", 539), stored("11.1", 545)});
    ASSERT_TRUE(waitUntil([] { return !WallClock::isLost(); }));
    EXPECT_NEAR(aheadOfUs(), 86400, 100);

    // Replaces what is on the air while the scan goes on. Two stations now agree against the
    // first, and the day's difference has to vanish.
    onair::broadcast({wrong, onair::station(539, {channel("9.1")}), onair::station(545, {channel("11.1")})});
    EXPECT_TRUE(waitUntil([&] { return qAbs(aheadOfUs()) < 100; }));
}

TEST_F(Collector, LeavesTheTunerAloneOnceStoppedAndWhileItRecords)
{
    collect({onair::station(533, {channel("7.1")}, onair::fault("stt", "silent")),
             onair::station(539, {channel("9.1")})},
            {stored("7.1", 533), stored("9.1", 539)});
    // Stops after 0 to 135 ms, to catch the collector at different steps of its work.
    for (int round = 0; round < 50; ++round) {
        collector.startScanning();
        runFor(round % 10 * 15ms);
        collector.stopScanning();
    }
    // No station is here, and the collector has no reason to choose this frequency. If the tuner
    // is still on it later, nobody else has moved it.
    tuner.tune(545000000);
    runFor(1200ms);
    tuner.setRecording(true);
    // The scan is asked for during the recording and has to wait for its end. It then begins
    // without being started again.
    collector.startScanning();
    runFor(1200ms);
    EXPECT_EQ(tuner.frequency(), 545000000u);
    EXPECT_THAT(channelsStored(), IsEmpty());

    tuner.setRecording(false);
    EXPECT_TRUE(waitUntil([&] { return channelsStored() == QStringList{"9.1"}; }));
}

TEST_F(Collector, ForgetsWhatAStationHasTakenBackButNotWhatItDoesNotSay)
{
    constexpr qint64 tableTime = 3 * 3600, margin = 5 * 60;
    // Tables cover three hours, counted from the epoch. Within five minutes of a change the counts
    // below could shift: 200 s before it the sum leaves 100, which is under 600, and the case is
    // skipped.
    if ((QDateTime::currentSecsSinceEpoch() + margin) % tableTime < 2 * margin)
        GTEST_SKIP() << "the tables are about to move up, or just have";
    const QVariantList channels{stored("9.1", 539), stored("7.1", 533)};
    // Taken once, so that the counts before and after look at the same eight hours.
    const qint64 now = QDateTime::currentSecsSinceEpoch();
    const auto count = [&](const QString &id) {
        return select(QString("SELECT * FROM events WHERE channel_id = '%1' AND end > '%2' AND start < '%3'")
                          .arg(id, QString::number(now), QString::number(now + 8 * 3600)))
            .size();
    };
    // Four tables make twelve hours, of which up to three have passed already. At least nine
    // remain, enough for more than seven shows of an hour in the next eight.
    const QJsonObject today{{"eventTables", 4}};
    collect(
        {onair::station(533, {channel("7.1", 60)}, today), onair::station(539, {channel("9.1", 60)}, today)},
        channels);
    ASSERT_TRUE(waitUntil([&] { return count("7.1") > 7 && count("9.1") > 7; }));
    // Stopped before counting, so that the number to compare with doesn't grow any more.
    collector.stopScanning();

    const int before = count("9.1");
    // The first station now says that its channel has no shows, the second says nothing about
    // events at all. Only the former is a reason to delete.
    collect({onair::station(533, {onair::channel("7.1", "EMPTY")}),
             onair::station(539, {channel("9.1", 60)}, onair::fault("eit", "silent"))},
            channels);
    // What is on now stays, also where that changes meanwhile.
    EXPECT_TRUE(waitUntil([&] { return count("7.1") <= 2; }));
    EXPECT_EQ(count("9.1"), before);
}

TEST_F(Collector, TheTunerThatIsWatchedReadsThePresentAtOnceAndEndsAlsoWhereNothingIsTold)
{
    QStringList answered;
    WatchedGuide guide(services);
    QObject::connect(&guide, &WatchedGuide::answered, &tuner, [&](const QString &id) { answered << id; });
    // The tuner belongs to the guide being watched here, so the collector must not use it
    // meanwhile.
    collector.close();
    // The first station never sends its descriptions and the second never its events, so reading
    // has to end without them.
    collect({onair::station(533, {channel("7.1", 60), channel("7.2", 60)}, onair::fault("ett", "silent")),
             onair::station(539, {channel("9.1")}, onair::fault("eit", "silent"))},
            {stored("7.1", 533), stored("7.2", 533, 2), stored("9.1", 539)});

    // Left again at once, before its silent station could be given up.
    watch(guide, "9.1", 539);
    watch(guide, "7.2", 533);
    ASSERT_TRUE(waitUntil([&] { return answered.size() >= 2; }));
    // The watched channel comes first, then the other one on the same station.
    EXPECT_EQ(answered.mid(0, 2), (QStringList{"7.2", "7.1"}))
        << "the channel that was left isn't answered for";
    EXPECT_EQ(channelsStored(), (QStringList{"7.1", "7.2"}));
    // Now it stays tuned, and the answer has to come although no event was received.
    watch(guide, "9.1", 539);
    EXPECT_TRUE(waitUntil([&] { return answered.contains("9.1"); }));
}

TEST_F(Collector, TheTunerThatIsWatchedReadsThePresentAgainWhereItIsToldOfAChangeMeanwhile)
{
    const auto broadcast = [](const char *title) {
        const QJsonArray shows{onair::show(title, 180)};
        onair::broadcast({onair::station(533, {onair::channel("7.1", "NAME", {{"shows", shows}})})});
    };
    // The second reading is answered too; without this, each answer would start another one.
    std::once_flag changed;
    WatchedGuide guide(services);
    // No context object is given, so the new broadcast and the repeated read happen inside the
    // signal, while the guide is still busy with the first reading.
    QObject::connect(&guide, &WatchedGuide::answered, [&] {
        std::call_once(changed, [&] {
            broadcast("After");
            guide.read(tuner);
        });
    });
    collector.close();
    broadcast("Before");
    services.rebuild({stored("7.1", 533)});
    watch(guide, "7.1", 533);
    const QString now = QString::number(QDateTime::currentSecsSinceEpoch());
    // Exactly one title may cover the moment: the old one has to be replaced, not joined by the
    // new one.
    EXPECT_TRUE(waitUntil([&] {
        return select("SELECT title FROM events WHERE start <= '" + now + "' AND end > '" + now + "'") ==
               QStringList("After");
    }));
}

TEST_F(Collector, AChannelHasMovedWhereTheStationAlsoCarriesTheNewProgramme)
{
    QVariantMap moved;
    QStringList answered;
    WatchedGuide guide(services);
    QObject::connect(&guide, &WatchedGuide::answered, &tuner, [&](const QString &id) { answered << id; });
    QObject::connect(&guide, &WatchedGuide::channelsMoved, &tuner,
                     [&](uint, const QVariantMap &programs) { moved = programs; });
    collector.close();
    // In the list 7.1 has programme 2, but the station carries it as 1, and on 539 the two
    // channels are exchanged. The first station doesn't send its programme table, so nothing
    // confirms that the new number is really there.
    collect(
        {onair::station(533, {channel("7.1"), channel("7.2")}, onair::fault("pat", "silent")),
         onair::station(539, {onair::channel("9.1", "NAME", {{"shows", QJsonArray{onair::show("Mine", 60)}}}),
                              channel("9.2")})},
        {stored("7.1", 533, 2), stored("9.1", 539, 2), stored("9.2", 539, 1)});

    watch(guide, "7.1", 533);
    ASSERT_TRUE(waitUntil([&] { return answered.contains("7.1"); }));
    // Answered, yet not reported as moved, for want of that table.
    EXPECT_TRUE(moved.isEmpty());
    watch(guide, "9.1", 539);
    ASSERT_TRUE(waitUntil([&] { return answered.contains("9.1"); }));
    EXPECT_EQ(moved, (QVariantMap{{"9.1", 1u}, {"9.2", 2u}}));
    // The shows follow the channel to its new programme; those of 9.2, which has the old number,
    // don't get in.
    EXPECT_THAT(select("SELECT DISTINCT title FROM events WHERE channel_id = '9.1'"), ElementsAre("Mine"));
}

} // namespace
} // namespace velmo::test
