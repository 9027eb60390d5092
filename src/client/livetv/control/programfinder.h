#pragma once

#include <QObject>

#include <mutex>

namespace velmo {

class ServiceList;
class TunerHost;
class TunerSet;
class TVTuner;

/// Has a tuner that is locked read the maps of its programmes, and tells when the player can start on the
/// channel that is watched. Owned by TuneControl; lives on the live-TV thread, which the reading keeps busy.
class ProgramFinder : public QObject {
    Q_OBJECT

public:
    ProgramFinder(const TunerHost &host, const TunerSet &tuners, const ServiceList &services,
                  QObject *parent);

    /// The tuner has been given a channel. That is announced once: a map that is read again must not restart
    /// the player.
    void await(const TVTuner &tuner);
    /// For a tuner that has changed its channel within the frequency on which it is locked.
    void announce(TVTuner &tuner, uint program);
    /// Cuts a reading short, so that a tune needn't wait for it. Any thread.
    void interrupt();

    void onTunerLocked(int tunerId, bool locked, uint frequency);
    void onProgramScanned(int tunerId, uint program);
    /// Looks again for a programme that is still awaited: it, or the signal, may have come back.
    void onSignalMeasured(int tunerId);

signals:
    void playingProgramChanged(int tuner, uint program);

private:
    void readMaps(TVTuner &tuner);
    void setReading(TVTuner *tuner);

    const TunerHost &m_host;
    const TunerSet &m_tuners;
    const ServiceList &m_services;
    bool m_awaited = false;
    std::mutex m_readingMutex;
    TVTuner *m_reading = nullptr;
};

} // namespace velmo
