#pragma once

#include "mediaitem.h"
#include "video/player/mediaplayer.h"

#include <basekit/taskqueue.h>

#include <QPoint>
#include <QPointer>
#include <QTimer>

#include <atomic>
#include <memory>

namespace velmo {

class DCCPlayer;
class Playlist;
class TrickPlayManager;

/// The one object through which the interface and the rest of the program play media. Owned by the
/// application; lives on the GUI thread, where all its signals are emitted.
///
/// Any thread may open, play, pause, stop, seek, choose tracks and read what the player knows (status,
/// state, type, position, duration, flags). Playlists, trick play, mediaItem() and the stored error belong
/// to the GUI thread. mediaplayerbase.h tells which calls wait.
class MediaPlayerManager : public QObject {
    Q_OBJECT
    Q_PROPERTY(velmo::MediaStatus::Status mediaStatus READ mediaStatus NOTIFY mediaStatusChanged)
    Q_PROPERTY(velmo::MediaState::State mediaState READ mediaState NOTIFY mediaStateChanged)
    Q_PROPERTY(bool opened READ opened NOTIFY openedChanged)
    Q_PROPERTY(bool paused READ paused NOTIFY pausedChanged)
    Q_PROPERTY(bool pauseable READ pauseable NOTIFY pauseableChanged)
    Q_PROPERTY(quint64 duration READ duration NOTIFY durationChanged)
    Q_PROPERTY(quint64 position READ position WRITE setPosition NOTIFY positionChanged)
    Q_PROPERTY(quint64 trickPlayPosition READ trickPlayPosition)
    Q_PROPERTY(bool buffering READ buffering NOTIFY bufferingChanged)
    Q_PROPERTY(quint64 bufferProgress READ bufferProgress NOTIFY bufferProgressChanged)
    Q_PROPERTY(bool seeking READ seeking NOTIFY seekingChanged)
    Q_PROPERTY(bool seekable READ seekable NOTIFY seekableChanged)
    Q_PROPERTY(velmo::MediaError::Error error READ error)
    Q_PROPERTY(QString errorString READ errorString)
    Q_PROPERTY(velmo::MediaError::Cause errorCause READ errorCause)
    Q_PROPERTY(QString debugInfo READ debugInfo NOTIFY debugInfoChanged)
    Q_PROPERTY(velmo::MediaState::State externalPlayerState READ externalPlayerState WRITE
                   setExternalPlayerState NOTIFY externalPlayerStateChanged)
    Q_PROPERTY(
        QObject *playlistSource READ playlistSource WRITE setPlaylistSource NOTIFY playlistSourceChanged)
    Q_PROPERTY(
        bool playingPlaylist READ playingPlaylist WRITE setPlayingPlaylist NOTIFY playingPlaylistChanged)
    Q_PROPERTY(bool isLivetv READ isLivetv NOTIFY isLiveTVChanged)
    Q_PROPERTY(bool isVideo READ isVideo NOTIFY isVideoChanged)
    Q_PROPERTY(bool isMusic READ isMusic NOTIFY isMusicChanged)
    Q_PROPERTY(velmo::MediaItem *mediaItem READ mediaItem CONSTANT)
    Q_PROPERTY(bool suppressErrors READ suppressErrors)
    Q_PROPERTY(QString subtitleText READ subtitleText NOTIFY subtitleTextChanged)

public:
    explicit MediaPlayerManager(QObject *parent = nullptr);
    ~MediaPlayerManager() override;

    /// Refused while opened(): stop first. Otherwise true at once, with the outcome in the signals; for an
    /// item in sync mode the call waits and answers whether it is loaded.
    bool openMedia(const MediaItem &item);
    Q_INVOKABLE bool openMedia(const QUrl &url);
    Q_INVOKABLE bool openMediaItem(velmo::MediaItem *item);
    /// The player's copy of the open item; empty while there is none, never null.
    MediaItem *mediaItem() const { return m_player->mediaItem(); }

    Q_INVOKABLE void play() { m_player->play(); }
    /// Live TV does not pause.
    Q_INVOKABLE void pause();
    /// opened() is false when it returns, so the next item can be opened at once.
    Q_INVOKABLE void stop();
    /// Stops sound and picture until it is undone, or an item opens that is not live TV.
    Q_INVOKABLE void mute(bool mute) { m_player->setMuted(mute); }
    /// Stop and start the decoders, while the item stays open.
    void stopPlayback() { m_player->stopPlayback(); }
    void resumePlayback() { m_player->resumePlayback(); }

    MediaStatus::Status mediaStatus() const { return m_player->mediaStatus(); }
    MediaState::State mediaState() const { return m_player->mediaState(); }
    /// An item is loaded, or the browser plays a video.
    bool opened() const;
    bool playing() const { return mediaState() == MediaState::PlayingState; }
    bool paused() const { return mediaState() == MediaState::PausedState; }
    bool pauseable() const { return m_player->pauseable(); }
    bool isLivetv() const { return m_player->mediaType() == MediaType::LiveTv; }
    bool isVideo() const { return m_player->mediaType() == MediaType::Video; }
    bool isMusic() const { return m_player->mediaType() == MediaType::Music; }
    /// False also for a track that the chip can't decode.
    Q_INVOKABLE bool hasVideo() const { return m_player->hasVideo(); }
    Q_INVOKABLE bool hasAudio() const { return m_player->hasAudio(); }
    /// It waits for more of the stream. Live TV says so only when neither picture nor sound has come for some
    /// seconds.
    bool buffering() const { return m_player->buffering(); }
    quint64 bufferProgress() const { return m_player->bufferSize(); }

    /// Milliseconds. positionChanged() announces seeks only: a position bar reads it on a timer.
    quint64 position() const { return m_player->position(); }
    /// A position at or past the end ends the item.
    void setPosition(quint64 position);
    quint64 duration() const { return m_player->duration(); }
    bool seekable() const { return m_player->seekable(); }
    bool seeking() const { return m_player->seeking(); }
    Q_INVOKABLE void hlsSeekChapter(const QString &chapterStartTime)
    {
        m_player->hlsSeekChapter(chapterStartTime);
    }

    /// One map with the key "language" for each track. "Pos" is a place in this list.
    Q_INVOKABLE QVariantList audioTracksList() const;
    Q_INVOKABLE int getAudioTrack() const { return m_player->audioTrack(); }
    Q_INVOKABLE int getAudioTrackByPos() const;
    Q_INVOKABLE void setAudioTrack(int id) { m_player->setAudioTrack(id); }
    Q_INVOKABLE void setAudioTrackByPos(int pos);
    Q_INVOKABLE void nextAudioTrack() { m_player->nextAudioTrack(); }
    Q_INVOKABLE void prevAudioTrack() { m_player->prevAudioTrack(); }
    Q_INVOKABLE void setVideoTrack(int id) { m_player->setVideoTrack(id); }
    Q_INVOKABLE void setSubtitlesTrack(int) {}
    QString subtitleText() const { return {}; }

    /// To play a Playlist, set it as the source, then set playingPlaylist. The interface calls
    /// playlistNext() when a title has ended (EndOfMedia).
    QObject *playlistSource() const;
    void setPlaylistSource(QObject *source);
    bool playingPlaylist() const { return m_playingPlaylist; }
    void setPlayingPlaylist(bool play);
    Q_INVOKABLE void playlistNext();
    Q_INVOKABLE void playlistPrev();

    /// It then runs along with live TV and recordings. The program sets none. On the GUI thread.
    void setCaptionPlayer(std::unique_ptr<DCCPlayer> captions);

    Q_INVOKABLE void trickPlayStart();
    Q_INVOKABLE void trickPlaySeek(bool forward = true, int delta = 1);
    Q_INVOKABLE void trickPlayEnd(bool doSeek);
    quint64 trickPlayPosition() const;
    /// Maps with "url" and "time", the current thumbnail in the middle; empty unless the size is odd.
    Q_INVOKABLE QVariantList thumbsList(int size) const;

    /// The state of a video that plays in the browser.
    MediaState::State externalPlayerState() const { return m_externalPlayerState; }
    void setExternalPlayerState(MediaState::State state);

    /// The last error, announced by errorChanged().
    MediaError::Error error() const { return m_error; }
    QString errorString() const { return m_errorString; }
    MediaError::Cause errorCause() const { return m_errorCause; }
    bool suppressErrors() const { return m_suppressErrors; }
    QString debugInfo() const { return m_debugInfo; }

public slots:
    /// Stops what plays from the network.
    void onNetworkDown();
    void onWatchAction();
    void onAirtunesReadyStream();
    void onAirtunesFinishedStream();

signals:
    void mediaStatusChanged(int status);
    void mediaStateChanged(int state);
    void openedChanged(bool playing);
    void pausedChanged(bool paused);
    void pauseableChanged(bool pausable);
    void durationChanged();
    void positionChanged();
    void seekableChanged();
    void seekingChanged();
    void bufferingChanged();
    void bufferProgressChanged();
    void errorChanged();
    void debugInfoChanged();
    void playlistSourceChanged();
    void playingPlaylistChanged();
    void isLiveTVChanged();
    void isVideoChanged();
    void isMusicChanged();
    /// Every two minutes of "livetv" or of a "recording".
    void watchAction(const QString &type);
    void externalPlayerStateChanged();
    void subtitleTextChanged();
    void audioTracksChanged();
    /// hasVideo() or hasAudio(): a track has turned out not to decode, or one that does was chosen.
    void playingTracksChanged();
    void trickPlayThumbsReady();

private:
    void onMediaStatusChanged(MediaStatus::Status status);
    void onMediaStateChanged(MediaState::State state);
    void onErrorChanged(MediaError::Error error, const QString &errorString, bool suppressErrors,
                        velmo::MediaError::Cause cause = MediaError::UnknownCause);
    void onDebugInfo(const QString &text);
    void onDimensionsChanged(QPoint dimensions);
    void onMediaTypeChanged();
    void onTrickPlayReady();

    void playPlaylist(bool play);
    void stepPlaylist(int (Playlist::*step)());
    void openTrickPlayManager(const QString &recordingId);

    std::unique_ptr<MediaPlayer> m_player;
    std::unique_ptr<DCCPlayer> m_captions;
    std::unique_ptr<TrickPlayManager> m_trickPlay;
    TaskQueue m_guiTasks;
    QTimer m_watchActionTimer;
    std::atomic<MediaState::State> m_externalPlayerState{MediaState::StoppedState};
    MediaError::Error m_error = MediaError::NoError;
    QString m_errorString;
    MediaError::Cause m_errorCause = MediaError::UnknownCause;
    bool m_suppressErrors = false;
    QString m_debugInfo;
    QPointer<Playlist> m_playlist;
    bool m_playingPlaylist = false;
    /// For the playlist's current entry, while its server is asked.
    std::shared_ptr<void> m_fileInfoRequest;
};

} // namespace velmo
