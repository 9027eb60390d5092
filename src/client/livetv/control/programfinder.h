#pragma once

#include <QObject>

#include <memory>

namespace velmo {

class ServiceList;
struct Service;
class TunerHost;
class TunerSet;
class TVTuner;
class WatchedGuide;

/// Has each tuner that is locked follow the maps of its programmes, and tells the player which programme to
/// play: as soon as anything is known of its map, and again whenever that has been read. The tuner that plays
/// also reads the guide. Owned by TuneControl; lives on the live-TV thread.
class ProgramFinder : public QObject {
    Q_OBJECT

public:
    ProgramFinder(const TunerHost &host, const TunerSet &tuners, const ServiceList &services,
                  WatchedGuide &guide, QObject *parent);

    /// The tuner has been given a channel. That it was found is told once.
    void await(const TVTuner &tuner);
    /// For a tuner that is locked on its channel's frequency.
    void look(TVTuner &tuner);

    void onTunerLocked(int tunerId, bool locked, uint frequency);
    void onProgramScanned(int tunerId, uint program);
    void onProgramGone(int tunerId, uint program);
    void onGuideChanged(int tunerId);

signals:
    void playingProgramChanged(int tuner, uint program);
    void channelFound(const QString &virtualChannel);
    void channelLost(const QString &virtualChannel);

private:
    /// Null for a tuner that doesn't play, or is on its way to another frequency.
    std::shared_ptr<const Service> watchedChannel(const TVTuner &tuner) const;
    void announce(const TVTuner &tuner, uint program, bool found);

    const TunerHost &m_host;
    const TunerSet &m_tuners;
    const ServiceList &m_services;
    WatchedGuide &m_guide;
    bool m_awaited = false;
};

} // namespace velmo
