#pragma once

#include "livetv/tuner/tvtunermodulation.h"
#include "livetvenums.h"
#include "tunerequest.h"

#include <QMap>
#include <QVariantList>
#include <QVector>

#include <atomic>
#include <memory>
#include <mutex>

namespace velmo {

class LiveTVController;
struct Service;
class TuneControl;
class TVTuner;

/// Live TV as the interface and the rest of the program see it: the face of LiveTVController, which works on
/// a thread of its own. Owned by the Application; lives on the GUI thread, where all its signals are emitted.
///
/// No call waits for a tune or a scan. Any thread may call, except where a group says otherwise.
class LiveTV : public QObject {
    Q_OBJECT
    Q_PROPERTY(velmo::TVTunerModulation::Modulation modulation READ modulation WRITE setModulation NOTIFY
                   modulationChanged)
    Q_PROPERTY(qint32 signal READ signal NOTIFY signalChanged)
    Q_PROPERTY(QString info READ info NOTIFY infoChanged)
    Q_PROPERTY(
        QString virtualChannel READ virtualChannel WRITE setVirtualChannel NOTIFY virtualChannelChanged)
    Q_PROPERTY(QString selectedChannel READ selectedChannel NOTIFY selectedChannelChanged)
    Q_PROPERTY(bool guideAwaited READ guideAwaited NOTIFY guideAwaitedChanged)
    Q_PROPERTY(QString previousVirtualChannel READ previousVirtualChannel)
    Q_PROPERTY(QString rating READ rating NOTIFY ratingChanged)
    Q_PROPERTY(QString title READ title NOTIFY titleChanged)
    Q_PROPERTY(uint startTime READ startTime NOTIFY titleChanged)
    Q_PROPERTY(uint lengthInSecs READ lengthInSecs NOTIFY titleChanged)
    Q_PROPERTY(QString errorString READ errorString CONSTANT)
    Q_PROPERTY(velmo::LiveTVError::Error error READ error NOTIFY errorChanged)
    Q_PROPERTY(bool ccInfo READ ccInfo NOTIFY ccInfoChanged)

public:
    /// What the stream itself tells of the programme on air.
    struct ProgramInfo {
        QString rating;
        QString title;
        /// In seconds, the start since 1970.
        uint startTime = 0;
        uint lengthInSecs = 0;
    };
    struct CCInfoData {
        QString language;
        int service = 0;
        int present = 0;
        int digital = 0;
        int wide = 0;
    };

    /// The device settings, the channel list, the player and the adapter's client must exist.
    explicit LiveTV(QObject *parent = nullptr);
    ~LiveTV() override;
    /// Ends all work, so that the player can be deleted.
    void shutDown();

    // The tuners: 0 and 1 are built in, 2 is the tuning adapter's.

    /// Null for a tuner that this box lacks.
    TVTuner *getTuner(int id) const;
    /// Its face, for QML.
    Q_INVOKABLE QObject *tuner(int id) const { return m_tunerFaces.value(id); }
    TVTuner *getPlayingTuner() const;
    /// The playing tuner, or else the one that would play.
    TVTuner *findPlayingTuner() const;
    int selectTuner(const QString &virtualId) const;
    TVTunerModulation::Modulation modulation() const;
    /// In force before whatever is asked next. Ignored during a scan.
    void setModulation(TVTunerModulation::Modulation modulation);
    bool isConfiguredToEdta() const { return modulation() == TVTunerModulation::ModulationEDTA; }
    LiveTVStatus::Status status() const;
    QString getStatusString() const;

    // The stored channels. What is handed out never changes.

    /// Null when no channel has this id.
    std::shared_ptr<const Service> getServiceByVirtualId(const QString &virtualId) const;
    std::shared_ptr<const Service> getPlayingService() const;

    // Tuning.

    /// The playing tuner's.
    QString virtualChannel() const;
    /// -1 stands for the playing tuner.
    Q_INVOKABLE QString getVirtualChannel(int tunerId) const;
    QString previousVirtualChannel() const;
    void setPreviousVirtualChannel(const QString &virtualId);
    void pushTunerRequest(const TuneRequest &request);
    /// Takes the built-in tuners that are on no channel to the last one, without showing it.
    Q_INVOKABLE void initTunersStatus();
    Q_INVOKABLE void play();
    /// The tuner runs on; to end live TV, stop the player.
    Q_INVOKABLE void stop();
    /// Its signals come without the way through the GUI thread, which the player's input can't afford.
    const TuneControl *tuneControl() const;

    // The channel scan.

    Q_INVOKABLE void startScan();
    Q_INVOKABLE void pauseScan();
    Q_INVOKABLE void resumeScan();
    /// The tuners finish their frequencies first; a channel that is asked for meanwhile follows then.
    Q_INVOKABLE void stopScan();
    Q_INVOKABLE bool scanRunning() const;

    // Recording.

    bool zuvadARStarted() const;
    bool recordable(uint frequency, uint program) const;
    bool recording(uint /*frequency*/, uint /*program*/) const { return false; }
    Q_INVOKABLE bool isRecordConflict(const QString &channelId) const;
    Q_INVOKABLE void endRecording(bool future = false);

    // On the GUI thread only.

    /// Shows the channel, and discards the requests that still wait. -1 is the viewer's tuner.
    void setVirtualChannel(const QString &virtualId, int tunerId = -1);
    /// The channel last asked for while the tuner is on its way there; then virtualChannel().
    QString selectedChannel() const { return m_selectedChannel; }
    /// The selected channel's station has yet to tell what is on, or any station the time by which a box
    /// without a clock finds it. Once a channel has been heard out, whether it has a guide or not, it isn't
    /// waited for again.
    bool guideAwaited() const;
    /// The playing tuner's: 100 while it is locked, else 0.
    int signal() const { return m_signal; }
    /// What the tuning adapter has to say.
    QString info() const { return m_info; }
    LiveTVError::Error error() const { return m_error; }
    QString errorString() const { return {}; }
    bool startZuvadAR(bool start);

    QString rating() const { return m_programInfo.rating; }
    QString title() const { return m_programInfo.title; }
    uint startTime() const { return m_programInfo.startTime; }
    uint lengthInSecs() const { return m_programInfo.lengthInSecs; }
    void setProgramInfo(const ProgramInfo &info);
    bool ccInfo() const { return m_ccInfo.present != 0; }
    void setLiveTVCCInfo(const CCInfoData &info);

signals:
    void scanProgress(int progress);
    /// A LiveTVScanStates value.
    void scanStateChanged(int state);
    /// All that the running scan has found so far, each with an "id" and a "name", in the order of the ids.
    void scanFoundChannels(const QVariantList &channels);

    void modulationChanged();
    void virtualChannelChanged(int tuner, const QString &virtualChannel);
    void selectedChannelChanged();
    void guideAwaitedChanged();
    /// The guide now has what the selected channel's station tells of the present.
    void guideAnswered();
    /// The station carries the channel, and the player starts on it.
    void channelFound(const QString &virtualChannel);
    /// The station has stopped carrying the channel that plays. channelFound() comes again with it.
    void channelLost(const QString &virtualChannel);
    void playingProgramChanged(int tuner, uint program);
    void playingTunerChanged(int tuner);
    /// Once a second.
    void signalChanged(int signal);
    void infoChanged(const QString &info);
    void ratingChanged(const QString &rating);
    void ccInfoChanged();
    void titleChanged();
    void errorChanged();
    void tuneRequested();
    void switchToLiveTV();
    /// The server or a recording, not the viewer, has changed the channel that is shown.
    void externalTune();
    /// In so many seconds a recording takes the playing tuner to another channel.
    void recordPending(const QString &recordId, int timeToStart);

    void reportTune(int tunerId, const QString &channelId, const QString &virtualChannelId);
    void reportTunerState(int tunerId, uint freq, bool lock);
    /// An end time of 0: a future recording was cancelled.
    void reportEndRecording(const QString &recordingId, int endTime);
    void serverTunersUpdateRequest();

private:
    void relayTuning();
    void relayTuners();
    void relayScanAndRecordings();
    void setSelectedChannel(const QString &virtualId);

    const std::unique_ptr<LiveTVController> m_controller;
    QMap<int, QObject *> m_tunerFaces;
    QString m_selectedChannel;
    /// The channels that have been heard out, and whether their stations tell the time.
    QMap<QString, bool> m_answered;
    bool m_allAskedForTime = false;
    int m_signal = 0;
    QString m_info;
    ProgramInfo m_programInfo;
    CCInfoData m_ccInfo;
    LiveTVError::Error m_error = LiveTVError::NoError;
    std::atomic<bool> m_scanGivenUp{false};

    mutable std::mutex m_previousMutex;
    QString m_previousVirtualChannel;
};

} // namespace velmo
