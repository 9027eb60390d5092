#pragma once

#include "livetv/tuner/filteringtunerservice.h"

#include <nexus/playpump.h>

#include <QTimer>

#include <future>

namespace velmo {

class Edta;
class MediaPlayerManager;

/// The tuning adapter as a tuner. Its "frequencies" are channel numbers, and its one programme is whatever
/// the stream carries: while that plays, its tables are read every two seconds, on the thread pool. Lives on
/// the GUI thread.
class TVTunerServiceEdta : public FilteringTunerService {
public:
    TVTunerServiceEdta(int id, const TunerHost &host, Edta &edta, const MediaPlayerManager &player);
    ~TVTunerServiceEdta() override;

    bool init() override { return true; }
    bool start() override { return true; }
    /// Cuts a reading short and waits for it.
    bool stop() override;
    bool stopTune() override { return false; }
    void tune(uint channel) override;
    uint frequency() override { return m_channel; }
    int getParseband() override { return -1; }
    void record() override {}

    bool scan(const ScanSettings &) override { return false; }
    bool videoPIDIsScrambled(int) override { return false; }
    /// As it was when programScanned() was last emitted.
    Transponder transponder() const override;

protected:
    NEXUS_PidChannelHandle getPidChannel(int pid) override;
    void closePidChannel(NEXUS_PidChannelHandle channel) override;
    bool createScanSession(std::chrono::milliseconds timeout) override;
    void filterScanned(uint pid, uint program) override;

private:
    void handlePlayerStateChanged(bool playing);
    void edtaScanTimerHandler();
    void doEdtaScan();
    bool readTable(FilterType type, uint program, uint pid, std::chrono::milliseconds timeout);

    Edta &m_edta;
    QTimer m_scanTimer{this};
    std::atomic<uint> m_channel{0};
    std::atomic<bool> m_stopping{false};
    /// The next reading announces its programme even if that is the same as before.
    bool m_announceAnew = false;

    // The reading's own.
    uint m_lastProgram = 0;
    uint m_lastPatVersion = 0;
    /// The player may close a playpump, and open another, while it has channels of ours.
    std::map<NEXUS_PidChannelHandle, NEXUS_PlaypumpHandle> m_playpumps;

    mutable std::mutex m_mutex;
    Transponder m_transponder;
    std::shared_future<void> m_reading;
};

} // namespace velmo
