#pragma once

#include <QObject>

namespace velmo {

class TuneControl;
class TunerSet;

/// Takes a tuner to the channel of a recording that begins, and ends recordings for the viewer. Owned by
/// LiveTVController; lives on the live-TV thread, but any thread may call the public functions.
class RecordingControl : public QObject {
    Q_OBJECT

public:
    RecordingControl(const TunerSet &tuners, TuneControl &tuning, QObject *parent);

    /// Both built-in tuners are busy recording other channels.
    bool isRecordConflict(const QString &channelId) const;
    /// Stops the playing tuner's recording, or cancels its future one.
    void endRecording(bool future);

signals:
    void recordPending(const QString &recordId, int timeToStart);
    void reportEndRecording(const QString &recordingId, int endTime);

private:
    void recordStateChanged(int tunerId, const QString &recordId, int state);

    const TunerSet &m_tuners;
    TuneControl &m_tuning;
};

} // namespace velmo
