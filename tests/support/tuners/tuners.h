#pragma once

#include "livetv/scan/tvscanner.h"
#include "livetv/tuner/tvtuner.h"
#include "settings/localsettings.h"

namespace velmo::test {

/// Stands in for the live-TV controller.
struct FakeTunerHost final : TunerHost {
    bool scanRunning() const override { return scanning; }
    bool recordable(uint, uint program) const override { return program == recordableProgram; }
    bool zuvadARStarted() const override { return true; }

    std::atomic<bool> scanning{false};
    std::atomic<uint> recordableProgram{0};
};

/// The two built-in tuners, started, on the thread that makes them.
struct Tuners {
    explicit Tuners(TVTunerModulation::Modulation modulation = TVTunerModulation::ModulationVSB);

    /// Ready to run.
    std::unique_ptr<TVScanner> scanner();
    /// Runs a whole channel scan; see describe().
    QStringList scanChannels();

    FakeTunerHost host;
    LocalSettings settings{"/tmp/tuners"};
    TVTuner first;
    TVTuner second;
};

/// Channel records as sorted lines such as "7.1 WAAA".
QStringList describe(const QVariant &channels);

} // namespace velmo::test
