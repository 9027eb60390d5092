// Live TV through the tuning adapter, worked with the remote control.

#include "viewer.h"

#include <smallair.h>

#include <QTest>

#include <csignal>

namespace velmo::test {
namespace {

using namespace smallair;

const QString live = "livetv/LivePage";
const QString scan = "livetv/ScanPage";

// Points are given for a picture 1920 wide and scaled to the real one. At a width of 1280, (1800,
// 300) becomes (1200, 200).
testing::AssertionResult shows(QPoint where, const char *colour)
{
    where = where * tv::screenshot().width() / 1920;
    return tv::waitForPixel(where.x(), where.y(), QColor(colour));
}

testing::AssertionResult showsNotice()
{
    return shows({1800, 300}, "#0E1320");
}

testing::AssertionResult showsAlertStrip()
{
    return shows({170, 114}, "#171D30");
}

// The film is chosen by the channel's colour, so a test can tell from the screen which channel is
// playing.
QJsonObject onCable(const Channel &channel, bool scrambled = false)
{
    return onair::channel(
        channel.id, channel.name,
        {{"film", media::path(QString("plain-%1.ts").arg(channel.colour))}, {"scrambled", scrambled}});
}

/// Its channels are 2 red, 3 green, 4 not subscribed and 5 blue, each on PIDs of its own.
class TuningAdapter : public testing::Test {
protected:
    TuningAdapter()
    {
        onair::broadcast(
            {onair::station(231, {onCable(red), onCable(green), onCable(yellow, true), onCable(blue)},
                            {{"modulation", "QAM"}})});
    }

    /// Makes the box one that has scanned the adapter, and was last on channel 3.
    static void storeScan()
    {
        QVariantList records;
        for (const char *id : {"2", "3", "4", "5"})
            records << QVariantMap{{"virtual_channel_id", id}, {"service_name", ""}, {"frequency", 0}};
        storeChannels(
            {{"channels", records},
             {"livetv", QVariantMap{{"modulation", "EDTA"}}},
             {"client_data", QVariantMap{{"edta_uuid", "uuid:7c1e52a4-0b6d-4f39-9a57-3d80c6e1ad01"}}}});
        Viewer::skipSetup(R"("lastChannel": "3")");
    }

    // Works a second time too: emplace() ends the earlier program, if there is one, before it
    // starts the new one.
    void switchOn()
    {
        adapter.emplace(QStringList{"tuning-adapter"});
        ASSERT_TRUE(adapter->waitForOutput("ready"));
    }

    // A second run of the program passes the condition on to the adapter that is already running.
    // A failure here ends only this function, not the test that called it.
    static void steer(const QString &condition) { ASSERT_EQ(run({"tuning-adapter", condition}).status, 0); }

    std::optional<Program> adapter;
};

TEST_F(TuningAdapter, IsFoundScannedAndTuned)
{
    writeFile("/.velmo/settings2.json", R"({"ftuInitialState": 3})");
    Viewer viewer;
    ASSERT_TRUE(viewer.sees("setup/SetupPage"));
    // The page is opened while the adapter is still off, so the adapter has to turn up in a list
    // that is already showing.
    ASSERT_TRUE(viewer.walks({{"[Tuning adapter] Select", scan}}));
    switchOn();
    ASSERT_TRUE(viewer.client().waitForOutput("XFINITY Video Service (PC)\""));
    ASSERT_TRUE(viewer.walks({{"[XFINITY Video Service (PC)] Select", scan}}));
    // The scan page has its picture in another place than live TV, hence a point of its own.
    ASSERT_TRUE(plays(red, {440, 820}));
    ASSERT_TRUE(viewer.walks({{"[Watch TV] Select", live}}));

    tv::press("Up");
    ASSERT_TRUE(plays(green));
    // Channel 4 is the scrambled one: the box must give the reason instead of a picture, and the
    // next Up must still lead on to 5.
    tv::press("Up");
    ASSERT_TRUE(
        viewer.client().waitForOutput("edtaInfo with \"This channel is not part of your subscription"));
    ASSERT_TRUE(showsNotice());
    tv::press("Up");
    ASSERT_TRUE(plays(blue));
    // The channel must be on disk before the restart, or the client could come back on another
    // one.
    ASSERT_TRUE(waitForSetting("settings2.json", "lastChannel", "5"));

    viewer.restartClient();
    EXPECT_TRUE(viewer.sees(live));
    EXPECT_TRUE(plays(blue));
}

TEST_F(TuningAdapter, IsAskedAgainUntilAnAlertAndAnOutageAreOver)
{
    storeScan();
    switchOn();
    Viewer viewer;
    ASSERT_TRUE(plays(green));
    ASSERT_TRUE(viewer.client().waitForOutput("program id changed"));
    // A change right after a tune would pass for that tune's doing.
    QTest::qWait(2500);

    steer("alert");
    // The alert brings red, the picture of channel 2, although the box is on 3. The 503 that
    // follows shows that the box goes on asking for its own channel.
    ASSERT_TRUE(plays(red));
    ASSERT_TRUE(adapter->waitForOutput("tune to 3: 503"));
    // Two steps lead from 3 over 4 to 5, which is refused as well while the alert lasts.
    tv::press("Up Up");
    ASSERT_TRUE(showsAlertStrip());
    ASSERT_TRUE(adapter->waitForOutput("tune to 5: 503"));
    steer("outage");
    ASSERT_TRUE(showsNotice());
    steer("normal");
    // No key is pressed after the outage, so blue can only come from the box asking for channel 5
    // again by itself.
    EXPECT_TRUE(plays(blue));
}

TEST_F(TuningAdapter, ItsLossIsToldAndThePictureComesBackWithIt)
{
    storeScan();
    Viewer viewer;
    // The adapter has not been started yet, so the notice is the first thing to expect.
    ASSERT_TRUE(showsNotice());
    switchOn();
    ASSERT_TRUE(plays(green));

    // SIGKILL leaves the adapter no chance to take its leave.
    adapter->signal(SIGKILL);
    ASSERT_TRUE(showsNotice());
    switchOn();
    ASSERT_TRUE(plays(green));

    // The adapter's process lives on this time, so the box cannot go by its end.
    steer("stall");
    ASSERT_TRUE(showsNotice());
    steer("normal");
    EXPECT_TRUE(plays(green));
}

} // namespace
} // namespace velmo::test
