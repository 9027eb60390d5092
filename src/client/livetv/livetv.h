#pragma once

#include "livetv/tuner/tvtunermodulation.h"
#include "livetvenums.h"
#include "tunerequest.h"

#include <QVector>

#include <memory>

namespace velmo {

struct Service;
class TVTuner;

/// The live-TV controller as the interface and the rest of the program see it. Owned by the Application;
/// lives on the GUI thread, while its tuners and all that takes time live on the live-TV thread.
///
/// Any thread may call it, and no call waits for a tune or a scan.
class LiveTV : public QObject {
    Q_OBJECT

public:
    explicit LiveTV(QObject *parent = nullptr) : QObject(parent) {}

    // The tuners: 0 and 1 are built in, 2 is the tuning adapter's.

    /// Null for a tuner that this box lacks.
    TVTuner *getTuner(int) const { return nullptr; }
    TVTuner *getPlayingTuner() const { return nullptr; }
    TVTunerModulation::Modulation modulation() const { return TVTunerModulation::ModulationUnknown; }
    bool isConfiguredToEdta() const { return modulation() == TVTunerModulation::ModulationEDTA; }
    LiveTVStatus::Status status() const { return LiveTVStatus::UnknownStatus; }
    QString getStatusString() const { return {}; }
    Q_INVOKABLE bool scanRunning() const { return false; }

    // The stored channels. What is handed out never changes.

    /// Null when no channel has this id.
    std::shared_ptr<const Service> getServiceByVirtualId(const QString &) const { return {}; }
    std::shared_ptr<const Service> getPlayingService() const { return {}; }
    /// The frequencies of the named channels, each once.
    QVector<quint32> channelFrequencies() const { return {}; }
    bool recordable(uint /*frequency*/, uint /*program*/) const { return false; }

    // Tuning.

    QString virtualChannel() const { return {}; }
    void setVirtualChannel(const QString &, int /*tunerId*/ = -1) {}
    QString previousVirtualChannel() const { return {}; }
    void setPreviousVirtualChannel(const QString &) {}
    void pushTunerRequest(const TuneRequest &) {}
    Q_INVOKABLE void play() {}
    Q_INVOKABLE void stop() {}

    // Cloud recording.

    bool startZuvadAR(bool start) { return !start; }
    bool zuvadARStarted() const { return false; }

signals:
    void scanStateChanged(int state);
    void virtualChannelChanged(int tuner, const QString &virtualChannel);
    /// These two are emitted on the live-TV thread, in step with what it asks of the player.
    void playingProgramChanged(int tuner, uint program);
    void playingTunerChanged(int tuner);

    void reportTune(int tunerId, const QString &channelId, const QString &virtualChannelId);
    void reportTunerState(int tunerId, uint freq, bool lock);
    /// An end time of 0: a future recording was cancelled.
    void reportEndRecording(const QString &recordingId, int endTime);
    void serverTunersUpdateRequest();
};

} // namespace velmo
