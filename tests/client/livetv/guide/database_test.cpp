/*
 * Checks the programme guide on two levels. The Database tests work through the fixture's open
 * guide: they store and query programmes, clean up, write from a second thread and swap in a whole
 * database image. The DatabaseFile tests handle the SQLite file itself, which they spoil, lock,
 * crowd out or leave behind by a killed writer, and then see what the guide makes of it. Where the
 * guide has already been open, they call cleanup() before touching the file, so that the next
 * instance() opens it anew. A separate connection reads the rows back.
 */
#include "guidetest.h"

#include "maker/serverws.h"
#include "settings/localsettings.h"

#include <support/program.h>

#include <QDir>
#include <QFileInfo>
#include <QSignalSpy>
#include <QSqlQuery>

#include <csignal>
#include <thread>

namespace velmo::test {
namespace {

/// One of its own to a database file.
class Connection {
public:
    // The connection name is fixed, so one Connection may live at a time; a second would take the
    // name from the first.
    explicit Connection(const QString &path)
    {
        m_database.setDatabaseName(path);
        m_database.open();
    }
    ~Connection()
    {
        // Qt wants no QSqlDatabase handle left when a connection is removed. The member would
        // outlive this body, so it is emptied by hand.
        m_database = {};
        QSqlDatabase::removeDatabase("test");
    }

    /// The last statement's first value.
    QString run(const QStringList &statements)
    {
        QSqlQuery query(m_database);
        for (const QString &statement : statements)
            EXPECT_TRUE(query.exec(statement)) << qPrintable(statement);
        // Each exec() drops the result before it, so this reads the last statement's. No row gives
        // an empty string.
        return query.next() ? query.value(0).toString() : QString();
    }

private:
    QSqlDatabase m_database = QSqlDatabase::addDatabase("QSQLITE", "test");
};

// The temporary Connection closes as soon as the value is returned, so no lock or handle stays
// behind between calls.
QString sql(const QString &path, const QStringList &statements)
{
    return Connection(path).run(statements);
}

class Database : public GuideTest {
protected:
    static QString everything() { return titles(guide().queryAllChannelsForPrograms(0, at("23:00"))); }
};

TEST_F(Database, KeepsOneRowForEachChannelStartAndEnd)
{
    EXPECT_TRUE(add("7.1", "10:00", "11:00", "First", 1234));
    // For a slot that is taken, addProgram() keeps the first title and reports false, even with
    // another event id.
    EXPECT_FALSE(add("7.1", "10:00", "11:00", "Corrected", 99));
    // Two of the three count as new: 10:00 is already there, and its empty synopsis does not wipe
    // out "About it". A blank title and an empty synopsis get placeholder texts, and the title
    // with SQL in it must arrive as plain text.
    EXPECT_EQ(guide().addPrograms("7.1", {{at("10:00"), 3600, 1234, "First", "", ""},
                                          {at("11:00"), 3600, 1234, " ", "", ""},
                                          {at("12:00"), 60, 5, "'); DROP TABLE events;--", "", ""}}),
              2);
    // The id is the event id followed by the channel, so 1234 on 7.1 becomes "12347.1". The times
    // are stored as text.
    EXPECT_EQ(sql(guide().getDBPath(), {"SELECT group_concat(id || '|' || typeof(start) || '|' || title || "
                                        "'|' || synopsis || '|' || rating, '\n') FROM events"}),
              "12347.1|text|First|About it|TV-G\n"
              "12347.1|text|No Title|No Detailed Information|\n"
              "57.1|text|'); DROP TABLE events;--|No Detailed Information|");
}

TEST_F(Database, ASlotHoldsTheProgramThatItsStationNamedLast)
{
    setClock("10:30");
    // The rows run in order on one slot, each building on what the last one left. A blank title
    // changes nothing. A missing rating keeps the old one while the title stays, as with "Film",
    // but is taken as it is once the title changes, as with "News".
    const struct {
        const char *title, *synopsis, *rating;
        int fresh;
        const char *shown;
    } announcements[] = {
        {"Cartoon", "For all", "TV-Y", 1, "Cartoon|For all|TV-Y"},
        {"Film", "For few", "TV-MA", 1, "Film|For few|TV-MA"},
        {"Film", "For few", "TV-MA", 0, "Film|For few|TV-MA"},
        {" ", "", "", 0, "Film|For few|TV-MA"},
        {"Film", "For very few", "", 1, "Film|For very few|TV-MA"},
        {"Film", "For very few", "", 0, "Film|For very few|TV-MA"},
        {"Debate", "Live", "TV-MA", 1, "Debate|Live|TV-MA"},
        {"News", "Live", "", 1, "News|Live|"},
    };
    for (const auto &[title, synopsis, rating, fresh, shown] : announcements) {
        EXPECT_EQ(guide().addPrograms("7.1", {{at("10:00"), 3600, 1, title, synopsis, rating}}), fresh);
        const LiveTvProgramInfos now = guide().queryByChannelNow("7.1");
        // Stops here if the slot holds no row or several, as the next line reads the first one.
        ASSERT_EQ(now.size(), 1);
        EXPECT_EQ(now[0].title + '|' + now[0].synopsis + '|' + now[0].ratingTv, shown);
    }
}

TEST_F(Database, APlanThatIsTakenBackIsNewOnce)
{
    using Events = QVector<LiveTvDatabase::Event>;
    // Many stations let a programme begin before the last one has ended.
    const Events planned{{at("10:00"), 3605, 1, "Match", "", ""}, {at("11:00"), 3600, 2, "News", "", ""}};
    // Match now ends at 11:30:05 and News starts at 11:30, so the five seconds of overlap are
    // kept.
    const Events extended{{at("10:00"), 5405, 1, "Match", "", ""}, {at("11:30"), 3600, 2, "News", "", ""}};
    // The count is of new rows. A repeated plan must give 0, so the short overlap may not make
    // Match and News push each other out. Going back to the other plan gives 2 again, because its
    // rows had been displaced in the meantime.
    for (const auto &[events, fresh] : {std::pair(planned, 2),
                                        {planned, 0},
                                        {extended, 2},
                                        {extended, 0},
                                        {planned, 2},
                                        {planned, 0},
                                        {extended, 2}})
        EXPECT_EQ(guide().addPrograms("7.1", events), fresh);
}

TEST_F(Database, WhatAWholeTableNoLongerListsGoesButWhatIsOnOnlyForAnother)
{
    setClock("12:30");
    const LiveTvDatabase::Event on{at("12:00"), 3600, 1, "On", "", ""},
        next{at("13:00"), 3600, 2, "Next", "", ""}, other{at("12:25"), 1800, 3, "Other", "", ""};
    // The tables are applied one after another to the same rows, up to 15:00. Next goes when it is
    // no longer listed, while Ended is over and Later starts right at the limit, so both stay. On
    // is running at 12:30 and survives an empty list; it goes when Other, from 12:25 to 12:55, is
    // listed over the same moment. Nothing is added, so Other does not appear.
    const struct {
        QVector<LiveTvDatabase::Event> listed;
        bool isLess;
        const char *left;
    } tables[] = {
        {{on, next}, false, "Ended On Next Later"},
        {{}, true, "Ended On Later"},
        {{on}, false, "Ended On Later"},
        {{other}, true, "Ended Later"},
    };
    guide().addPrograms(
        "7.1", {{at("11:00"), 3600, 4, "Ended", "", ""}, on, next, {at("15:00"), 60, 5, "Later", "", ""}});
    guide().addPrograms("3.1", {next});
    for (const auto &[listed, isLess, left] : tables) {
        EXPECT_EQ(guide().keepListed("7.1", listed, at("15:00")), isLess) << left;
        EXPECT_EQ(titles(guide().queryByChannelForPrograms("7.1", 0, at("23:00"))), left);
    }
    // The same programme on another channel must be untouched.
    EXPECT_EQ(titles(guide().queryByChannelForPrograms("3.1", 0, at("23:00"))), "Next");
}

TEST_F(Database, EachQueryHasItsOwnBoundariesAndLeavesOutHiddenChannels)
{
    add("7.1", "11:00", "12:00", "C");
    add("7.1", "09:00", "10:00", "A");
    add("7.1", "10:00", "11:00", "B");
    add("9.1", "09:00", "12:00", "Hidden");
    add("99.1", "09:00", "12:00", "Unknown");

    // A ends at 10:00 and C starts at 11:00; merely touching the range does not count.
    EXPECT_EQ(titles(guide().queryAllChannelsForPrograms(at("10:00"), at("11:00"))), "B");
    EXPECT_EQ(titles(guide().queryAllChannelsForPrograms(at("09:30"), at("10:30"))), "A B");
    // This query goes by the start alone: A began before 09:30 and is left out, while C starts one
    // second before the end of the range.
    EXPECT_EQ(titles(guide().queryByChannelForPrograms("7.1", at("09:30"), at("11:00:01"))), "B C");
    EXPECT_EQ(titles(guide().queryByChannelForPrograms("7.1", at("10:00"), at("11:00"))), "B");
    // B lies wholly inside the range and comes first, ahead of A and C, which are cut by its
    // edges.
    EXPECT_EQ(titles(guide().queryByChannelOverlapping("7.1", at("09:30"), at("11:30"))), "B A C");
    EXPECT_EQ(titles(guide().queryByChannelNow("9.1")), "");

    setClock("10:00");
    const QString all = titles(guide().queryAllChannelsNow()), one = titles(guide().queryByChannelNow("7.1"));
    EXPECT_EQ(one, "B");
    // In the very second of 10:00 the query for all channels still includes A, which is just
    // ending, while the one for a single channel does not. The clock runs on, so this is checked
    // only if that second has lasted through both queries.
    if (WallClock::secsSinceEpoch() == at("10:00")) {
        EXPECT_EQ(all, "A B");
    }
}

TEST_F(Database, TheCleanUpTakesWhatHasEndedInAnyYear)
{
    add("7.1", "09:00", "10:00", "Ended");
    add("7.1", "10:00", "11:00", "On");
    // The times are stored as text but must be compared as numbers: as text, 3600 would sort after
    // 1900000000 and everything would seem over. The year 2040 lies beyond 2147483647, the largest
    // signed 32-bit value.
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
    std::thread collector([start = at("00:00")] {
        for (quint32 minute = 0; minute < 1000; minute += 2) {
            // Both programmes go in with one call, so a reader must see the pair or neither of
            // them; an odd count would mean half a batch.
            guide().addPrograms("7.1", {{start + 60 * minute, 60, 1, "A", "", ""},
                                        {start + 60 * minute + 60, 60, 2, "B", "", ""}});
            guide().queryByChannelNow("7.1");
            announce();
        }
    });
    // A failed expectation does not return, so join() below is reached. Leaving with the thread
    // still joinable would end the whole process.
    EXPECT_TRUE(waitUntil(
        [] {
            channels().fillChannels();
            const int rows = guide().queryByChannelOverlapping("7.1", 0, at("23:00")).size();
            EXPECT_EQ(rows % 2, 0);
            return rows == 1000;
        },
        120s));
    collector.join();
}

TEST_F(Database, AnImageReplacesTheGuideOnlyWhenItIsOne)
{
    add("7.1", "10:00", "11:00", "Old");
    sql("/tmp/other", {"CREATE TABLE other (x)"});
    // The numbers inserted below turn into text through the TEXT type of start and end, which is
    // how the guide keeps them.
    sql("/tmp/good", {"CREATE TABLE events (id, start TEXT, end TEXT, channel_id, title, synopsis, rating)",
                      QString("INSERT INTO events VALUES (1, %1, %2, '7.1', 'New', '', 'TV-G')")
                          .arg(at("10:00"))
                          .arg(at("11:00"))});
    const QByteArray good = readFile("/tmp/good");
    const QDateTime modified = QDateTime::fromSecsSinceEpoch(at("08:00"));

    // In turn: nothing, no database at all, a database without an events table, and a good one cut
    // off after 4096 bytes. Each must leave the old rows in place.
    for (const QByteArray &bad :
         {QByteArray(), QByteArray(9000, 'x'), readFile("/tmp/other"), good.left(4096)}) {
        EXPECT_FALSE(LiveTvServerComm::storeProgramsListing(&guide(), bad, modified));
        EXPECT_EQ(everything(), "Old");
    }
    EXPECT_FALSE(guide().newDatabse("/tmp/missing"));
    // The modification time is recorded with an accepted image, not with a refused one.
    EXPECT_NE(client().localSettings()->epgLastModified(), modified);

    QSignalSpy newData(client().liveTvServerCommAgent(), &LiveTvServerComm::newData);
    client().liveTvServerCommAgent()->store(good, modified);
    ASSERT_TRUE(newData.wait(patience.count()));
    EXPECT_EQ(everything(), "New");
    EXPECT_EQ(client().localSettings()->epgLastModified(), modified);
    // The image was built without a unique index, yet the rule of one row for each slot has to
    // hold after the swap.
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
    // Waits a little longer after the second load, to catch a third.
    runFor(150ms);
    EXPECT_EQ(loads, 2);
}

// Leaves out rating, so that a test can build a table that is one column short.
const QString columns = "id TEXT, start TEXT, end TEXT, channel_id TEXT, title TEXT, synopsis TEXT";

/// On a database opened anew.
bool addOne(quint32 start = 1'900'000'000)
{
    // Closes the guide, so that instance() goes through the whole opening again. The default start
    // lies in 2030, out of reach of the clean-up by the real clock.
    LiveTvDatabase::cleanup();
    return LiveTvDatabase::instance()->addProgram("7.1", start, 60, 1, "", "", "");
}

QStringList filesAside()
{
    // The pattern needs a dot after the name, so the database itself is not listed.
    return QDir(Application::instance()->userDirectory()).entryList({"livetv.sqlite.*"});
}

TEST(DatabaseFile, TheFirstWhoAsksFindsItsRows)
{
    client();
    EXPECT_TRUE(addOne(1'900'000'000));
    LiveTvDatabase::cleanup();
    // The start of 1900000000 plus 60 seconds, read from the file by a new instance.
    EXPECT_EQ(LiveTvDatabase::instance()->lastEnd(), 1'900'000'060);
}

TEST(DatabaseFile, OneThatCannotBeUsedGivesWayToANewOne)
{
    const QString path = client().liveTvModel()->getDBPath();
    const auto table = [&](const QString &more) {
        sql(path, {"CREATE TABLE events (" + columns + more + ')'});
    };
    // Each case puts something unusable at the path. The extra column is NOT NULL, so an insert
    // that does not know it would fail.
    const std::pair<const char *, std::function<void()>> cases[] = {
        {"no database", [&] { writeFile(path, QByteArray(9000, 'x')); }},
        {"a column too few", [&] { table(""); }},
        {"a column too many", [&] { table(", rating TEXT, genre TEXT NOT NULL"); }},
        {"read-only", [&] { table(", rating TEXT"), QFile::setPermissions(path, QFile::ReadOwner); }},
        {"a used one that is read-only",
         [&] { addOne(), LiveTvDatabase::cleanup(), QFile::setPermissions(path, QFile::ReadOwner); }},
        {"a damaged index",
         [&] {
             addOne();
             LiveTvDatabase::cleanup();
             const int page =
                 sql(path, {"SELECT rootpage FROM sqlite_master WHERE name = 'event_index'"}).toInt();
             // SQLite counts pages from 1, so page n begins at (n - 1) * 4096. The table's own
             // pages stay intact; just the index is overwritten.
             QFile file(path);
             EXPECT_TRUE(file.open(QIODevice::ReadWrite) && file.seek((page - 1) * 4096));
             file.write(QByteArray(4096, 'x'));
         }},
        {"a folder", [&] { QDir().mkpath(path); }},
    };
    for (const auto &[name, spoil] : cases) {
        SCOPED_TRACE(name);
        LiveTvDatabase::cleanup();
        QFile::remove(path);
        spoil();
        EXPECT_TRUE(addOne());
        // One row means that the new file started empty, even where the old one already held a
        // programme.
        EXPECT_EQ(sql(path, {"SELECT count(*) FROM events"}), "1");
        EXPECT_EQ(filesAside(), QStringList("livetv.sqlite.bad"));
    }
}

TEST(DatabaseFile, AFullDiskAndALockAreWaitedOut)
{
    const QString path = client().liveTvModel()->getDBPath();
    const auto fill = [] { return fillDisk("/.velmo"); };
    const auto lock = [&path] {
        const auto other = std::make_shared<Connection>(path);
        // In WAL mode BEGIN EXCLUSIVE alone would still let others read; the locking mode keeps
        // them out too.
        other->run({"PRAGMA locking_mode = EXCLUSIVE", "BEGIN EXCLUSIVE"});
        return other;
    };
    const struct {
        const char *name;
        bool isNew;
        std::function<std::shared_ptr<void>()> obstruct;
    } cases[] = {
        {"a first start on a full disk", true, fill}, {"a full disk", false, fill}, {"a lock", false, lock}};
    for (const auto &[name, isNew, obstruct] : cases) {
        SCOPED_TRACE(name);
        EXPECT_TRUE(addOne(1'900'000'000));
        LiveTvDatabase::cleanup();
        if (isNew)
            QFile::remove(path);
        // Holding the pointer keeps the obstacle in place; reset() below takes it away.
        std::shared_ptr<void> obstacle = obstruct();
        EXPECT_FALSE(addOne(1'900'000'060));
        EXPECT_EQ(LiveTvDatabase::instance()->lastEnd(), std::nullopt);
        // Lets background work run into the obstacle before it is removed.
        EXPECT_TRUE(Worker::waitUntilAllIdle(patience));
        obstacle.reset();
        // Calls the instance directly, since addOne() would open a new one; the same instance has
        // to recover by itself.
        EXPECT_TRUE(LiveTvDatabase::instance()->addProgram("7.1", 1'900'000'060, 60, 1, "", "", ""));
        // With the file removed beforehand there is just the later row, otherwise the first one as
        // well.
        EXPECT_EQ(sql(path, {"SELECT count(*) FROM events"}), isNew ? "1" : "2");
        // A passing obstacle is no damage, so no file may be set aside.
        EXPECT_EQ(filesAside(), QStringList());
        LiveTvDatabase::cleanup();
        QFile::remove(path);
    }
}

TEST(DatabaseFile, OneThatCannotBeOpenedAnswersWithNothing)
{
    const QString path = client().liveTvModel()->getDBPath();
    LiveTvDatabase::cleanup();
    QFile::remove(path);
    // Without write permission on the folder, SQLite cannot create the missing file.
    QFile::setPermissions(QFileInfo(path).path(), QFile::ReadOwner | QFile::ExeOwner);
    EXPECT_FALSE(addOne());
    EXPECT_TRUE(LiveTvDatabase::instance()->queryAllChannelsNow().isEmpty());
}

TEST(DatabaseFile, LosesWhatHasEndedAtTheStart)
{
    // Built by hand, because client() would open the guide before the rows are in.
    const QString path = Application::instance()->userDirectory() + "/livetv.sqlite";
    // Compared as text, 315964800 would sort after 1900000000 and outlive the clean-up.
    sql(path, {"CREATE TABLE events (" + columns + ", rating TEXT)",
               "INSERT INTO events VALUES ('17.1', '1500000000', '1500000060', '7.1', 'Ended', '', ''), "
               "('17.1', '315964800', '315964860', '7.1', 'Absurd', '', ''), "
               "('17.1', '1900000000', '1900000060', '7.1', 'Later', '', '')"});
    client();
    EXPECT_TRUE(waitUntil([&] { return sql(path, {"SELECT group_concat(title) FROM events"}) == "Later"; }));
}

TEST(DatabaseFile, IsWholeAfterItsWriterWasKilled)
{
    const QString path = Application::instance()->userDirectory() + "/livetv.sqlite";
    int confirmed = 0;
    for (int round = 0; round < 10; ++round) {
        Program writer({"/opt/velmo/tests/guidechurn", "--standalone"});
        ASSERT_TRUE(writer.waitForOutput("stored"));
        // A longer pause in each round moves the kill to another point of the writer's work.
        runFor(round * 7ms);
        writer.signal(SIGKILL);
        writer.waitForExit();
        confirmed += 16 * writer.output().count("stored");

        EXPECT_EQ(sql(path, {"PRAGMA integrity_check"}), "ok");
        const int rows = sql(path, {"SELECT count(*) FROM events"}).toInt();
        // The file grows over the rounds. Three confirmations promise 48 rows, but 64 are possible
        // if the kill fell between storing and printing.
        EXPECT_GE(rows, confirmed);
        // Sixteen programmes go in as one batch, so a remainder would mean that part of one was
        // kept.
        EXPECT_EQ(rows % 16, 0);
    }
}

} // namespace
} // namespace velmo::test
