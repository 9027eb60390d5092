/*
 * Sets up two tuners and runs channel scans over them. The constructor sets the modulation before
 * it starts each tuner, and scanner() takes over that of the first. scanChannels() makes a new
 * scanner for each scan and hands its records to describe().
 */
#include "tuners.h"

#include "livetv/tuner/tvtunerservicebrcm.h"

#include <support/testing.h>

namespace velmo::test {

Tuners::Tuners(TVTunerModulation::Modulation modulation)
    : first(host, std::make_unique<TVTunerServiceBrcm>(0, host, settings)),
      second(host, std::make_unique<TVTunerServiceBrcm>(1, host, settings))
{
    for (TVTuner *tuner : {&first, &second}) {
        tuner->setModulation(modulation);
        EXPECT_TRUE(tuner->start());
    }
}

std::unique_ptr<TVScanner> Tuners::scanner()
{
    auto scanner = std::make_unique<TVScanner>(&first, &second, settings);
    // Connected before init(), so that the host also learns of a state change made there. The
    // handler writes to this object's host, so the scanner must not outlive it.
    QObject::connect(scanner.get(), &TVScanner::stateChanged,
                     [this, scanner = scanner.get()] { host.scanning = scanner->running(); });
    scanner->init(first.modulation());
    return scanner;
}

QStringList Tuners::scanChannels()
{
    const auto scan = scanner();
    scan->setState(LiveTVScanStates::ScanRun);
    EXPECT_TRUE(waitUntil([&] { return scan->state() == LiveTVScanStates::ScanDone; }, 120s));
    return describe(scan->ScannedChannelsToVariant());
}

QStringList describe(const QVariant &channels)
{
    QStringList lines;
    for (const QVariant &channel : channels.toList()) {
        const QVariantMap record = channel.toMap();
        lines << record["virtual_channel_id"].toString() + ' ' + record["service_name"].toString();
    }
    // Sorted as text, so 10.1 comes before 7.1.
    lines.sort();
    return lines;
}

} // namespace velmo::test
