#pragma once

#include "transponder.h"
#include "tvtunermodulation.h"

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <mutex>
#include <optional>

namespace velmo {

constexpr uint patPid = 0;
/// Carries the channel table and the guide's master table.
constexpr uint psipPid = 0x1FFB;

enum FilterType {
    FilterUnknown,
    FilterPAT,
    FilterPMT,
    FilterPSIP,
    FilterEIT,
    FilterVideo = 6,
    FilterAudio,
};

/// The back end of one tuner, and the programmes found on its frequency. Owned by a TVTuner.
///
/// Any thread may ask and tune. A scan runs on the thread that calls it, and the filters belong to that
/// thread meanwhile. Signals come on any thread.
class TVTunerService : public QObject {
    Q_OBJECT

public:
    explicit TVTunerService(int id) : m_id(id) {}

    /// Prepares the hardware; after false the service is not used again.
    virtual bool init() = 0;
    virtual bool start() = 0;
    virtual bool stop() = 0;
    virtual bool stopTune() = 0;

    /// Does not wait for the lock; tunerLocked() reports it.
    virtual void tune(uint frequency) = 0;
    virtual uint frequency() = 0;
    /// The tuner chip is on this frequency and receives a signal.
    virtual bool tunerTuned(uint /*frequency*/) { return false; }
    /// So is the demodulator, locked or not.
    virtual bool frontendTuned(uint /*frequency*/) { return false; }
    virtual bool frontendLocked(uint /*frequency*/) { return false; }
    void setTunerLocked(bool locked, uint frequency);
    /// Until the latest tune has been reported on, either way, which may have been long ago. False on
    /// time-out.
    bool waitForLockReport(std::chrono::milliseconds limit);
    virtual int getParseband() = 0;

    int getID() const { return m_id; }
    /// A TVTuner::Type.
    int getTunerType() const { return m_tunerType; }
    TVTunerModulation::Modulation modulation() const { return m_modulation; }
    void setTunerModulation(TVTunerModulation::Modulation modulation) { m_modulation = modulation; }

    /// Measures the signal level and writes the status text.
    virtual void updateStatus() {}
    int getSignalLevel() const { return m_signalLevel; }
    QString getStatusString() const;

    virtual bool startZuvadAR(bool /*start*/) { return false; }
    virtual void record() = 0;
    virtual void recordProgram(uint /*programNumber*/) {}

    /// Reads the tables of the tuned frequency into transponder(), and returns when that is done.
    virtual bool scan(const ScanSettings &settings) = 0;
    /// From now on reads the maps of these programmes, and again whenever their station changes them, until
    /// the tuner leaves the frequency; guideChanged() comes too. Without programmes it ends. Belongs to one
    /// thread, with readMaps(); no scan may run.
    virtual void follow(const QVector<uint> & /*programs*/) {}
    /// Answers mapsArrived().
    virtual void readMaps() {}
    /// Ends the step of a scan that is in progress.
    virtual void stopScan();
    /// Whether a step of a scan is in progress.
    bool scanning() const { return m_scanning; }
    /// Whether the latest step has used up its time.
    bool scanOverdue() const { return Clock::now() >= m_scanDeadline.load(); }
    const ScanSettings &scanSettings() const { return m_scanSettings; }
    virtual bool videoPIDIsScrambled(int /*pid*/) { return false; }

    /// A filter that scans decodes the tables on its PID; one that records hands the PID to the record pump.
    virtual bool addFilter(FilterType type, uint program, uint pid, bool record, bool scan) = 0;
    virtual bool removeFilter(uint pid) = 0;
    virtual bool removeAllFilters() = 0;
    virtual bool hasFilter(uint pid) = 0;
    /// The table on this PID has been read. Programmes may share a PID; 0 stands for a table that is no PMT.
    virtual void filterScanned(uint pid, uint program) = 0;

    virtual Transponder transponder() const { return currentTransponder(); }
    void patVersion(uint version);
    /// Gives a programme the current frequency and a name "service-N". False when N starts over.
    bool initService(Service &service);
    void newService(const Service &service);
    /// Each acts on the first programme with that number.
    std::optional<Service> getService(uint programNumber) const;
    void updateService(const Service &service);
    void removeService(uint programNumber);
    void dumpServices() const;

signals:
    void tunerLocked(bool locked, uint frequency);
    /// The programme's video and audio streams are known now, or have changed.
    void programScanned(uint program);
    /// The station no longer lists the programme, whose streams were known.
    void programGone(uint program);
    /// The station announces its guide for the first time, or has changed it. The tables themselves may
    /// follow seconds later.
    void guideChanged();
    /// A table that is followed can be read.
    void mapsArrived();
    void infoStringChanged(const QString &info);
    /// A step of a scan has begun, which may take this many milliseconds.
    void activateTimer(int timeout);

protected:
    using Clock = std::chrono::steady_clock;

    Transponder currentTransponder() const;
    /// Forgets the programmes and the lock report of the frequency before.
    void resetTransponder(uint frequency, const std::vector<Service> &services = {});
    void clearServices();
    void setStatusString(const QString &text);

    int m_tunerType = 0;
    std::atomic<int> m_signalLevel{0};
    ScanSettings m_scanSettings;
    std::atomic<bool> m_scanning{false};
    std::atomic<Clock::time_point> m_scanDeadline{};

private:
    const int m_id;
    std::atomic<TVTunerModulation::Modulation> m_modulation{TVTunerModulation::ModulationUnknown};

    mutable std::mutex m_mutex;
    Transponder m_currentTransponder;
    uint m_serviceCounter = 0;
    QString m_statusString;
    bool m_lockReported = false;
    std::condition_variable m_lockReport;
};

} // namespace velmo
