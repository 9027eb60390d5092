/*
 * Tries a single frequency on a tuner and gives back the transponder found there. Tuning, waiting
 * for the lock and reading the programmes follow one another on the calling thread, and a failure
 * at either of the last two stages gives an empty result.
 */
#include "scanfreq.h"

#include "channelplan.h"
#include "livetv/tuner/tvtuner.h"

#include <basekit/logger.h>

namespace velmo {

namespace {

/// Cable operators often send no channel table.
void numberCableProgrammes(Transponder &transponder)
{
    for (Service &service : transponder.services) {
        if (!service.virtualChannelId.isEmpty())
            continue;
        service.name.clear();
        // The number is built from frequency and programme: 195,000,000 Hz and programme 3 give
        // "10.3".
        service.virtualChannelId = createVirtualId(service.frequency, service.programNumber);
        logDebug() << "Creating virtual channel for empty QAM freq" << service.frequency << "program"
                   << service.programNumber << "virtual id" << service.virtualChannelId;
    }
}

} // namespace

std::optional<Transponder> scanFreq(TVTuner &tuner, uint frequency)
{
    const int id = tuner.getID();
    logDebug() << "scanning freq" << frequency << "on tuner" << id;
    tuner.setVirtualId({});
    tuner.tune(frequency);
    // A timeout alone doesn't end the attempt; the locked() check on this very frequency decides.
    if (!tuner.waitForLock())
        logInfo() << "tuner" << id << "timeout waiting for lock status";
    if (!tuner.locked(frequency)) {
        logInfo() << "tuner" << id << "failed to lock frequency" << frequency;
        return {};
    }
    logInfo() << "tuner" << id << "succesfully locked to frequency" << frequency;

    ScanSettings settings;
    settings.frequency = frequency;
    settings.scrambledTest = true;
    std::optional<Transponder> found;
    if (tuner.scan(settings)) {
        found = tuner.transponder();
        // Programmes from other modulations keep an empty number, and channelRecords() later
        // leaves them out.
        if (tuner.modulation() == TVTunerModulation::ModulationQAM)
            numberCableProgrammes(*found);
    } else {
        logInfo() << "tuner" << id << "failed to scan frequency" << frequency;
    }
    logDebug() << "scanning freq" << frequency << "on tuner" << id << "done";
    return found;
}

} // namespace velmo
