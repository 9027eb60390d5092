#pragma once

#include "video/mediaenums.h"
#include "video/mediatrackinfo.h"

#include <QMap>

#include <atomic>
#include <optional>

struct NEXUS_FilePlay;

namespace velmo {

class MediaItem;

/// The source of one opened item: where its stream comes from, which tracks it has and how long it is.
/// The player creates, uses and deletes it on the player's thread; only cancel() comes from another.
class PlayerInput : public QObject {
    Q_OBJECT
public:
    enum class Kind { None, LiveTv, File, Network, Hls, ProgressiveHttp, TuningAdapter = 7 };

    Kind kind() const { return m_kind; }
    /// A broadcast, which may open without tracks and bring them later.
    bool isLive() const { return m_kind == Kind::LiveTv || m_kind == Kind::TuningAdapter; }
    /// A playback_ip session carries the stream.
    bool isIpSession() const { return m_kind == Kind::Network || m_kind == Kind::TuningAdapter; }

    /// Called once. May fill in the item, or redirect by changing its URL.
    virtual MediaOpenResult::OpenResult open(MediaItem &item) = 0;
    /// With cancel, the call comes from any thread, and must end a waiting open() without waiting itself.
    virtual void stop(bool cancel) = 0;
    virtual void close() = 0;
    /// Gives up the opening. It may come just before open() begins, which can tell by isCanceled().
    void cancel();
    bool isCanceled() const { return m_canceled; }
    virtual bool isStopped() const { return isCanceled(); }

    virtual bool start() { return false; }
    virtual bool play() { return false; }
    virtual bool pause() { return false; }
    virtual bool seek(qint64 /*position*/) { return false; }
    virtual bool seekChapter(const QString & /*chapterStartTime*/) { return false; }
    virtual bool iseof() { return false; }

    /// Milliseconds; 0 when unknown or live.
    qint64 duration() const { return m_duration; }
    /// Milliseconds; negative when it can't be told just now.
    virtual qint64 position() { return 0; }
    virtual bool isSeekable() const { return false; }
    virtual bool isPauseable() const { return isSeekable(); }
    /// -1 for an input that takes no part in buffering.
    virtual int getBufferingSize() { return -1; }
    /// Lines for the debug display; for live TV, all of it.
    virtual QString getStatusString() { return {}; }

    /// What a Nexus playback reads.
    virtual NEXUS_FilePlay *getInputHandle() { return nullptr; }
    /// Live TV: the tuner and its parser band.
    virtual int getInputId() const { return -1; }
    virtual int getParseband() const { return -1; }
    /// A NEXUS_TransportType; -1 until it is known.
    int transportType() const { return m_transportType; }
    /// Of a transport stream; packets of 192 bytes carry a time stamp.
    int packetSize() const { return m_packetSize; }
    /// A NEXUS_VideoFrameRate; 0 lets the decoder find out.
    int videoFrameRate() const { return m_videoFrameRate; }

    MediaTracks tracks() const { return m_tracks.values().toVector(); }
    MediaTracks getAudioTracks() const { return tracksOfType(tracks(), MediaTrackType::TRACK_TYPE_AUDIO); }
    MediaTracks getVideoTracks() const { return tracksOfType(tracks(), MediaTrackType::TRACK_TYPE_VIDEO); }
    std::optional<MediaTrackInfo> getTrackInfo(int id) const;

signals:
    /// The tracks are those of another programme now.
    void programChanged(uint program);
    void inputIdChanged(int id);
    void audioTracksChanged();
    void debugInfo(const QString &debugInfo);
    void noBytesConsumed();

protected:
    explicit PlayerInput(Kind kind) : m_kind(kind) {}

    /// Replaces a track of the same id.
    void addTrack(const MediaTrackInfo &track) { m_tracks.insert(track.id, track); }
    void removeAllTracks() { m_tracks.clear(); }

    Kind m_kind;
    qint64 m_duration = 0;
    int m_transportType = -1;
    int m_packetSize = 0;
    int m_videoFrameRate = 0;

private:
    QMap<int, MediaTrackInfo> m_tracks;
    std::atomic<bool> m_canceled{false};
};

} // namespace velmo
