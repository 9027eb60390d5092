/*
 * Runs whole channel scans on a simulated broadcast and checks the announced states, the stored
 * list and what plays afterwards. A test sets what is on the air, starts a scan and calls
 * statesUntil, which waits for a state and empties the spy, so the next call sees just what came
 * later. ScanDone ends a scan that ran through, even if it found nothing; ScanStop ends one that
 * was stopped or whose result could not be stored or saved. The settings have to be loaded with
 * switchOn before a scan can store channels.
 */
#include "livetvtest.h"

#include "livetv/guide/livetvdatabase.h"

#include <basekit/wallclock.h>

#include <QDir>

namespace velmo::test {
namespace {

using namespace smallair;
using States = LiveTVScanStates;

class Scanning : public LiveTVTest {
protected:
    /// The states announced since the last call, up to this one.
    QList<int> statesUntil(int last)
    {
        // When the wait runs out the test fails here, but the states heard so far are still
        // returned, so the caller's comparison shows how far the scan got.
        EXPECT_TRUE(waitUntil([&] { return !states.isEmpty() && states.last().first() == last; }));
        QList<int> heard;
        while (!states.isEmpty())
            heard << states.takeFirst().first().toInt();
        return heard;
    }

    static QString storedIds()
    {
        QStringList ids;
        for (const QVariant &record : settings().channelsList())
            ids << record.toMap().value("virtual_channel_id").toString();
        // The order is that of text, so 14.1 comes before 7.1.
        ids.sort();
        return ids.join(' ');
    }

    QSignalSpy states{&tv(), &LiveTV::scanStateChanged};
};

TEST_F(Scanning, AScanReplacesTheListAndStartsItsFirstChannel)
{
    client().localSettings()->setLastChannel(green.id);
    switchOn();
    ASSERT_TRUE(plays(green));
    // Green stays on the air, so if the newcomer plays after the scan it is for being first in the
    // new list and not because green is gone. Blue and yellow are off the air and must drop out of
    // the list.
    const Channel newcomer{"5.1", "NEW", 79, 1, "yellow", yellow.tone, ""};
    broadcast({newcomer, red, green});

    const QSignalSpy found(&tv(), &LiveTV::scanFoundChannels);
    tv().startScan();
    tv().pauseScan();
    ASSERT_EQ(statesUntil(States::ScanPause), (QList<int>{States::ScanRun, States::ScanPause}));
    EXPECT_TRUE(tv().scanRunning() && !player().isLivetv());
    // A paused scan still counts as running, so a channel change, another modulation and a second
    // start are refused, each with a log line of its own.
    tv().setVirtualChannel(red.id);
    tv().setModulation(TVTunerModulation::ModulationQAM);
    tv().startScan();
    EXPECT_TRUE(logs("scan is running, ignore") && logs("scan is runnign") &&
                logs("a previous scan is running"));

    tv().resumeScan();
    ASSERT_EQ(statesUntil(States::ScanDone), (QList<int>{States::ScanRun, States::ScanDone}));
    EXPECT_EQ(storedIds(), "5.1 7.1 7.2");
    // The file is read without waiting, so it must have been saved by the time ScanDone is
    // announced.
    EXPECT_TRUE(readFile("/.velmo/devicesettings.json").contains("NEW"));
    EXPECT_EQ(found.last().first().toList().first(), QVariantMap({{"id", "5.1"}, {"name", "NEW"}}));
    EXPECT_TRUE(plays(newcomer));

    // The same result again changes no setting, and must end the same way.
    tv().startScan();
    ASSERT_EQ(statesUntil(States::ScanDone), (QList<int>{States::ScanRun, States::ScanDone}));
    EXPECT_TRUE(waitUntil([] { return player().isLivetv(); }));
    EXPECT_TRUE(plays(newcomer));
}

TEST_F(Scanning, WhatTheViewerHidesStaysHiddenForItsSourceAndNumber)
{
    const QJsonObject film{{"film", media::path("plain-red.ts")}};
    // Antenna and cable give the same numbers to different channels. If hiding went by number
    // alone, hiding B would hide D as well, and hiding C would hide A.
    const auto antenna =
        onair::station(177, {onair::channel("7.1", "A", film), onair::channel("7.2", "B", film)});
    const auto cable = onair::station(
        231, {onair::channel("7.1", "C", film), onair::channel("7.2", "D", film)}, {{"modulation", "QAM"}});
    const auto hiddenAfterScan = [&](TVTunerModulation::Modulation source) {
        tv().setModulation(source);
        tv().startScan();
        EXPECT_EQ(statesUntil(States::ScanDone), (QList<int>{States::ScanRun, States::ScanDone}));
        QStringList names;
        for (const QVariant &record : settings().channelsList()) {
            if (record.toMap()["is_filtered"].toBool())
                names << record.toMap()["service_name"].toString().trimmed();
        }
        return names.join(' ');
    };
    // As a box stored it that knew of no sources.
    switchOn();
    // A number hidden before any scan counts for the antenna: the cable scan below hides nothing,
    // the antenna scan hides B.
    ASSERT_TRUE(settings().setVirtualChannelIsFiltered("7.2", true));

    onair::broadcast({antenna, cable});
    EXPECT_EQ(hiddenAfterScan(TVTunerModulation::ModulationQAM), "");
    ASSERT_TRUE(settings().setVirtualChannelIsFiltered("7.1", true));
    EXPECT_EQ(hiddenAfterScan(TVTunerModulation::ModulationVSB), "B");

    // B is off the air for one scan. Its mark must outlast that, so that it is hidden again when
    // it returns.
    onair::broadcast({onair::station(177, {onair::channel("7.1", "A", film)}), cable});
    EXPECT_EQ(hiddenAfterScan(TVTunerModulation::ModulationVSB), "");
    onair::broadcast({antenna, cable});
    EXPECT_EQ(hiddenAfterScan(TVTunerModulation::ModulationVSB), "B");
    ASSERT_TRUE(settings().setVirtualChannelIsFiltered("7.2", false));
    EXPECT_EQ(hiddenAfterScan(TVTunerModulation::ModulationVSB), "");
    EXPECT_EQ(hiddenAfterScan(TVTunerModulation::ModulationQAM), "C");
}

TEST_F(Scanning, NothingPlaysByItselfWhereAllChannelsAreHidden)
{
    switchOn();
    ASSERT_TRUE(plays(red));
    // Red will be the one channel on the air and stays hidden through the scan, so the new list
    // has nothing to start with.
    ASSERT_TRUE(settings().setVirtualChannelIsFiltered(red.id, true));
    broadcast({red});
    tv().startScan();
    ASSERT_EQ(statesUntil(States::ScanDone), (QList<int>{States::ScanRun, States::ScanDone}));
    ASSERT_TRUE(logs("virtual channel data is empty"));
    EXPECT_FALSE(player().isLivetv());
}

TEST_F(Scanning, ANumberThatAnotherStationTakesLosesItsOldGuide)
{
    LiveTvDatabase *guide = LiveTvDatabase::instance();
    const quint32 now = WallClock::secsSinceEpoch();
    for (const Channel &channel : {red, blue})
        ASSERT_TRUE(guide->addProgram(channel.id, now, 3600, 1, "Old show", "", "TV-G"));
    broadcast({red, {blue.id, "OTHER", 79, 1, "yellow", yellow.tone, ""}});

    switchOn();
    tv().startScan();
    ASSERT_EQ(statesUntil(States::ScanDone), (QList<int>{States::ScanRun, States::ScanDone}));
    const auto keepsOldShow = [&](const Channel &channel) {
        const LiveTvProgramInfos programs = guide->queryByChannelOverlapping(channel.id, now, now + 60);
        return std::any_of(programs.begin(), programs.end(),
                           [](const LiveTvProgramInfo &program) { return program.title == "Old show"; });
    };
    // Red's entry has to be found first, since blue's absence proves nothing until the guide can
    // be read.
    EXPECT_TRUE(waitUntil([&] { return keepsOldShow(red); }));
    EXPECT_FALSE(keepsOldShow(blue));
}

TEST_F(Scanning, AScanThatIsStoppedOrFindsNothingLeavesTheChannels)
{
    switchOn();
    ASSERT_TRUE(plays(red));
    QSignalSpy progress(&tv(), &LiveTV::scanProgress);
    tv().setModulation(TVTunerModulation::ModulationQAM);
    tv().startScan();
    ASSERT_TRUE(waitUntil([&] { return progress.size() > 5; }));
    tv().stopScan();
    // The channel is chosen before the stop has been announced, and the choice must still be
    // carried out.
    tv().setVirtualChannel(blue.id);
    ASSERT_EQ(statesUntil(States::ScanStop), (QList<int>{States::ScanRun, States::ScanStop}));

    EXPECT_EQ(storedIds(), "14.1 14.2 7.1 7.2");
    EXPECT_TRUE(plays(blue));

    // With nothing on the air the scan still ends as done, but the old list stays, and so does the
    // old modulation although QAM was asked for.
    broadcast({});
    tv().startScan();
    ASSERT_EQ(statesUntil(States::ScanDone), (QList<int>{States::ScanRun, States::ScanDone}));
    EXPECT_EQ(storedIds(), "14.1 14.2 7.1 7.2");
    EXPECT_EQ(settings().modulation(), "8VSB");
}

TEST_F(Scanning, AFailedStoreOrSaveEndsAsAStopAndTheNextScanWorks)
{
    client().localSettings()->setUseNullscanner(true);
    // No modulation has been chosen yet, so this start is refused without a state. Otherwise the
    // list compared after the next scan would have a ScanRun too many.
    tv().startScan();
    EXPECT_TRUE(logs("invalid modulation"));

    // Settings that are not loaded take nothing.
    tv().setModulation(TVTunerModulation::ModulationVSB);
    tv().startScan();
    ASSERT_EQ(statesUntil(States::ScanStop), (QList<int>{States::ScanRun, States::ScanStop}));

    switchOn();
    const QString file = "/.velmo/devicesettings.json";
    // A directory that is not empty takes the file's name, so the settings cannot be written there
    // until it is removed.
    ASSERT_TRUE(QFile::remove(file) && QDir().mkpath(file + "/in the way"));
    tv().startScan();
    ASSERT_EQ(statesUntil(States::ScanStop), (QList<int>{States::ScanRun, States::ScanStop}));
    EXPECT_TRUE(log.contains("device settings were not saved"));

    ASSERT_TRUE(QDir(file).removeRecursively());
    settings().save();
    tv().startScan();
    ASSERT_EQ(statesUntil(States::ScanDone), (QList<int>{States::ScanRun, States::ScanDone}));
    EXPECT_FALSE(settings().dirty());
}

TEST_F(Scanning, TheProgramEndsInTheMiddleOfAScan)
{
    switchOn();
    tv().startScan();
    EXPECT_EQ(statesUntil(States::ScanRun).size(), 1);
    tv().shutDown();
    // There is no wait here: the scan must be over by the time shutDown returns.
    EXPECT_FALSE(tv().scanRunning());
}

} // namespace
} // namespace velmo::test
