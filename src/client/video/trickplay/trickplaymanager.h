#pragma once

#include "webvtt.h"

#include <QObject>

#include <memory>

class QUrl;

namespace velmo {

class FileDownload;

/// The strip of thumbnails that the user scrubs through: downloads a recording's thumbnail track and
/// moves a current cue along it. Owned by the media player manager; used on the GUI thread only.
class TrickPlayManager : public QObject {
    Q_OBJECT
public:
    enum Status { STATUS_NONE, STATUS_DOWNLOADING, STATUS_READY, STATUS_ERROR };

    explicit TrickPlayManager(QObject *parent = nullptr);
    ~TrickPlayManager() override;

    /// Replaces the present track; trickPlayReady() follows when the new one is there.
    void open(const QUrl &url);
    void close();
    Status status() const { return m_status; }

    /// Makes the cue under this position (milliseconds) the current one.
    void trickPlayStart(uint position);
    /// Moves by delta cues, no further than the ends. Without cues nothing happens.
    void trickPlaySeek(bool forward, int delta);
    /// Relative to the current cue; empty outside the track.
    CueUnit getCueUnit(int offset) const;
    uint position() const { return getCueUnit(0).startMs; }

signals:
    void trickPlayReady();
    void trickPlayPosChanged(uint position);
    void trickPlayThumbsReady();

private:
    void fileDownloadComplete(const QString &from, const QString &to, const QString &errMsg);

    QVector<CueUnit> m_cues;
    int m_current = 0;
    Status m_status = STATUS_NONE;
    std::unique_ptr<FileDownload> m_download;
};

} // namespace velmo
