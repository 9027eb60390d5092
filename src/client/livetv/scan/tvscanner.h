#pragma once

#include "channelplan.h"
#include "livetv/livetvenums.h"
#include "livetv/tuner/transponder.h"

#include <QVariant>

#include <atomic>
#include <condition_variable>
#include <functional>
#include <mutex>
#include <optional>
#include <thread>

namespace velmo {

namespace json {
class Value;
}
class LocalSettings;
class TVTuner;

/// Finds the channels that the box receives. Each built-in tuner has a worker thread that takes the next
/// frequency of the channel plan whenever it is free; the last one to run out of work ends the scan.
///
/// Made for one scan and owned by the live-TV controller, whose thread steers and deletes it. Its signals
/// come on that thread too, in the order of the events.
class TVScanner : public QObject {
    Q_OBJECT

public:
    using State = LiveTVScanStates::ScanStates;

    /// Either tuner may be null. Both must outlive the scanner.
    TVScanner(TVTuner *tuner0, TVTuner *tuner1, const LocalSettings &settings);
    /// Waits for the workers.
    ~TVScanner() override;

    /// Goes back to the first channel of this modulation's plan, in the state ScanStop.
    bool init(TVTunerModulation::Modulation modulation);
    /// Workers finish the frequency that they are on: ScanStop waits for that, ScanPause does not.
    void setState(State state);
    /// Any thread.
    State state() const { return m_state; }
    bool running() const;

    /// The result, after ScanDone: a list of channel records as the setting "channels" holds them.
    QVariant ScannedChannelsToVariant() const;
    /// Only the names and channel numbers.
    json::Value ToJson() const;

signals:
    /// In percent of the channels that have been handed to a worker.
    void scanProgressChanged(int progress);
    void stateChanged(velmo::LiveTVScanStates::ScanStates state);
    /// A station has been read: all that the scan has found so far, as channel records.
    void channelsFound(const QVariantList &channels);

private:
    /// Starts the workers, wakes them or waits for their end, as the state asks.
    void enter(State state);
    void scanningDone();
    std::vector<Transponder> transponders() const;
    /// Queues the call for the scanner's own thread, where it is dropped if the scan has ended meanwhile.
    void post(const std::function<void()> &call);

    // On the workers' threads.
    void work(TVTuner *tuner);
    /// Waits while the scan is paused. 0 for a channel with nothing to tune; nothing when the work is over.
    std::optional<uint> nextFrequency();
    void pushTransponder(const Transponder &transponder);

    std::vector<TVTuner *> m_tuners;
    const LocalSettings &m_settings;
    std::vector<std::thread> m_workers;
    std::atomic<size_t> m_working{0};
    std::atomic<bool> m_nullScanner{false};

    mutable std::mutex m_mutex;
    std::condition_variable m_stateChange;
    std::atomic<State> m_state{LiveTVScanStates::ScanStop};
    ChannelPlan m_plan{TVTunerModulation::ModulationUnknown};
    int m_channelIndex = 0;
    std::vector<Transponder> m_transponders;
};

} // namespace velmo
