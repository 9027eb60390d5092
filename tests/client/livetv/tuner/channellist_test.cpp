/*
 * Checks the frequency plans, the numbers that cable programmes get from their frequency, and the
 * list that remains of what a scan has found. The first three tests call the functions directly
 * with made-up values. The last one runs a TVScanner on a tuner without a service, so its channels
 * have to come from the null scanner.
 */
#include "livetv/scan/channelplan.h"
#include "livetv/scan/foundchannels.h"

#include <kvtree/json.h>
#include <support/testing.h>
#include <tuners.h>

using namespace velmo;
using namespace velmo::test;
using testing::ElementsAre;

namespace {

// A video PID of 0 makes a programme without a picture.
Service programme(const QString &id, const QString &name, uint videoPid = 49)
{
    Service service;
    service.virtualChannelId = id;
    service.name = name;
    service.videoPid = videoPid;
    return service;
}

TEST(ChannelPlan, FrequenciesAtTheEdgesOfTheBands)
{
    // Zero means that the plan has no such channel. The cable frequencies do not rise with the
    // number: channel 94 lies at 645 MHz, 95 at 93 and 100 at 651.
    const struct {
        int channel;
        uint broadcastMhz;
        uint cableMhz;
    } cases[] = {{1, 0, 0},      {2, 57, 57},    {4, 69, 69},    {5, 79, 79},    {6, 85, 85},
                 {7, 177, 177},  {13, 213, 213}, {14, 473, 123}, {22, 521, 171}, {23, 527, 219},
                 {69, 803, 495}, {70, 0, 501},   {94, 0, 645},   {95, 0, 93},    {99, 0, 117},
                 {100, 0, 651},  {133, 0, 849},  {134, 0, 0}};
    for (const auto &each : cases) {
        const auto mhz = [&](auto modulation) {
            return ChannelPlan(modulation).calcFrequency(each.channel) / 1e6;
        };
        EXPECT_EQ(mhz(TVTunerModulation::ModulationVSB), each.broadcastMhz) << each.channel;
        EXPECT_EQ(mhz(TVTunerModulation::ModulationQAM), each.cableMhz) << each.channel;
        EXPECT_EQ(mhz(TVTunerModulation::ModulationEDTA), 0) << each.channel;
    }
}

TEST(ChannelPlan, ACableProgrammeIsNumberedAfterItsChannel)
{
    for (int channel = 2; channel <= 133; ++channel) {
        const uint frequency = ChannelPlan(TVTunerModulation::ModulationQAM).calcFrequency(channel);
        // Channels 5 and 6 lie off the regular grid and come out as number 0, which gives "0.3".
        EXPECT_EQ(createVirtualId(frequency, 3),
                  QString("%1.3").arg(channel == 5 || channel == 6 ? 0 : channel));
    }
    // Above the plan the count goes on in steps of 6 MHz: 133 is at 849, so 999 is 133 + 150 / 6 =
    // 158.
    EXPECT_EQ(createVirtualId(999'000'000, 1), "158.1");
    EXPECT_EQ(createVirtualId(1'000'000'000, 1), "0.1");
}

TEST(FoundChannels, DoublesAndProgrammesWithoutAPictureOrNumberAreLeftOut)
{
    // The 7.1 of the middle entry has to survive, neither the first nor the last. The 7.2 without
    // a picture must not displace the later one that has one.
    std::vector<Transponder> found = {
        {177'000'000, {programme("7.1", "beside")}},
        {177'049'999, {programme("7.1", "kept"), programme("7.2", "radio", 0), programme("", "no number")}},
        {177'099'999, {programme("7.1", "double"), programme("7.2", "picture")}},
    };
    removeInvalidPrograms(found);
    EXPECT_THAT(describe(channelRecords(found)), ElementsAre("7.1 kept", "7.2 picture"));
}

TEST(FoundChannels, TheNullScannerHasAListOfItsOwn)
{
    const FakeTunerHost host;
    TVTuner tuner(host, nullptr);
    LocalSettings settings("/tmp/user");
    settings.setUseNullscanner(true);
    TVScanner scanner(&tuner, nullptr, settings);
    EXPECT_FALSE(scanner.init(TVTunerModulation::ModulationUnknown));
    ASSERT_TRUE(scanner.init(TVTunerModulation::ModulationVSB));
    scanner.setState(LiveTVScanStates::ScanRun);
    ASSERT_TRUE(waitUntil([&] { return scanner.state() == LiveTVScanStates::ScanDone; }));

    const QVariant channels = scanner.ScannedChannelsToVariant();
    ASSERT_EQ(channels.toList().size(), 51);
    // The text is compared as a whole, so the order of the keys counts, and also that program_id
    // is a number while source_id and frequency are strings.
    EXPECT_EQ(json::FastWriter().write(channels.toList().first()),
              R"({"audio":[{"lang":"eng","pid":52},{"lang":"spa","pid":53}],"frequency":"177000000",)"
              R"("program_id":1,"service_name":"WABC-DT","source_id":"1","video":{"pid":49},)"
              R"("virtual_channel_id":"7.1"})");
}

} // namespace
