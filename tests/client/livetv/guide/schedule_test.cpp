/*
 * Checks how a GuideSchedule turns a channel's rows, which may overlap, contradict each other or
 * leave gaps, into cells that join without a break, and how far it says the plans reach. Rows go
 * in through add() in the order of arrival, cells() reads them for a span, and drawn() puts the
 * result into one string to compare.
 */
#include "guidetest.h"

#include "livetv/guide/guideschedule.h"

#include <QSignalSpy>

namespace velmo::test {
namespace {

using Schedule = GuideTest;

/// "10:00 A 10:30 ? 11:00"; a cell that does not begin where the last has ended fails the test.
QString drawn(const QVariantList &cells)
{
    // Whole minutes lose their seconds. The $ holds the removal to the end: 10:00:00 becomes
    // 10:00, not 10.
    const auto time = [](const QVariant &seconds) {
        return QDateTime::fromSecsSinceEpoch(seconds.toLongLong())
            .toString("hh:mm:ss")
            .remove(QRegExp(":00$"));
    };
    QStringList words{time(cells.first().toMap()["start"])};
    for (const QVariant &entry : cells) {
        const QVariantMap cell = entry.toMap();
        EXPECT_EQ(time(cell["start"]), words.last());
        words << cell.value("title", "?").toString() << time(cell["end"]);
    }
    return words.join(' ');
}

TEST_F(Schedule, CellsCoverTheSpanAndTheNewerRowKeepsItsTime)
{
    // Rows read "start end title", the newer ones later. In "a news flash" B takes 10:30 to 10:45
    // out of A, which then goes on. Cells at the edges keep their full times, as 12:20 does in "an
    // overrun". Times near a full minute are rounded, 09:59:46 to 10:00, but a programme from
    // 10:00:05 to 10:00:15 would round to nothing and keeps its seconds.
    const struct {
        const char *name;
        QStringList rows;
        QString cells;
    } cases[] = {
        {"nothing", {}, "10:00 ? 12:00"},
        {"gaps",
         {"09:00 10:30 A", "11:00 11:30 B", "12:00 13:00 C"},
         "09:00 A 10:30 ? 11:00 B 11:30 ? 12:00"},
        {"an overrun",
         {"10:00 11:00 A", "11:00 12:00 B", "10:00 11:20 A", "11:20 12:20 B"},
         "10:00 A 11:20 B 12:20"},
        {"a news flash", {"10:00 12:00 A", "10:30 10:45 B"}, "10:00 A 10:30 B 10:45 A 12:00"},
        {"cut short", {"10:00 12:00 A", "10:00 11:00 A", "11:00 12:00 B"}, "10:00 A 11:00 B 12:00"},
        {"taken back",
         {"10:00 11:00 A", "11:00 12:00 B", "10:00 11:30 A", "11:30 12:00 B", "10:00 11:00 A",
          "11:00 12:00 B"},
         "10:00 A 11:00 B 12:00"},
        {"cut after the span", {"10:00 14:00 A", "13:00 14:00 B"}, "10:00 A 13:00"},
        {"cut before the span", {"08:00 12:00 A", "08:00 09:00 B"}, "09:00 A 12:00"},
        {"a late clock", {"09:00:01 10:00:01 A", "10:00:01 12:00:01 B"}, "10:00 B 12:00"},
        {"an early clock", {"09:59:46 10:59:46 A", "10:59:46 11:59:46 B"}, "10:00 A 11:00 B 12:00"},
        {"seconds", {"10:00:05 10:00:15 A", "11:00 11:00 Empty"}, "10:00 ? 10:00:05 A 10:00:15 ? 12:00"},
    };
    const GuideSchedule schedule;
    int number = 0;
    for (const auto &[name, rows, cells] : cases) {
        // A channel for each case keeps the rows of earlier cases out.
        const QString id = QString::number(++number);
        setChannels({channel(id)});
        for (const QString &row : rows)
            add(id, row.section(' ', 0, 0), row.section(' ', 1, 1), row.section(' ', 2));
        EXPECT_EQ(drawn(schedule.cells(id, at("10:00"), at("12:00"))), cells) << name;
    }
}

TEST_F(Schedule, TitlesAreOneLineOfLimitedLength)
{
    add("7.1", "10:00", "11:00", QString(10'000, 'W'));
    // The length, 13, carries the text past its null character. The four control characters in a
    // row become one space; the markup stays.
    add("7.1", "11:00", "12:00", QString::fromLatin1("<b>A</b>\n\x01\x9f\0B", 13));
    const QVariantList cells = GuideSchedule().cells("7.1", at("10:00"), at("12:00"));
    EXPECT_EQ(cells[0].toMap()["title"], QString(254, 'W') + "…");
    EXPECT_EQ(cells[1].toMap()["title"], "<b>A</b> B");
}

TEST_F(Schedule, ABurstOfNewRowsIsOneChange)
{
    GuideSchedule schedule;
    EXPECT_EQ(schedule.horizon(), 0);
    QSignalSpy changes(&schedule, &GuideSchedule::changed);
    add("7.1", "10:00", "11:00", "A");
    for (int i = 0; i < 100; ++i)
        announce();
    ASSERT_TRUE(changes.wait(patience.count()));
    // Leaves a second signal time to arrive before the count.
    runFor(300ms);
    EXPECT_EQ(changes.size(), 1);
    EXPECT_EQ(schedule.horizon(), at("11:00"));
}

TEST_F(Schedule, EndsWhereTheStationsPlansEndWhateverElseTheySend)
{
    add("7.1", "10:00", "11:00", "A");
    // A horizon taken as the plain maximum would follow the latest of these.
    for (const quint32 absurd : {1'000u, 315'964'800u, 2'524'608'000u})
        guide().addProgram("7.1", absurd, 3600, 1, "Absurd", "", "");
    EXPECT_EQ(GuideSchedule().horizon(), at("11:00"));
    EXPECT_EQ(guide().nextStart(at("09:00")), at("10:00"));
}

} // namespace
} // namespace velmo::test
