#pragma once

#include "livetvenums.h"

namespace velmo {

class Service;

/// The live-TV controller; it has no tuners yet. Owned by the Application; lives on the GUI thread.
class LiveTV : public QObject {
    Q_OBJECT

public:
    explicit LiveTV(QObject *parent = nullptr) : QObject(parent) {}

    /// Starts cloud recording; with false it stays off, which always succeeds.
    bool startZuvadAR(bool start) { return !start; }
    /// Null when no tuner plays.
    const Service *getPlayingService() const { return nullptr; }
    LiveTVStatus::Status status() const { return LiveTVStatus::UnknownStatus; }
    QString getStatusString() const { return {}; }

    Q_INVOKABLE void play() {}
    Q_INVOKABLE void stop() {}

signals:
    void virtualChannelChanged(int tuner, const QString &virtualChannel);
    void playingProgramChanged(int tuner, uint program);
    void playingTunerChanged(int tuner);
};

} // namespace velmo
