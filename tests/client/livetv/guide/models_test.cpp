/*
 * Runs the guide's models on programmes put in through add() and a clock that the test sets, and
 * checks both what a load yields and what the models change afterwards without one. column() gives
 * a model's rows as one string. Where the clock is set just short of a boundary it runs across it,
 * and comesToShow() waits for the rows that should follow.
 */
#include "guidetest.h"

#include "livetv/guide/epgchannelsmodel.h"
#include "livetv/guide/epgprogramsmodel.h"
#include "livetv/guide/livetvprogramitemfactory.h"
#include "livetv/guide/programsmodel.h"

#include <QSignalSpy>

namespace velmo::test {
namespace {

using Models = GuideTest;

TEST_F(Models, OneChannelsProgrammesRollForward)
{
    add("7.1", "10:00", "11:00", "On");
    add("7.1", "11:00", "12:00", "A");
    add("7.1", "12:00", "23:00", "B");
    guide().addProgram("7.1", at("11:00") + 86400, 3600, 1, "Tomorrow", "", "");
    guide().addProgram("7.1", at("23:00"), 12 * 3600, 1, "Night", "", "");

    EPGProgramsModel model;
    const QSignalSpy updates(&model, &EPGProgramsModel::dataUpdated);
    model.obtainDataAsync();
    model.updateDataAsync();
    EXPECT_EQ(updates.size(), 0);
    EXPECT_EQ(model.getIndexByTime(WallClock::now()), -1);

    model.setProperty("channelId", "7.1");
    model.obtainDataAsync();
    EXPECT_EQ(column(model), "A B Night");
    // 11:10 falls within A, row 0, yet the answer is 1: the row that starts next. Nothing starts
    // after 23:10, so the last row, 2, stands in.
    EXPECT_EQ(model.getIndexByTime(QDateTime::fromSecsSinceEpoch(at("11:10"))), 1);
    EXPECT_EQ(model.getIndexByTime(QDateTime::fromSecsSinceEpoch(at("23:10"))), 2);

    // The clock moves on, and does not jump.
    const QSignalBlocker unannounced(WallClock::instance());
    // With the clock's signals blocked, updateDataAsync() alone has to notice the time. A has
    // begun and goes; Tomorrow, now 23 h 55 min ahead, comes in, while before 11:00 it was more
    // than 24 hours away.
    setClock("11:05");
    const QSignalSpy resets(&model, &QAbstractItemModel::modelReset);
    model.updateDataAsync();
    EXPECT_EQ(column(model), "B Night Tomorrow");
    EXPECT_EQ(resets.size(), 0);

    add("7.1", "11:30", "12:00", "New");
    announce();
    EXPECT_TRUE(comesToShow(model, "New B Night Tomorrow"));
}

TEST_F(Models, ChannelsChangeTheirProgrammesByThemselves)
{
    add("3.1", "10:00", "11:00", "A", 12);
    add("3.1", "11:00", "12:00", "B", 12);
    add("7.1", "11:00:01", "12:00", "AfterGap");
    add("23.1", "10:00", "11:00", "Last", 1);
    setClock("10:30");

    EPGChannelsModel model;
    model.obtainDataAsync();
    EXPECT_EQ(column(model, "name"), "K3.1 K7.1 K23.1");
    EXPECT_EQ(column(model), "A - Last");
    EXPECT_EQ(model.getChannelIndexByVirtualId("23.1"), 2);
    EXPECT_EQ(model.get(1, EPGChannelsModel::ProgramType), nullptr);
    // Row 9 of three falls back to the last one. The caller owns what get() returns, hence the
    // unique_ptr.
    EXPECT_EQ(std::unique_ptr<QObject>(model.get(9, EPGChannelsModel::ProgramType))->property("title"),
              "Last");

    // B starts on the hour and AfterGap a second later, so the model has to wake twice; Last ends
    // with no successor and leaves a dash.
    setClock("10:59:59");
    const QSignalSpy resets(&model, &QAbstractItemModel::modelReset);
    EXPECT_TRUE(comesToShow(model, "B AfterGap -"));
    EXPECT_EQ(resets.size(), 0);

    model.setProperty("filterEmpty", true);
    setClock("10:00:30");
    EXPECT_EQ(column(model), "A Last");
    setChannels({channel("23.1")});
    EXPECT_EQ(column(model), "Last");
}

TEST_F(Models, ARecordingsMarkReachesItsOwnRowOnly)
{
    add("3.1", "10:00", "11:00", "A", 12);
    add("23.1", "10:00", "11:00", "B", 1);
    EPGChannelsModel channelsModel;
    ProgramsModel programs;
    programs.setSegment(0);
    // A second load must not connect the shared items again, or the one change below would be
    // reported twice.
    for (int load = 0; load < 2; ++load) {
        channelsModel.obtainData();
        programs.obtainData();
    }
    const QSignalSpy channelRows(&channelsModel, &QAbstractItemModel::dataChanged);
    const QSignalSpy programRows(&programs, &QAbstractItemModel::dataChanged);

    channels().getCurrentProgramItemByChannelId("23.1")->setRecordingStatus(RecordingStatus::Recorded);
    ASSERT_EQ(channelRows.size(), 1);
    ASSERT_EQ(programRows.size(), 1);
    // The channel rows include 7.1, which has no programme, so 23.1 is row 2 there; the programme
    // list skips 7.1 and has 23.1 in row 1.
    EXPECT_EQ(channelRows[0][0].toModelIndex().row(), 2);
    EXPECT_EQ(programRows[0][0].toModelIndex().row(), 1);
}

TEST_F(Models, SegmentsLieBetweenTheHalfHoursOfTheLocalClock)
{
    // Segment 0 runs from now to the next half hour, 14:17 to 14:30; segment 2 is a whole half
    // hour; -1 starts 30 minutes back, at 13:47, and ends at 14:00. The comparison is in UTC
    // because local times repeat in autumn.
    const std::tuple<QString, int, QString> cases[] = {
        {"2031-07-09T14:17:23Z", 0, "14:17 14:30"},
        {"2031-07-09T14:17:23Z", 2, "15:00 15:30"},
        {"2031-07-09T14:17:23Z", -1, "13:47 14:00"},
        // Summer time begins at 7:00 UTC and ends at 6:00.
        {"2031-03-09T06:45:00Z", 1, "07:00 07:30"},
        {"2031-11-02T05:45:00Z", 0, "05:45 06:00"},
        {"2031-11-02T05:45:00Z", 1, "06:00 06:30"},
        {"2031-11-02T06:15:00Z", 0, "06:15 06:30"},
    };
    for (const auto &[now, segment, times] : cases) {
        WallClock::replace(QDateTime::fromString(now, Qt::ISODate));
        ProgramsModel model;
        model.setSegment(segment);
        EXPECT_EQ(model.segmentStartTime().toUTC().toString("hh:mm ") +
                      model.segmentEndTime().toUTC().toString("hh:mm"),
                  times);
    }
}

TEST_F(Models, ASegmentLosesWhatEndsAndMovesOnAtTheHalfHour)
{
    add("23.1", "10:00", "10:20", "Short");
    add("3.1", "10:30", "11:00", "Next");
    add("7.1", "10:25", "10:30", "Soon");
    setClock("10:19:58");
    ProgramsModel model;
    model.setSegment(0);
    model.obtainDataAsync();
    EXPECT_EQ(column(model, "channelName"), "K7.1 K23.1");
    EXPECT_TRUE(comesToShow(model, "Soon"));
    model.obtainDataAsync();
    EXPECT_EQ(column(model), "Soon");

    setClock("10:29:59");
    EXPECT_TRUE(comesToShow(model, "Next"));
}

TEST_F(Models, OnlyNowIsNowAtEachLoad)
{
    add("7.1", "10:00", "11:00", "A");
    add("7.1", "11:00", "12:00", "B");
    add("7.1", "13:00", "14:00", "AfterGap");
    ProgramsModel model;
    model.setOnlyNow(true);
    model.obtainDataAsync();
    EXPECT_EQ(column(model), "A");

    setClock("10:59:59");
    EXPECT_TRUE(comesToShow(model, "B"));
    setClock("12:30");
    EXPECT_EQ(column(model), "");
    // Between programmes the model is empty but must still wake for the next start, 13:00.
    setClock("12:59:59");
    EXPECT_TRUE(comesToShow(model, "AfterGap"));
}

TEST_F(Models, AProgrammeThatOverrunsStaysAndKeepsNoTimerBusy)
{
    add("7.1", "09:00", "10:00", "Match");
    setClock("09:30");
    ProgramsModel model;
    model.setOnlyNow(true);
    model.obtainDataAsync();
    // The model has loaded Match with its end at 10:00; the guide now says 10:30. A wake-up
    // reckoned from the old end would be overdue and fire over and over, which the half second
    // below would show as further loads.
    add("7.1", "09:00", "10:30", "Match");
    setClock("10:15");

    const QSignalSpy loads(&model, &ProgramsModel::itemsCountChanged);
    runFor(500ms);
    EXPECT_EQ(column(model), "Match");
    EXPECT_EQ(loads.size(), 0);
}

} // namespace
} // namespace velmo::test
