#pragma once

#include "video/mediaenums.h"
#include "video/mediatrackinfo.h"

#include <QPoint>

namespace velmo {

class MediaItem;

/// The player as the manager sees it. It lives on the GUI thread and emits its signals there; everything
/// but mediaItem() may be called from any thread. Times are milliseconds.
class MediaPlayer : public QObject {
    Q_OBJECT
public:
    /// The player's own copy of the open item.
    virtual MediaItem *mediaItem() = 0;
    /// Opens a copy of the item, unless its autoLoad is false. One that is still loading is stopped,
    /// unless the new one yields.
    virtual void setMediaItem(const MediaItem &item) = 0;

    /// Play and pause act on a loaded item only.
    virtual void play() = 0;
    virtual void pause() = 0;
    virtual void stop() = 0;
    /// Stop and start the decoders, while the item stays open.
    virtual void stopPlayback() = 0;
    virtual void resumePlayback() = 0;

    virtual MediaStatus::Status mediaStatus() const = 0;
    virtual MediaState::State mediaState() const = 0;
    virtual MediaType::Type mediaType() const = 0;
    virtual bool hasAudio() const = 0;
    virtual bool hasVideo() const = 0;
    virtual bool pauseable() const = 0;
    /// The width and height at which the video is meant to be shown.
    virtual QPoint dimensions() const = 0;
    virtual int aspectRatio() const = 0;
    virtual bool buffering() const = 0;
    virtual quint64 bufferSize() const = 0;

    virtual quint64 duration() const = 0;
    virtual quint64 position() const = 0;
    virtual void setPosition(quint64 position) = 0;
    virtual bool seekable() const = 0;
    virtual bool seeking() const = 0;
    /// False unless an HLS stream is open.
    virtual bool hlsSeekChapter(const QString &chapterStartTime) = 0;

    /// Volume and rate are only kept; no output follows them.
    virtual int volume() const = 0;
    virtual void setVolume(int percent) = 0;
    virtual float playbackRate() const = 0;
    virtual void setPlaybackRate(float rate) = 0;
    virtual bool isMuted() const = 0;
    virtual void setMuted(bool muted) = 0;

    virtual MediaTracks audioTracks() const = 0;
    virtual int audioTrack() const = 0;
    virtual void setAudioTrack(int id) = 0;
    virtual void nextAudioTrack() = 0;
    virtual void prevAudioTrack() = 0;
    virtual int videoTrack() const = 0;
    virtual void setVideoTrack(int id) = 0;

signals:
    void mediaStatusChanged(velmo::MediaStatus::Status status);
    void mediaStateChangedOut(velmo::MediaState::State newState);
    void mediaTypeChanged(velmo::MediaType::Type type);
    void durationChanged(quint64 duration);
    /// Announces a seek; the running position has no signal.
    void positionChangedOut(quint64 position);
    void dimensionsChanged(QPoint dimensions);
    void aspectRatioChanged(int aspect);
    void bufferingChanged(bool buffering);
    void bufferSizeChanged(quint64 size);
    void seekableChanged(bool seekable);
    void seekingChanged(bool seeking);
    void pauseableChanged(bool pauseable);
    void playbackRateChanged(float rate);
    void volumeChanged(int volume);
    void mutedChanged(bool muted);
    void audioTracksChanged();
    void audioAvailableChanged(bool audioAvailable);
    void videoAvailableChanged(bool videoAvailable);
    void error(velmo::MediaError::Error error, const QString &errorString, bool suppressErrors,
               velmo::MediaError::Cause cause);
    void debugInfo(const QString &debugInfo);
};

} // namespace velmo
