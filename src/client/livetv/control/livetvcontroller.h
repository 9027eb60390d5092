#pragma once

#include "cloudrecording.h"
#include "livetv/collector/livetveitmonitor.h"
#include "livetv/collector/watchedguide.h"
#include "recordingcontrol.h"
#include "scancontrol.h"
#include "servicelist.h"
#include "tunecontrol.h"
#include "tunerset.h"

#include <QThread>

namespace velmo {

/// Holds the parts of live TV and the thread on which they work, and starts them from the device settings:
/// the tuners when the modulation is known, the last channel when there is a list. Owned by LiveTV.
///
/// The live-TV thread waits for tuners and for the player's thread, never for the GUI thread; and nobody
/// waits for it, except shutDown().
class LiveTVController : public QObject, public TunerHost {
    Q_OBJECT

public:
    LiveTVController();
    ~LiveTVController() override;

    /// Ends live TV, a scan, the tuners and the thread, while the player still exists. GUI thread.
    void shutDown();

    bool scanRunning() const override { return scan.scanRunning(); }
    bool recordable(uint frequency, uint program) const override
    {
        return services.recordable(frequency, program);
    }
    bool zuvadARStarted() const override { return cloud.started(); }

    /// Answers the channel that it chose, or nothing when there was no tuner to set. Any thread.
    std::optional<QString> initTunersStatus();
    /// On the live-TV thread.
    void setModulation(TunerSet::Modulation modulation);

    // Each part's header tells which threads may use it.
    CloudRecording cloud;
    ServiceList services;
    TunerSet tuners{*this, this};
    ScanControl scan{tuners, this};
    WatchedGuide watchedGuide{services};
    TuneControl tuning{*this, tuners, services, watchedGuide, this};
    RecordingControl recordings{tuners, tuning, this};

signals:
    void modulationSet();
    /// The guide collector's.
    void allAskedForTime();

private:
    /// The last channel, or where that is gone, the first; empty without channels.
    QString startChannel() const;
    void modulationChanged();
    void init();
    void channelsChanged();
    void onChannelsMoved(uint frequency, const QVariantMap &programs);
    void onScanBeginning();
    void onScanEnded(bool newList);
    void collectGuide(bool on);

    LiveTVEITMonitor m_collector{tuners.find(1), services};
    QThread m_thread;
    bool m_initialised = false;
    /// The next channel list starts live TV: the first that is loaded, and a scan's.
    bool m_showNextList = true;
};

} // namespace velmo
