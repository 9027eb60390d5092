/*
 * Checks the programme items that the factory hands out: the texts and roles they give a view,
 * which requests share an item, and how corrections, recordings and the passing of time reach
 * them. A request by LiveTvProgramInfo yields a shared item, a repeated one updates that same
 * item, and setRecordingInfo() marks items from outside. A copy stands apart from this until it is
 * refreshed.
 */
#include "guidetest.h"

#include "livetv/guide/livetvprogramitemfactory.h"

#include <QSignalSpy>

namespace velmo::test {
namespace {

using Factory = LiveTvProgramItemFactory;

class Programs : public GuideTest {
protected:
    // The two ids are the same for each info, so the items of one test are told apart by their
    // times.
    static LiveTvProgramInfo info(const QString &start, const QString &end, const QString &title = "News")
    {
        LiveTvProgramInfo info;
        info.programDbId = "17.1";
        info.channelId = "7.1";
        info.startTime = at(start);
        info.endTime = at(end);
        info.title = title;
        return info;
    }

    // Hands the factory a whole new list with one half-hour recording, so a mark from an earlier
    // call goes if it is not in it. The RecordingItem ends with this function; what the tests read
    // later is what was taken from it.
    static void record(const QString &start, RecordingStatus::Status status)
    {
        RecordingItem::Fields fields;
        fields.recordingId = "r1";
        fields.channelId = "7.1";
        fields.startTimeEpoch = at(start);
        fields.endTimeEpoch = fields.startTimeEpoch + 1800;
        fields.recordingStatus = status;
        RecordingItem recording(fields);
        Factory::setRecordingInfo({&recording});
    }
};

TEST_F(Programs, TellTheirStartInTheViewersZoneAndForm)
{
    const std::tuple<bool, QString, QString> cases[] = {{true, "21:05", "21:05|"},
                                                        {true, "00:30", "00:30|"},
                                                        {false, "21:05", "9:05|PM"},
                                                        {false, "00:30", "12:30|AM"}};
    for (const auto &[time24, start, told] : cases) {
        client().deviceSettings()->setTime24(time24);
        const LiveTvProgramItem item(info(start, "23:00"));
        EXPECT_EQ(item.startTimeString() + "|" + item.startTimeSuffixString(), told);
    }
    // The 12-hour form is still set from the last case. The title is escaped, and its %1 has to
    // survive: a later arg() on the same text would replace it.
    EXPECT_EQ(LiveTvProgramItem(info("21:05", "22:00", "A < B <img src=%1>")).data(264),
              R"(<span style="font-size:36px">9:05</span><span style="font-size:24px">PM</span> • )"
              "A &lt; B &lt;img src=%1&gt;");
}

TEST_F(Programs, EveryRoleButTwoHasAValue)
{
    LiveTvProgramInfo full = info("10:00", "11:00");
    full.season = "3";
    full.originalDate = "1999";
    full.mediaType = "Sport";
    const LiveTvProgramItem item(full);
    for (int role = 232; role <= 265; ++role)
        EXPECT_EQ(item.data(role).isValid(), !QList({232, 246, 255, 265}).contains(role)) << role;
    // Season and year arrive as text: "3" becomes a number, and a bare "1999" the first of
    // January.
    EXPECT_EQ(item.data(251), 3);
    EXPECT_EQ(item.data(254).toDate(), QDate(1999, 1, 1));
    EXPECT_EQ(item.data(256).toInt(), LiveTvProgramItem::Sports_Event);
    EXPECT_EQ(item.data(236).toTime(), QTime(10, 0));
    EXPECT_EQ(item.data(234).toTime(), QTime(14, 0));
}

TEST_F(Programs, EventNumbersThatCollideKeepTheirOwnItems)
{
    // Event number and channel run together read the same: 1 and 23.1 give 123.1, as do 12 and
    // 3.1. Each channel must still get its own programme.
    add("23.1", "10:00", "11:00", "Cooking", 1);
    add("3.1", "10:00", "11:00", "Football", 12);
    add("3.1", "11:00", "12:00", "Weather", 12);

    const LiveTvProgramItemPtr cooking = channels().getCurrentProgramItemByChannelId("23.1");
    EXPECT_EQ(cooking->info().title, "Cooking");
    EXPECT_EQ(cooking, channels().getCurrentProgramItemByChannelId("23.1"));
    EXPECT_EQ(channels().getCurrentProgramItemByChannelId("3.1")->info().title, "Football");
    EXPECT_TRUE(Factory::get("123.1"));
    EXPECT_FALSE(Factory::get("123"));

    setClock("11:30");
    // This variant gives the caller an object of its own, or null when nothing is on.
    const std::unique_ptr<QObject> copy(channels().getCurrentProgramItemByChannelId_NEW("3.1"));
    EXPECT_EQ(copy->property("title"), "Weather");
    EXPECT_EQ(channels().getCurrentProgramItemByChannelId_NEW("23.1"), nullptr);
}

TEST_F(Programs, FollowWhatTheirStationCorrects)
{
    LiveTvProgramInfo program = info("10:00", "11:00", "Cartoon");
    program.channelVirtualId = "7.1";
    const LiveTvProgramItemPtr item = Factory::get(program);
    program.title = "Film";
    program.ratingTv = "TV-MA";
    // No second item is made, so whoever holds the first sees the correction too.
    EXPECT_EQ(Factory::get(program), item);
    EXPECT_EQ(item->info().title + '|' + item->info().ratingTv, "Film|TV-MA");
}

TEST_F(Programs, ARecordingMarksTheOneThatStartsInItsSecond)
{
    const LiveTvProgramItemPtr item = Factory::get(info("10:00", "11:00"));
    LiveTvProgramItem copy(*item);
    const QSignalSpy changes(item.data(), &LiveTvProgramItem::recordingChanged);

    record("10:00:01", RecordingStatus::FutureOk);
    EXPECT_EQ(changes.size(), 0);
    record("10:00", RecordingStatus::FutureOk);
    EXPECT_TRUE(item->isRecording());
    EXPECT_FALSE(copy.isRecording());
    copy.refresh();
    EXPECT_EQ(copy.property("recordingId"), "r1");
    // The recording ran from 10:00 to 10:30, so the mark is gone at 10:45 though the programme
    // lasts until 11:00.
    setClock("10:45");
    EXPECT_FALSE(item->isRecording());

    record("12:00", RecordingStatus::FutureConflict);
    EXPECT_EQ(item->recordingStatus(), RecordingStatus::Unknown);
    EXPECT_TRUE(Factory::get(info("12:00", "13:00"))->isRecordingWarning());
}

TEST_F(Programs, EndedItemsAreDroppedUnlessSomebodyHoldsThem)
{
    const LiveTvProgramItemPtr held = Factory::get(info("09:00", "10:00"));
    Factory::get(info("10:00", "11:00"));
    Factory::get(info("13:00", "14:00"));
    setClock("12:00");
    Factory::get(info("12:00", "13:00"));

    // The 9:00 and 10:00 items have both ended, but only the first has a holder and stays. The
    // 13:00 item has none either and is kept because it still lies ahead.
    EXPECT_EQ(Factory::find(info("09:00", "10:00")), held);
    EXPECT_FALSE(Factory::find(info("10:00", "11:00")));
    EXPECT_TRUE(Factory::find(info("13:00", "14:00")));
}

} // namespace
} // namespace velmo::test
