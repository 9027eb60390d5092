#pragma once

#include "adaptertuning.h"

#include <basekit/worker.h>

#include <QMap>
#include <QTimer>
#include <QVariant>

#include <atomic>
#include <mutex>

struct NEXUS_Playpump;

namespace velmo {

class DeviceSettings;
class LiveTV;

/// The client of a cable operator's tuning adapter: a media server on the home network that streams one
/// channel and changes it on request. Knows the adapters that there are, and tunes the one that the device
/// settings name.
///
/// Owned by the Application; lives on the GUI thread, where its signals are emitted. Any thread may call, and
/// a worker does what waits for the network.
class Edta : public QObject {
    Q_OBJECT
    Q_PROPERTY(bool easInProgress READ easInProgress NOTIFY edtaInfo)
    Q_PROPERTY(bool servicesUnavailable READ servicesUnavailable NOTIFY edtaInfo)

public:
    using EdtaDeviceInfo = velmo::EdtaDeviceInfo;

    enum TuneResult {
        TuneSuccess,
        TuneError,
        TuneNoServicesForChannel,
        TuneNoSuchChannel,
        TuneNoServicesAvailable,
        TuneEasIsActive,
        TuneEdtaDeviceDown,
        TuneEdtaConnectionIDMissing,
    };
    Q_ENUM(TuneResult)

    Edta(Dlna &dlna, const DeviceSettings &settings, QObject *parent = nullptr);
    ~Edta() override { m_worker.dropWaiting(); }
    void setLiveTv(const LiveTV *liveTv);

    // The adapters on the network.

    /// Searches anew, and tells of each change until stopScanning().
    Q_INVOKABLE void startScanning();
    Q_INVOKABLE void stopScanning() { m_scanning = false; }
    /// Each has a "friendlyName" and a "uuid".
    Q_INVOKABLE QVariantList getEdtaDevices() const;
    Q_INVOKABLE QStringList getEdtaChannels(const QString &uuid) const;
    /// False for an adapter that is not known. One without an address is asked for it again meanwhile.
    bool getEdtaInfo(const QString &uuid, EdtaDeviceInfo &info);
    /// As the device setting "channels" holds them.
    QVariant channelsAsVariant(const QString &uuid) const;

    // The chosen one.

    /// Of a burst of requests only the last is sent, a second after it.
    void tuneToChannel(const QString &channel);
    /// An emergency alert has taken over the stream.
    bool easInProgress() const { return m_easInProgress; }
    /// The adapter has no channel to give just now.
    bool servicesUnavailable() const { return m_servicesUnavailable; }
    /// Takes the newest of the adapter's connections for the box's own. Waits for the network.
    bool getCurrentConnectionIDs();

    // What the player's input tells of the stream.

    void setConnectionId(int id);
    void httpStatusAndReasonPhrase(bool ok, int status, const QString &reasonPhrase);
    void edtaPlayerStateChanged(bool playing);
    void onNoBytesConsumed();
    void onStreamEnded();
    /// Null while no stream plays.
    void setPlaypump(NEXUS_Playpump *playpump) { m_playpump = playpump; }
    NEXUS_Playpump *getNexusPlaypumpHandle() const { return m_playpump; }

signals:
    void deviceListChanged();
    void playerStateChanged(bool playing);
    /// What the last tune has to say to the viewer; an empty text takes that back.
    void edtaInfo(const QString &info);
    /// The status is 0 when no answer came.
    void openFailure(int statusCode, const QString &reasonPhrase);
    /// The stream has ended or run dry, and the player is about to stop.
    void streamLost();

private slots:
    /// Lists an adapter with a large line-up and no stream.
    void fakeEdtaDevice();

private:
    void onDmsDeviceAdded(const QString &uuid);
    void onDmsDeviceRemoved(const QString &uuid);
    void store(const QString &uuid, const EdtaDeviceInfo &info);
    void announceDevices();
    bool isInUse() const;
    void onTuneTimer();
    void report(const QString &message);

    Dlna &m_dlna;
    const DeviceSettings &m_settings;

    mutable std::mutex m_devicesMutex;
    QMap<QString, EdtaDeviceInfo> m_devices;
    std::atomic<bool> m_scanning{false};

    AdapterTuning m_tuning;
    QTimer m_tuneTimer;
    std::atomic<int> m_connectionId{-1};
    std::atomic<bool> m_easInProgress{false};
    std::atomic<bool> m_servicesUnavailable{false};
    std::atomic<NEXUS_Playpump *> m_playpump{nullptr};

    Worker m_worker{this};
};

} // namespace velmo
