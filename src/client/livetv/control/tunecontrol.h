#pragma once

#include "programfinder.h"
#include "tunequeue.h"

#include <QTimer>

#include <atomic>

namespace velmo {

class TunerHost;

/// Carries out tune requests one at a time: sets the tuner, and for a channel that is to be shown, has the
/// player open live TV. Owned by LiveTVController; lives on the live-TV thread.
class TuneControl : public QObject {
    Q_OBJECT

public:
    TuneControl(const TunerHost &host, TunerSet &tuners, const ServiceList &services, WatchedGuide &guide,
                QObject *parent);

    /// Any thread; never waits for a tune.
    void pushTunerRequest(TuneRequest request);
    /// No request waits or runs. Any thread.
    bool isIdle() const { return m_unfinished == 0; }

    /// Opens live TV in the player, in place of whatever else plays, or only where nothing does.
    void play(bool yields = false);
    void setPlayingTuner(int id);
    /// The channels on this frequency have other programmes: what plays follows its own.
    void lookAgain(uint frequency);

    /// During a channel scan the tuners' reports are the scanner's.
    void connectTunersSignals();
    void disconnectTunersSignals();

signals:
    /// The player's input follows these two. The second comes again whenever the programme's map was read.
    void playingTunerChanged(int tuner);
    void playingProgramChanged(int tuner, uint program);

    /// The station carries the channel that was chosen. Follows playingProgramChanged().
    void channelFound(const QString &virtualChannel);
    /// The station has stopped carrying it. channelFound() comes again when that changes.
    void channelLost(const QString &virtualChannel);
    void tuneBegan();
    void externalTune();
    void virtualChannelChanged(int tuner, const QString &virtualChannel);
    /// A request has been carried out, refused or discarded.
    void requestFinished();
    /// The player is about to be opened, unless the tuning adapter is missing.
    void opening(bool adapterMissing);

    void reportTune(int tunerId, const QString &channelId, const QString &virtualChannelId);
    void reportTunerState(int tunerId, uint freq, bool lock);

private:
    void newTuneRequest();
    bool tuneToVirtualChannel(const TuneRequest &request);
    /// 0, with the reason in the log, when the request can't be carried out.
    uint frequencyFor(const TuneRequest &request) const;
    void show(const TuneRequest &request);
    void testFreqToChannel(const TVTuner &tuner) const;
    void tuneAction(int tunerId, const QString &virtualChannelId);
    void onTunerState();

    const TunerHost &m_host;
    TunerSet &m_tuners;
    const ServiceList &m_services;
    ProgramFinder m_programs;
    TuneQueue m_queue;
    std::atomic<int> m_unfinished{0};
    QTimer m_reportTimer{this};
};

} // namespace velmo
