/*
 * Runs whole channel scans against simulated stations. broadcast() puts stations on the air,
 * Tuners provides two tuners and the scanner that shares the frequencies out between them, and the
 * tests compare the resulting channel list. What the list cannot show, such as how many
 * frequencies were tried or whether a tuner waited in vain, is read from the log, so the wording
 * of those log lines matters here.
 */
#include <kvtree/json.h>
#include <onair.h>
#include <support/logcapture.h>
#include <support/testing.h>
#include <tuners.h>

using namespace velmo;
using namespace velmo::test;
using namespace velmo::test::onair;
using testing::ElementsAre;
using States = LiveTVScanStates;

namespace {

TEST(ChannelScan, FindsEveryClearChannelWithAPicture)
{
    // Each station tries one reason to be listed or left out. At 533 MHz one programme is
    // scrambled and one has no picture, while 7.4 stays although it is named like 7.1. At 539 MHz
    // three programmes share one PMT PID. The stations at 545 and 551 MHz are too weak and wrongly
    // modulated, and 803 MHz is the last broadcast channel, 69.
    broadcast({
        station(57, {channel("2.1", "FIRST")}),
        station(533, {channel("7.1", "WAAA"), channel("7.2", "PAY", {{"scrambled", true}}),
                      QJsonObject{{"number", "7.3"}, {"name", "DATA"}}, channel("7.4", "WAAA")}),
        station(539, {channel("9.1", "ONE", {{"pmtPid", 48}}), channel("9.2", "PMT", {{"pmtPid", 48}}),
                      channel("9.3", "PID", {{"pmtPid", 48}})}),
        station(545, {channel("11.1", "FAINT")}, {{"level", -92}}),
        station(551, {channel("13.1", "CABLE")}, {{"modulation", "QAM"}}),
        station(803, {channel("69.1", "LAST")}),
    });
    const LogCapture log;
    Tuners tuners;
    const auto scanner = tuners.scanner();
    QList<int> progress;
    QList<int> counts;
    QObject::connect(scanner.get(), &TVScanner::scanProgressChanged,
                     [&](int percent) { progress << percent; });
    QObject::connect(scanner.get(), &TVScanner::channelsFound,
                     [&](const auto &found) { counts << found.size(); });
    scanner->setState(States::ScanRun);
    ASSERT_TRUE(waitUntil([&] { return scanner->state() == States::ScanDone; }, 120s));

    const QVariant channels = scanner->ScannedChannelsToVariant();
    // The order is that of text, not of numbers, so 69.1 comes before 7.1.
    EXPECT_THAT(describe(channels), ElementsAre("2.1 FIRST", "69.1 LAST", "7.1 WAAA", "7.4 WAAA", "9.1 ONE",
                                                "9.2 PMT", "9.3 PID"));
    const QVariantMap first{
        {"audio", QVariantList{QVariantMap{{"lang", "eng"}, {"pid", 0x34u}},
                               QVariantMap{{"lang", "spa"}, {"pid", 0x35u}}}},
        {"frequency", "57000000"},
        {"is_filtered", false},
        {"program_id", "1"},
        {"service_name", "FIRST"},
        {"source_id", "1"},
        {"video", QVariantMap{{"pid", 0x31u}}},
        {"virtual_channel_id", "2.1"},
    };
    EXPECT_THAT(channels.toList(), testing::Contains(QVariant(first)));
    EXPECT_EQ(scanner->ToJson().size(), 7u);

    // Channels 2 to 69 make 68 frequencies; two more reports come on top of these.
    ASSERT_EQ(progress.size(), 70);
    EXPECT_TRUE(std::is_sorted(progress.begin(), progress.end()));
    EXPECT_EQ(progress.last(), 100);
    // Only four stations yield channels: 57, 533, 539 and 803 MHz. None has seven by itself, so
    // the last signal must carry everything found so far.
    ASSERT_EQ(counts.size(), 4);
    EXPECT_EQ(counts.last(), 7);

    EXPECT_EQ(log.count("Scanning freq:"), 68);
    // Both tuners have to appear here, which shows that the second one was given work too.
    EXPECT_TRUE(log.contains("tuner 0 failed to lock") && log.contains("tuner 1 failed to lock"));
    EXPECT_FALSE(log.contains("timeout waiting for lock status"));
}

TEST(ChannelScan, FindsTheRestOfStationsThatDoWrong)
{
    // Ten programmes whose maps never come stand before the one that is complete. Waiting for them
    // must not use up the chance of 4.11.
    QList<QJsonObject> tenWithoutPmt;
    for (int minor = 1; minor <= 10; ++minor)
        tenWithoutPmt << channel(QString("4.%1").arg(minor), "NO MAP", fault("pmt", "silent"));
    broadcast({
        station(57, {channel("2.1", "DARK", fault("video", "silent")),
                     channel("2.2", "DARK", fault("video", "silent")), channel("2.3", "SILENT")}),
        station(63, tenWithoutPmt << channel("4.11", "ELEVEN")),
        station(69, {channel("5.1", "CUT", fault("pmt", "cut")), channel("5.2", "CRC", fault("pmt", "crc")),
                     channel("5.3", "WHOLE")}),
        station(79, {channel("6.1", "CUT PAT")}, fault("pat", "cut")),
        station(85, {channel("7.1", "BAD VCT")}, fault("vct", "crc")),
        station(177, {channel("8.1", "BAD MGT")}, fault("mgt", "cut")),
    });
    // A missing or damaged PMT costs only its own programme. With a damaged PAT or VCT the
    // station's programme is missing from the list, but a damaged MGT does no harm.
    EXPECT_THAT(Tuners().scanChannels(),
                ElementsAre("2.3 SILENT", "4.11 ELEVEN", "5.3 WHOLE", "8.1 BAD MGT"));
}

TEST(ChannelScan, NumbersCableProgrammesThatComeWithoutATable)
{
    // The station at 123 MHz is on cable channel 14 but keeps its own number, 50.1. The one at 651
    // MHz, channel 100, has its programmes numbered 100.1 and 100.2; the blank at the end of the
    // expected text is followed by an empty name.
    broadcast({
        station(123, {channel("50.1", "NAMED")}, {{"modulation", "QAM"}}),
        station(651, {channel("1.1", "A"), channel("1.2", "B")}, {{"modulation", "QAM"}, {"eventTables", 0}}),
    });
    const LogCapture log;
    EXPECT_THAT(Tuners(TVTunerModulation::ModulationQAM).scanChannels(),
                ElementsAre("100.1 ", "100.2 ", "50.1 NAMED"));
    // Programme 0 of a PAT gives the PID of the network table, so waiting for a PMT there would
    // only cost time.
    EXPECT_FALSE(log.contains("timeout waiting data for pid 16 ")) << "the network's table is no map";
}

TEST(ChannelScan, SeesWhatHasChangedSinceTheLastOneAlsoWhereTheTunersStand)
{
    broadcast({station(57, {channel("2.1", "STAYS"), channel("2.2", "GOES")}),
               station(533, {channel("7.1", "GONE")})});
    Tuners tuners;
    EXPECT_THAT(tuners.scanChannels(), ElementsAre("2.1 STAYS", "2.2 GOES", "7.1 GONE"));

    // Leaves both tuners locked to 57 MHz with that station already scanned. The next scan then
    // meets a tuner that need not tune and still remembers 2.2.
    for (TVTuner *tuner : {&tuners.first, &tuners.second}) {
        tuner->tune(57'000'000);
        ASSERT_TRUE(waitUntil([&] { return tuner->locked(57'000'000); }));
        ASSERT_TRUE(tuner->scan({57'000'000, {}, true, false}));
    }
    // Replaces all that was on the air, so 2.2 and the whole station at 533 MHz are gone.
    broadcast({station(57, {channel("2.1", "STAYS")}), station(539, {channel("9.1", "NEW")})});
    runFor(1s);
    const LogCapture log;
    EXPECT_THAT(tuners.scanChannels(), ElementsAre("2.1 STAYS", "9.1 NEW"));
    EXPECT_TRUE(log.contains("already tuned"));
    EXPECT_FALSE(log.contains("timeout waiting for lock status"));
}

TEST(ChannelScan, PausesResumesAndStops)
{
    broadcast({station(57, {channel("2.1", "EARLY")}), station(797, {channel("68.1", "LATE")})});
    const LogCapture log;
    Tuners tuners;
    const auto scanner = tuners.scanner();
    QList<int> states;
    QObject::connect(scanner.get(), &TVScanner::stateChanged, [&](int state) { states << state; });
    // Each frequency handed out ends in one of the two messages that finished() counts. When both
    // numbers are equal, no tuner is busy.
    const auto handedOut = [&] { return log.count("Scanning freq:"); };
    const auto finished = [&] { return log.count("failed to lock") + log.count("done scanning tuner"); };

    scanner->setState(States::ScanRun);
    ASSERT_TRUE(waitUntil([&] { return handedOut() >= 2; }));
    scanner->setState(States::ScanPause);
    // The second pause must change nothing; the list of states at the end holds a single ScanPause
    // between the runs.
    scanner->setState(States::ScanPause);
    const int atPause = handedOut();
    // A pause hands out nothing new, but the tuners may complete the frequencies they already
    // have, hence the wait.
    ASSERT_TRUE(waitUntil([&] { return finished() == atPause; }));
    runFor(300ms);
    EXPECT_EQ(handedOut(), atPause);
    EXPECT_TRUE(scanner->running());

    scanner->setState(States::ScanRun);
    ASSERT_TRUE(waitUntil([&] { return handedOut() > atPause; }));
    scanner->setState(States::ScanStop);
    const int atStop = handedOut();
    // Unlike the pause, the stop is checked without waiting: when setState() returns, no frequency
    // may still be in work.
    EXPECT_EQ(finished(), atStop);
    runFor(300ms);
    EXPECT_EQ(handedOut(), atStop);
    EXPECT_FALSE(scanner->running());

    scanner->setState(States::ScanRun);
    ASSERT_TRUE(waitUntil([&] { return scanner->state() == States::ScanDone; }, 120s));
    // The log has been counting since the first run. A total of 68 means that the run after the
    // stop went on where the scan had left off; starting over would give more.
    EXPECT_EQ(handedOut(), 68);
    EXPECT_THAT(describe(scanner->ScannedChannelsToVariant()), ElementsAre("2.1 EARLY", "68.1 LATE"));
    EXPECT_THAT(states, ElementsAre(States::ScanRun, States::ScanPause, States::ScanRun, States::ScanStop,
                                    States::ScanRun, States::ScanDone));
}

TEST(ChannelScan, CanBeDeletedRunningOrPaused)
{
    Tuners tuners;
    // The same tuners serve both rounds, so the scanner deleted in the first must leave them
    // usable for the second.
    for (const auto state : {States::ScanRun, States::ScanPause}) {
        const LogCapture log;
        auto scanner = tuners.scanner();
        scanner->setState(States::ScanRun);
        // Waits until a frequency has been handed out, so that the deletion meets a scan that is
        // really under way.
        ASSERT_TRUE(waitUntil([&] { return log.contains("Scanning freq:"); }));
        scanner->setState(state);
        scanner.reset();
        EXPECT_TRUE(log.contains("destroying live tv scanner while still running"));
    }
}

} // namespace
