#pragma once

#include "video/mediaenums.h"
#include "video/mediatrackinfo.h"

#include <QMap>

#include <atomic>
#include <optional>

struct B_PlaybackIp;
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

    /// Its bytes come over the network.
    bool isRemote() const { return m_kind != Kind::LiveTv && m_kind != Kind::File; }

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
    virtual bool seeking() const { return m_seeking; }
    virtual int read(void * /*buffer*/, int /*size*/) { return -1; }
    virtual bool iseof() { return false; }
    /// Why open() failed, or why the stream ended before its time; UnknownCause while all is well.
    virtual MediaError::Cause failureCause() { return MediaError::UnknownCause; }
    /// It ended before its time, but the server still answers and has nothing more.
    virtual bool endsEarly() const { return false; }

    /// Milliseconds; 0 when unknown or live. It may grow.
    virtual qint64 duration() const { return m_duration; }
    /// While a stream grows, its duration isn't its end: a seek beyond leads here. Milliseconds.
    virtual std::optional<qint64> newestPosition() const { return std::nullopt; }
    /// Milliseconds; negative when it can't be told just now.
    virtual qint64 position() { return 0; }
    virtual bool isSeekable() const { return m_seekable; }
    virtual bool isPauseable() const { return isSeekable(); }
    /// -1 for an input that takes no part in buffering.
    virtual int getBufferingSize() { return -1; }
    virtual int getBufferingMax() { return -1; }
    virtual void setBuffering(bool) {}
    /// The chip has been given all there is, so buffering would wait in vain.
    virtual bool isDelivered() { return iseof(); }
    /// Lines for the debug display; for live TV, all of it.
    virtual QString getStatusString() { return {}; }

    /// What a Nexus playback reads.
    virtual NEXUS_FilePlay *getInputHandle() { return nullptr; }
    /// The playback_ip session.
    virtual B_PlaybackIp *getPlayerHandle() { return nullptr; }
    /// What a DLNA server calls this connection; -1 for none.
    int connectionId() const { return m_connectionId; }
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
    virtual void updateTracks() {}
    /// From now on the track counts as one without a codec.
    void markUndecodable(int id);

signals:
    /// The tracks are those of another programme now, or the map of the same one has been read again.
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
    bool m_seekable = false;
    std::atomic<bool> m_seeking{false};
    int m_connectionId = -1;
    int m_transportType = -1;
    int m_packetSize = 0;
    int m_videoFrameRate = 0;

private:
    QMap<int, MediaTrackInfo> m_tracks;
    std::atomic<bool> m_canceled{false};
};

} // namespace velmo
