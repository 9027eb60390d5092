#pragma once

#include "brcm/cloudtvbrcm.h"
#include "brcm/demodulator.h"
#include "filteringtunerservice.h"
#include "tables/mapfollower.h"

#include <tunerdrive/tvtunermxl603.h>

namespace velmo {

class LocalSettings;

/// The service of a built-in tuner: an MxL603 picks the frequency, a frontend demodulates it, and a parser
/// band splits the stream for the player, the filters and the record pump.
class TVTunerServiceBrcm final : public FilteringTunerService {
public:
    /// Tuner 0 or 1. The host and the settings must outlive it.
    TVTunerServiceBrcm(int tunerId, const TunerHost &host, const LocalSettings &settings);
    ~TVTunerServiceBrcm() override;

    /// Whether the box has built-in tuners at all.
    static bool hasFrontendInterface();

    bool init() override;
    /// A second call keeps what the first one opened.
    bool start() override;
    /// Also gives the frontend back, so it is final. No scan may run.
    bool stop() override;
    bool stopTune() override;

    void tune(uint frequency) override;
    uint frequency() override;
    bool tunerTuned(uint frequency) override { return m_tuner.tuned(frequency); }
    bool frontendTuned(uint frequency) override;
    bool frontendLocked(uint frequency) override;
    int getParseband() override { return m_parseband; }
    void updateStatus() override;

    void follow(const QVector<uint> &programs) override;
    void readMaps() override;

    bool startZuvadAR(bool start) override;
    /// Sends every programme of this frequency that may be recorded to the cloud recording library.
    void record() override;
    void recordProgram(uint programNumber) override;

private:
    NEXUS_PidChannelHandle getPidChannel(int pid) override;
    void closePidChannel(NEXUS_PidChannelHandle channel) override;
    bool createScanSession(std::chrono::milliseconds timeout) override;

    bool openParserBand();
    void openRecordPump();
    /// False when no lock can follow.
    bool retune(uint frequency);
    static void lockCallback(void *context, int frequency);

    TvTunerMxl603 m_tuner;
    Demodulator m_demodulator;
    /// Keeps two threads from tuning the two chips to different frequencies. The lock callback never takes
    /// it.
    std::mutex m_tuneMutex;
    /// What each frequency carried when it was left.
    std::map<uint, std::vector<Service>> m_remembered;
    std::atomic<int> m_parseband{-1};
    std::optional<MapFollower> m_maps;
    std::atomic<bool> m_zuvadARStarted{false};
    ZuvadARBRCM m_zuvadAR;
};

} // namespace velmo
