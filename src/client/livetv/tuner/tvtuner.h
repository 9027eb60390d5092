#pragma once

#include "recordrequest.h"
#include "tunerhost.h"
#include "tvtunerservice.h"

#include <QTimer>

#include <memory>

namespace velmo {

/// One tuner as the rest of the system uses it: passes requests on to its service, watches the signal level
/// and times its recording requests. Without a service it answers false, 0, -1 or nothing.
///
/// Owned by the live-TV controller, on whose thread it lives; start() and stop() belong there. All else may
/// be called from any thread and runs on that thread.
class TVTuner : public QObject {
    Q_OBJECT
    Q_PROPERTY(Type type READ type WRITE setType)
    Q_PROPERTY(velmo::TVTunerModulation::Modulation modulation READ modulation WRITE setModulation)
    Q_PROPERTY(qint32 signal READ signal WRITE setSignal NOTIFY signalChanged)
    Q_PROPERTY(bool recording READ recording WRITE setRecording)
    Q_PROPERTY(bool playing READ playing WRITE setPlaying)
    Q_PROPERTY(QString virtualId READ virtualId WRITE setVirtualId)

public:
    enum Type { TypeUnknown, TypeOFDM, TypeATSC };
    Q_ENUM(Type)

    /// Initialises the service, and drops it when that fails.
    TVTuner(const TunerHost &host, std::unique_ptr<TVTunerService> service, QObject *parent = nullptr);

    int getID() const { return m_service ? m_service->getID() : -1; }
    int getParseband() const { return m_service ? m_service->getParseband() : -1; }
    QString getServiceStatusString() const { return m_service ? m_service->getStatusString() : QString(); }

    /// Takes some 50 ms and does not wait for the lock. No report follows when it is on that frequency
    /// already.
    void tune(uint frequency);
    /// Until the latest tune has been reported on, locked or not; at once if it has been. False after 2 s.
    bool waitForLock() const { return m_service && m_service->waitForLockReport(std::chrono::seconds(2)); }
    uint frequency() const { return m_service ? m_service->frequency() : 0; }
    bool tuned(uint frequency) const { return m_service && m_service->tunerTuned(frequency); }
    bool locked(uint frequency) const { return m_service && m_service->frontendLocked(frequency); }

    /// Returns when the tables have been read or their time is up; programScanned() is emitted on the way.
    bool scan(const ScanSettings &settings);
    Transponder transponder() const { return m_service ? m_service->transponder() : Transponder(); }
    /// Keeps the maps of these programmes up to date until the tuner leaves its frequency; programScanned()
    /// tells of each version, and guideChanged() of the guide's. Without programmes it ends. Belongs to the
    /// tuner's thread; no scan may run.
    void follow(const QVector<uint> &programs);

    Type type() const { return m_type; }
    void setType(Type type) { m_type = type; }
    TVTunerModulation::Modulation modulation() const { return m_modulation; }
    void setModulation(TVTunerModulation::Modulation modulation);
    /// 100 while locked, else 0; measured once a second, except during a channel scan.
    int signal() const { return m_signal; }
    void setSignal(int level);
    /// It feeds the player.
    bool playing() const { return m_playing; }
    void setPlaying(bool playing) { m_playing = playing; }
    /// The channel that it has been tuned for.
    QString virtualId() const;
    void setVirtualId(const QString &id);

    bool startZuvadAR(bool start) { return m_service && m_service->startZuvadAR(start); }
    void record();
    bool recording() const { return m_recording; }
    void setRecording(bool recording);
    /// Keeps it as the current request or as the future one, in place of what was there.
    void setRecordRequest(const RecordRequest &request);
    /// An empty request for an unknown id.
    RecordRequest getRecordRequest(const QString &recordId) const;
    RecordRequest currentRequest() const;
    RecordRequest futureRequest() const;
    void cancelRecording(const QString &recordId);

public slots:
    bool start();
    void stop();
    void stopTune();
    /// Ends the step of a scan that another thread is in.
    void stopTransponderScan();

signals:
    void signalChanged(int id);
    /// The state is a RecordRequest::State.
    void recordStateChanged(int id, const QString &recordId, int state);
    /// Emitted on the thread that learns of it, so that it is not held up while the tuner's own is busy.
    void tunerLocked(int tuner, bool locked, uint frequency);
    void programScanned(int tuner, uint program);
    void programGone(int tuner, uint program);
    void guideChanged(int tuner);
    void infoChanged(const QString &infoString);

private slots:
    void activateTimer(int timeout);
    void monitorSignal();
    void scanRecordings();

private:
    struct RecordReport {
        QString recordId;
        RecordRequest::State state;
    };

    void connectService();
    std::optional<RecordReport> advanceCurrentRequest(uint now);
    std::optional<RecordReport> advanceFutureRequest(uint now);

    const TunerHost &m_host;
    std::unique_ptr<TVTunerService> m_service;
    QTimer m_scanTimer{this};
    QTimer m_monitorTimer{this};
    QTimer m_recordingsTimer{this};

    std::atomic<Type> m_type{TypeUnknown};
    std::atomic<TVTunerModulation::Modulation> m_modulation{TVTunerModulation::ModulationUnknown};
    std::atomic<int> m_signal{0};
    std::atomic<bool> m_recording{false};
    std::atomic<bool> m_playing{false};

    mutable std::mutex m_mutex;
    QString m_virtualId;
    RecordRequest m_currentRequest;
    RecordRequest m_futureRequest;
};

} // namespace velmo
