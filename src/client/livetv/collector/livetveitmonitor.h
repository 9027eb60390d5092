#pragma once

#include <psip/psip.h>

#include <QHash>
#include <QThread>

#include <atomic>
#include <condition_variable>
#include <mutex>

namespace velmo {

class PsipSession;
class ServiceList;
class TVTuner;

/// The guide collector: takes the second tuner from station to station, one in each pass with a second
/// between, and stores what they announce for the next twelve hours in the guide database. Owned by the
/// live-TV controller. The passes run on its own thread, once that is started; any other thread may steer it.
class LiveTVEITMonitor : public QThread {
    Q_OBJECT

public:
    /// The tuner is null where the box has no second one.
    LiveTVEITMonitor(TVTuner *tuner, const ServiceList &services, QObject *parent = nullptr);
    ~LiveTVEITMonitor() override;

    /// Begins with the first frequency, unless it is collecting already.
    void startScanning();
    /// Returns when the tuner is free.
    void stopScanning();
    /// Stops, and ends the thread.
    void close();

signals:
    /// A channel has new programmes. Emitted on the collector's thread.
    void programsAdded();

private:
    static constexpr uint16_t mostChannels = 16;
    static constexpr uint16_t mostPrograms = 16;

    /// What one pass has learnt of its station.
    struct Pass {
        PsipSession &session;
        quint32 frequency;
        /// In GPS seconds; 0 for none.
        uint32_t time = 0;
        uint8_t gpsOffset = 0;
        std::vector<B_PSIP_Channel> channels = {};
    };

    void run() override;
    void doScan(uint number);
    void visit(Pass &pass);
    void scanTime(Pass &pass);
    void scanChannels(Pass &pass);
    void scanPrograms(Pass &pass);
    void addPrograms(const Pass &pass, const QString &channelId, const std::vector<B_PSIP_Program> &programs);
    void setSession(PsipSession *session);

    TVTuner *const m_tuner;
    const ServiceList &m_services;
    /// For the channels that had more programmes than one pass takes: the GPS time at which the next goes on.
    QHash<QString, uint32_t> m_continueAt;

    std::mutex m_mutex;
    std::condition_variable m_changed;
    /// Changed with the mutex held.
    std::atomic<bool> m_scanning{false};
    bool m_closing = false;
    bool m_inPass = false;
    /// Since it was last started.
    uint m_passes = 0;
    PsipSession *m_session = nullptr;
};

} // namespace velmo
