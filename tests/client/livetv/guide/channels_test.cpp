/*
 * Turns raw channel settings into names, logo addresses, a sorted list and the editor's rows, and
 * checks each result. The tests start from the fixture's four channels, one of them hidden, or put
 * their own entries in their place. Lookups and navigation then run on the list built from those
 * entries, so the order and the hidden flag decide what they find.
 */
#include "guidetest.h"

#include "livetv/channels/editchannelsmodel.h"
#include "settings/localsettings.h"

#include <QSignalSpy>

namespace velmo::test {
namespace {

using Channels = GuideTest;

QString idsOf(const QList<LiveTvChannelItemPtr> &channels)
{
    QStringList ids;
    for (const LiveTvChannelItemPtr &channel : channels)
        ids << channel->virtualId();
    return ids.join(' ');
}

TEST_F(Channels, TakeTheFirstNameThatCounts)
{
    const QVariantMap both{{"major_name", "Major"}, {"name_short", "Short"}};
    // An empty service_name still keeps manual_name out, as the third case shows, yet it gives way
    // to the names in details.
    const std::pair<QVariantMap, QString> cases[] = {
        {{{"service_name", "KULX"}, {"manual_name", "Mine"}, {"details", both}}, "KULX"},
        {{{"manual_name", "Mine"}, {"details", both}}, "Mine"},
        {{{"service_name", ""}, {"manual_name", "Mine"}}, ""},
        {{{"service_name", ""}, {"details", both}}, "Major"},
        {{{"details", QVariantMap{{"name_short", "Short"}}}}, "Short"},
    };
    for (const auto &[entry, name] : cases)
        EXPECT_EQ(LiveTvChannelItem(entry).name(), name);
}

TEST_F(Channels, ALogoKeyStaysOneSegmentOfItsAddress)
{
    client().localSettings()->setServerHost("maker.test");
    const LiveTvChannelItem item({{"details", QVariantMap{{"major_name", "A B/../%1?"}}}});
    // The key is lower-cased and loses its space; each slash becomes %2F, so "/../" cannot climb
    // out of its segment.
    EXPECT_EQ(item.iconOff(), "http://maker.test/api/v2/livetv/major/ab%2F..%2F%251%3F/image/off");
}

TEST_F(Channels, FollowTheSavedSettingInTheOrderOfTheirNumbers)
{
    QVariantMap recordable = channel("7.10");
    recordable["details"] = QVariantMap{{"is_recordable", true}};
    recordable["frequency"] = "177000000";
    // The spy has to exist before save(), whose rebuild of the list is awaited through this
    // signal.
    QSignalSpy rebuilt(&channels(), &LiveTvChannelsData::dataChanged);
    client().deviceSettings()->setChannels(
        QVariantList{channel("13.1"), recordable, channel("7.2"), channel("2.1", true), channel("7")});
    client().deviceSettings()->save();
    ASSERT_TRUE(rebuilt.wait(patience.count()));

    // Major and minor parts compare as whole numbers: 7.10 comes after 7.2, and a bare 7 before
    // both.
    EXPECT_EQ(idsOf(channels().getChannelsList()), "2.1 7 7.2 7.10 13.1");
    EXPECT_EQ(idsOf(channels().getFilteredChannelsList()), "7 7.2 7.10 13.1");
    EXPECT_EQ(channels().getFirstMajorChannel()->virtualId(), "7");
    EXPECT_TRUE(channels().hasRecordable());
    const QVariantMap found = channels().getVarChannelById("7.10").toMap();
    EXPECT_EQ(found.size(), 12);
    EXPECT_EQ(found["frequency"], 177000000);
}

TEST_F(Channels, ADamagedListIsSortedAndMatchesNoId)
{
    // Two hundred equal entries strain the sort, which needs a comparison that puts neither of two
    // equals first.
    setChannels(QVector<QVariant>(200, "no map").toList());
    EXPECT_EQ(channels().getChannelsList().size(), 200);
    EXPECT_FALSE(channels().getChannelByVirtualId(""));
    EXPECT_FALSE(channels().getVarChannelByVirtualId("7.1").isValid());
}

TEST_F(Channels, NavigationGoesRoundTheVisibleOnes)
{
    using Data = LiveTvChannelsData;
    // The ring is 3.1, 7.1, 23.1. A hidden or empty starting point has no neighbour.
    const std::tuple<QString, Data::ChannelDirection, QString> cases[] = {
        {"7.1", Data::NextChannel, "23.1"},     {"23.1", Data::NextChannel, "3.1"},
        {"3.1", Data::PreviousChannel, "23.1"}, {"7.1", Data::CurrentChannel, "7.1"},
        {"9.1", Data::NextChannel, ""},         {"", Data::NextChannel, ""},
    };
    for (const auto &[from, direction, to] : cases)
        EXPECT_EQ(channels().getNextChannel(from, direction).toMap()["virtualId"].toString(), to);
}

TEST_F(Channels, TheEditorListsHiddenOnesTooAndHandsOutCopies)
{
    EditChannelsModel model;
    EXPECT_EQ(model.get(0), nullptr);
    model.obtainData();
    EXPECT_EQ(column(model, "virtualChannelId"), "3.1 7.1 9.1 23.1");
    EXPECT_EQ(column(model, "isFiltered"), "false false true false");
    // The caller owns the copy, hence the unique_ptr. Rows out of range are clamped: 99 gives the
    // last, -1 the first.
    EXPECT_EQ(std::unique_ptr<QObject>(model.get(99))->property("name"), "K23.1");
    EXPECT_EQ(std::unique_ptr<QObject>(model.get(-1))->property("name"), "K3.1");
    EXPECT_FALSE(model.data(model.index(0), 145).isValid());
}

} // namespace
} // namespace velmo::test
