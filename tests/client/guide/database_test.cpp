/*
 * Exercises the store of programme listings from both sides: through the guide's own calls, and
 * through a second SQLite connection that reads or prepares the file directly. The cases on the
 * fixture add rows with its helpers, move WallClock where the time matters, and compare titles
 * joined by blanks. The cases on the database file arrange what lies on disk before they ask the
 * model for the first time, since the outcome depends on what it finds there. The last one has a
 * separate program write, kills it, and inspects what remains.
 */
#include "guidetest.h"

#include "maker/serverws.h"
#include "settings/localsettings.h"

#include <support/program.h>

#include <QDir>
#include <QSignalSpy>
#include <QSqlQuery>

#include <csignal>
#include <thread>

namespace velmo::test {
namespace {

/// Runs statements on a database file through a connection of its own; the last one's first value.
QString sql(const QString &path, const QStringList &statements)
{
    QString value;
    {
        // The handle and the query live in a scope of their own, because Qt wants both gone before
        // the connection's name is removed.
        QSqlDatabase database = QSqlDatabase::addDatabase("QSQLITE", "test");
        database.setDatabaseName(path);
        database.open();
        QSqlQuery query(database);
        for (const QString &statement : statements)
            EXPECT_TRUE(query.exec(statement)) << qPrintable(statement);
        // After the loop the query stands before the first row of the last statement's result; a
        // statement without rows gives an empty string.
        value = query.next() ? query.value(0).toString() : QString();
    }
    // Frees the name, so that the next call can add a connection called "test" again.
    QSqlDatabase::removeDatabase("test");
    return value;
}

class Database : public GuideTest {
protected:
    // From the epoch up to 23:00, so whatever the cases have stored on visible channels shows up.
    static QString everything() { return titles(guide().queryAllChannelsForPrograms(0, at("23:00"))); }
};

TEST_F(Database, KeepsOneRowForEachChannelStartAndEnd)
{
    // Channel, start and end decide what a duplicate is; a different title or number doesn't make
    // a new row. Of the four programmes added together, the one at 10:00 meets "First" and "Twice"
    // meets the untitled one at 11:00, which leaves two.
    EXPECT_TRUE(add("7.1", "10:00", "11:00", "First", 1234));
    EXPECT_FALSE(add("7.1", "10:00", "11:00", "Corrected", 99));
    EXPECT_EQ(guide().addPrograms("7.1", {{at("10:00"), 3600, 1234, "Again", "", ""},
                                          {at("11:00"), 3600, 1234, "", "", ""},
                                          {at("11:00"), 3600, 1234, "Twice", "", ""},
                                          {at("12:00"), 60, 5, "'); DROP TABLE events;--", "", ""}}),
              2);
    // The id is the programme's number followed by the channel's, 1234 and 7.1 giving 12347.1, so
    // two rows may share it. The missing title and synopsis have been replaced by fixed texts, the
    // missing rating stays empty, and the quote in the last title is stored as plain text.
    EXPECT_EQ(sql(guide().getDBPath(), {"SELECT group_concat(id || '|' || typeof(start) || '|' || title || "
                                        "'|' || synopsis || '|' || rating, '\n') FROM events"}),
              "12347.1|text|First|About it|TV-G\n"
              "12347.1|text|No Title|No Detailed Information|\n"
              "57.1|text|'); DROP TABLE events;--|No Detailed Information|");
}

// For all channels a programme counts when it overlaps the period: from 10:00 to 11:00 neither A,
// ending at 10:00, nor C, starting at 11:00, belongs to it. For one channel the start decides,
// with the first bound included and the last one not: from 09:30 A is left out, and C needs the
// end at 11:00:01. The overlapping query takes A as well, and its order isn't that of time.
TEST_F(Database, EachQueryHasItsOwnBoundariesAndLeavesOutHiddenChannels)
{
    add("7.1", "11:00", "12:00", "C");
    add("7.1", "09:00", "10:00", "A");
    add("7.1", "10:00", "11:00", "B");
    add("9.1", "09:00", "12:00", "Hidden");
    add("99.1", "09:00", "12:00", "Unknown");

    EXPECT_EQ(titles(guide().queryAllChannelsForPrograms(at("10:00"), at("11:00"))), "B");
    EXPECT_EQ(titles(guide().queryAllChannelsForPrograms(at("09:30"), at("10:30"))), "A B");
    EXPECT_EQ(titles(guide().queryByChannelForPrograms("7.1", at("09:30"), at("11:00:01"))), "B C");
    EXPECT_EQ(titles(guide().queryByChannelForPrograms("7.1", at("10:00"), at("11:00"))), "B");
    EXPECT_EQ(titles(guide().queryByChannelOverlapping("7.1", at("09:30"), at("11:30"))), "B A C");
    EXPECT_EQ(titles(guide().queryByChannelNow("9.1")), "");

    setClock("10:00");
    const QString all = titles(guide().queryAllChannelsNow()), one = titles(guide().queryByChannelNow("7.1"));
    EXPECT_EQ(one, "B");
    // At 10:00 sharp the query for all channels still has A, which ends in that second, while the
    // one for a single channel has moved on to B. The clock goes on running, so the result is
    // compared only if that second hasn't passed yet.
    if (WallClock::secsSinceEpoch() == at("10:00")) {
        EXPECT_EQ(all, "A B");
    }
}

TEST_F(Database, TheCleanUpTakesWhatHasEndedInAnyYear)
{
    add("7.1", "09:00", "10:00", "Ended");
    add("7.1", "10:00", "11:00", "On");
    // The cases build on each other, as each clean-up works on what the one before has left, so
    // the times must rise. The first and the last guard the comparison: as text, "3600" would sort
    // after a ten-digit time beginning with 1, and 2040 lies beyond what a signed 32-bit count of
    // seconds holds.
    const std::pair<QDateTime, QString> cases[] = {
        {QDateTime::fromSecsSinceEpoch(3600), "Ended On"},
        {QDateTime::fromSecsSinceEpoch(at("10:30")), "On"},
        {QDateTime(QDate(2040, 1, 1), QTime(0, 0)), ""},
    };
    for (const auto &[now, left] : cases) {
        WallClock::replace(now);
        guide().deleteOldEntries();
        EXPECT_EQ(everything(), left);
    }
}

TEST_F(Database, AnswersWhileAnotherThreadWritesAndTheChannelsChange)
{
    // The start is worked out here, before the thread runs, and handed over by value. 500 calls
    // with two programmes each make 1000 rows, the last ending at 16:40 and so within the period
    // asked for below.
    std::thread collector([start = at("00:00")] {
        for (quint32 minute = 0; minute < 1000; minute += 2) {
            guide().addPrograms("7.1", {{start + 60 * minute, 60, 1, "A", "", ""},
                                        {start + 60 * minute + 60, 60, 2, "B", "", ""}});
            guide().queryByChannelNow("7.1");
            announce();
        }
    });
    EXPECT_TRUE(waitUntil(
        [] {
            // The list of channels is refilled at each check, while the other thread is storing
            // and asking.
            channels().fillChannels();
            const int rows = guide().queryByChannelOverlapping("7.1", 0, at("23:00")).size();
            // An odd number would mean that half of an addPrograms call had become visible.
            EXPECT_EQ(rows % 2, 0);
            return rows == 1000;
        },
        120s));
    // Reached also when the wait has failed, since EXPECT doesn't return; destroying a thread that
    // wasn't joined would end the whole program.
    collector.join();
}

TEST_F(Database, AnImageReplacesTheGuideOnlyWhenItIsOne)
{
    add("7.1", "10:00", "11:00", "Old");
    sql("/tmp/other", {"CREATE TABLE other (x)"});
    sql("/tmp/good", {"CREATE TABLE events (id, start TEXT, end TEXT, channel_id, title, synopsis, rating)",
                      QString("INSERT INTO events VALUES (1, %1, %2, '7.1', 'New', '', '')")
                          .arg(at("10:00"))
                          .arg(at("11:00"))});
    const QByteArray good = readFile("/tmp/good");
    const QDateTime modified = QDateTime::fromSecsSinceEpoch(at("08:00"));

    // Nothing at all, no database, a proper database without the events table, and a good one cut
    // off after 4096 bytes: each has to be refused with the old guide left in place.
    for (const QByteArray &bad :
         {QByteArray(), QByteArray(9000, 'x'), readFile("/tmp/other"), good.left(4096)}) {
        EXPECT_FALSE(LiveTvServerComm::storeProgramsListing(&guide(), bad, modified));
        EXPECT_EQ(everything(), "Old");
    }
    EXPECT_FALSE(guide().newDatabse("/tmp/missing"));
    EXPECT_NE(client().localSettings()->epgLastModified(), modified);

    // Set up before store(), whose result is awaited through the signal and not through a return
    // value.
    QSignalSpy newData(client().liveTvServerCommAgent(), &LiveTvServerComm::newData);
    client().liveTvServerCommAgent()->store(good, modified);
    ASSERT_TRUE(newData.wait(20'000));
    EXPECT_EQ(everything(), "New");
    EXPECT_EQ(client().localSettings()->epgLastModified(), modified);
    // The image's table declares no uniqueness itself, yet the rule of one row for each channel,
    // start and end has to hold after the exchange too.
    EXPECT_FALSE(add("7.1", "10:00", "11:00", "Duplicate"));
    EXPECT_TRUE(add("7.1", "11:00", "12:00", "Later"));
}

TEST_F(Database, TheServersNoticeOfAChangeIsALoad)
{
    int loads = 0;
    QObject::connect(client().liveTvServerCommAgent(), &LiveTvServerComm::finishLoad, [&] { ++loads; });
    for (const char *action : {"Changed", "changed", "changed"})
        emit client().serverWebSocket()->epgMessage(action, "{}");
    EXPECT_TRUE(waitUntil([&] { return loads >= 2; }));
    // Waiting for two loads would also succeed on the way to a third, so a late one gets time to
    // show itself.
    runFor(150ms);
    EXPECT_EQ(loads, 2);
}

TEST(DatabaseFile, ADamagedOneIsPutAside)
{
    const QString path = Application::instance()->userDirectory() + "/livetv.sqlite";
    // Has to be there before the model is first used below. Adding then works on a new file, and
    // the damaged one keeps its 9000 bytes under the other name.
    writeFile(path, QByteArray(9000, 'x'));
    EXPECT_TRUE(client().liveTvModel()->addProgram("7.1", 1'900'000'000, 60, 1, "", "", ""));
    EXPECT_EQ(readFile(path + ".bad").size(), 9000);
}

TEST(DatabaseFile, OneThatCannotBeOpenedAnswersWithNothing)
{
    // A directory in the file's place can't be opened as a database by any user, whereas root
    // would pass over missing permissions.
    QDir().mkpath(Application::instance()->userDirectory() + "/livetv.sqlite");
    EXPECT_FALSE(client().liveTvModel()->addProgram("7.1", 1'900'000'000, 60, 1, "", "", ""));
    EXPECT_TRUE(client().liveTvModel()->queryAllChannelsNow().isEmpty());
}

TEST(DatabaseFile, IsWholeAfterItsWriterWasKilled)
{
    const QString path = Application::instance()->userDirectory() + "/livetv.sqlite";
    // Adds up over the rounds because the file stays: each "stored" stands for 16 rows.
    int confirmed = 0;
    for (int round = 0; round < 10; ++round) {
        Program writer({"/opt/velmo/tests/guidechurn", "--standalone"});
        ASSERT_TRUE(writer.waitForOutput("stored"));
        // Moves the kill from 0 to 63 ms after the first confirmation, to meet the writer at
        // different points of its work.
        runFor(round * 7ms);
        writer.signal(SIGKILL);
        writer.waitForExit();
        confirmed += 16 * writer.output().count("stored");

        EXPECT_EQ(sql(path, {"PRAGMA integrity_check"}), "ok");
        const int rows = sql(path, {"SELECT count(*) FROM events"}).toInt();
        // More rows than confirmed are fine, as the writer may die between storing and saying so.
        // A remainder of 16 would be a batch stored in part.
        EXPECT_GE(rows, confirmed);
        EXPECT_EQ(rows % 16, 0);
    }
}

} // namespace
} // namespace velmo::test
