/*
 * Drives a single MediaPlayer for the interface, with playlists, trick play, captions and a watch
 * timer built around it. Commands go down to the player, and its results come back through
 * signals, either relayed directly or handled first in the on...Changed() slots, which keep trick
 * play, captions and timer in step with what plays. openMedia() refuses a new item while opened(),
 * so a change of title means a stop first. Methods that touch GUI-thread members but may be called
 * elsewhere do that part through m_guiTasks.
 */
#include "mediaplayermanager.h"

#include "application.h"
#include "local/localmedia.h"
#include "mainwindow.h"
#include "playlist.h"
#include "recordings/recordingsservercomm.h"
#include "settings/devicesettings.h"
#include "video/captions/dccplayer.h"
#include "video/player/playerfactory.h"
#include "video/trickplay/trickplaymanager.h"
#include "videoinset.h"

#include <basekit/logger.h>

namespace velmo {

namespace {

// QTimer counts in milliseconds; the conversion from minutes is implicit and gives 120000.
constexpr std::chrono::minutes watchActionPeriod{2};

} // namespace

MediaPlayerManager::MediaPlayerManager(QObject *parent)
    : QObject(parent),
      m_player(PlayerFactory::createPlayer()),
      m_trickPlay(std::make_unique<TrickPlayManager>())
{
    using Self = MediaPlayerManager;
    const MediaPlayer *player = m_player.get();
    // Signals that need no further work are connected straight to a signal of this class. Those
    // that change stored state, captions, trick play or the timer go through a slot first.
    connect(player, &MediaPlayer::mediaStateChangedOut, this, &Self::onMediaStateChanged);
    connect(player, &MediaPlayer::mediaStatusChanged, this, &Self::onMediaStatusChanged);
    connect(player, &MediaPlayer::positionChangedOut, this, &Self::positionChanged);
    connect(player, &MediaPlayer::mediaTypeChanged, this, &Self::onMediaTypeChanged);
    connect(player, &MediaPlayer::durationChanged, this, &Self::durationChanged);
    connect(player, &MediaPlayer::seekableChanged, this, &Self::seekableChanged);
    connect(player, &MediaPlayer::seekingChanged, this, &Self::seekingChanged);
    connect(player, &MediaPlayer::bufferSizeChanged, this, &Self::bufferProgressChanged);
    connect(player, &MediaPlayer::bufferingChanged, this, &Self::bufferingChanged);
    connect(player, &MediaPlayer::error, this, &Self::onErrorChanged);
    connect(player, &MediaPlayer::debugInfo, this, &Self::onDebugInfo);
    connect(player, &MediaPlayer::dimensionsChanged, this, &Self::onDimensionsChanged);
    connect(player, &MediaPlayer::audioAvailableChanged, this, &Self::playingTracksChanged);
    connect(player, &MediaPlayer::videoAvailableChanged, this, &Self::playingTracksChanged);
    connect(player, &MediaPlayer::audioTracksChanged, this, &Self::audioTracksChanged);

    const TrickPlayManager *trickPlay = m_trickPlay.get();
    connect(trickPlay, &TrickPlayManager::trickPlayReady, this, &Self::onTrickPlayReady);
    // Shares positionChanged() with the player, so a listener has to read both position() and
    // trickPlayPosition() to learn which one moved.
    connect(trickPlay, &TrickPlayManager::trickPlayPosChanged, this, &Self::positionChanged);
    connect(trickPlay, &TrickPlayManager::trickPlayThumbsReady, this, &Self::trickPlayThumbsReady);

    // The timer is only connected here. onMediaStateChanged() starts and stops it.
    connect(&m_watchActionTimer, &QTimer::timeout, this, &Self::onWatchAction);
}

MediaPlayerManager::~MediaPlayerManager()
{
    // The player goes first and by hand. Left to the order of declaration, it would be destroyed
    // last, and a signal sent on its way out could reach slots whose trick play, captions or timer
    // are already gone.
    stop();
    m_player.reset();
}

bool MediaPlayerManager::openMedia(const MediaItem &item)
{
    // Also true while the browser plays a video, even though the player itself holds no item then.
    if (opened()) {
        logError() << "trying top open media while another is running. Call stop first";
        return false;
    }
    // The flag is cleared on a copy, so the caller's item stays as it was. onTrickPlayReady() sets
    // it again on the player's item once the thumbnails can be used.
    MediaItem copy(item);
    if (copy.zuvadAR()) {
        copy.setTrickPlay(false);
        // The id is captured by value, because the task may run after this method and its copy of
        // the item are gone.
        m_guiTasks.run([this, id = copy.recordingId()] { openTrickPlayManager(id); });
    }
    m_player->setMediaItem(copy);
    // Without sync mode the result is not known yet, so true only means that the item was handed
    // over.
    return !copy.syncMode() || opened();
}

bool MediaPlayerManager::openMedia(const QUrl &url)
{
    MediaItem item;
    item.setUrl(url);
    return openMedia(item);
}

bool MediaPlayerManager::openMediaItem(MediaItem *item)
{
    if (!item) {
        logError() << "invalid media item";
        return false;
    }
    logDebug() << item->url();
    return openMedia(*item);
}

void MediaPlayerManager::pause()
{
    if (!isLivetv())
        m_player->pause();
}

void MediaPlayerManager::stop()
{
    m_guiTasks.run([this] {
        // If a playlist was playing, this also drops its pending request and its source. A source
        // that was set but not yet played is kept, since setPlayingPlaylist() returns early when
        // the flag does not change.
        setPlayingPlaylist(false);
        if (m_captions)
            m_captions->stop();
        m_trickPlay->close();
    });
    // opened() looks at this state too, so stopping the player alone would leave it true after a
    // browser video.
    setExternalPlayerState(MediaState::StoppedState);
    m_player->stop();
}

bool MediaPlayerManager::opened() const
{
    // Only LoadedMedia counts. After EndOfMedia the next item can therefore be opened without a
    // call of stop().
    return mediaStatus() == MediaStatus::LoadedMedia || m_externalPlayerState != MediaState::StoppedState;
}

void MediaPlayerManager::setPosition(quint64 position)
{
    if (position == m_player->position())
        logDebug() << "position not changed, seek ignored";
    else
        m_player->setPosition(position);
}

void MediaPlayerManager::setExternalPlayerState(MediaState::State state)
{
    // The exchange is atomic: when two threads set the same new state, only one of them sees a
    // change and announces it.
    if (m_externalPlayerState.exchange(state) == state)
        return;
    m_guiTasks.run([this] {
        emit externalPlayerStateChanged();
        // opened() is read when the task runs, so the signal carries the value of that moment, not
        // that of the call.
        emit openedChanged(opened());
    });
}

// Audio tracks

QVariantList MediaPlayerManager::audioTracksList() const
{
    QVariantList list;
    for (const MediaTrackInfo &track : m_player->audioTracks())
        list.append(QVariantMap{{"language", track.lang}});
    return list;
}

int MediaPlayerManager::getAudioTrackByPos() const
{
    // indexOfTrack() gives -1 when the chosen id is not in the list, and qMax() turns that into 0.
    // With the ids 256 and 257, a chosen 257 gives 1, while NoTrack gives 0, as does an empty
    // list.
    return qMax(0, indexOfTrack(m_player->audioTracks(), m_player->audioTrack()));
}

void MediaPlayerManager::setAudioTrackByPos(int pos)
{
    // One copy serves both the range check and the access, so a list rebuilt in between can't make
    // the index invalid.
    const MediaTracks tracks = m_player->audioTracks();
    if (pos >= 0 && pos < tracks.size())
        m_player->setAudioTrack(tracks[pos].id);
    else
        logError() << "invalid audio track pos" << pos;
}

// Playlists

QObject *MediaPlayerManager::playlistSource() const
{
    return m_playlist;
}

void MediaPlayerManager::setPlaylistSource(QObject *source)
{
    // The cast gives null for a null source and for an object of another class; both clear the
    // source.
    m_playlist = qobject_cast<Playlist *>(source);
    if (m_playlist)
        emit playlistSourceChanged();
    else
        m_playingPlaylist = false;
}

void MediaPlayerManager::setPlayingPlaylist(bool play)
{
    if (play && !m_playlist) {
        logError() << "invalid playlist for playing";
        return;
    }
    // Stores the new value and leaves if it is the old one. Without this, each stop() would run
    // playPlaylist(false) and clear a source that was set but not started.
    if (std::exchange(m_playingPlaylist, play) == play)
        return;
    playPlaylist(play);
    emit playingPlaylistChanged();
}

void MediaPlayerManager::playPlaylist(bool play)
{
    // Lets go of the request for the entry before, so that one request at most is held.
    m_fileInfoRequest.reset();
    if (!play) {
        m_playlist = nullptr;
        return;
    }
    // m_playlist is a QPointer and becomes null by itself when the playlist is deleted elsewhere.
    QObject *entry = m_playlist ? m_playlist->at(m_playlist->currentIndex()) : nullptr;
    if (!entry) {
        logError() << "source is NULL";
        return;
    }
    // The entry opens only once its address has arrived, so playPlaylist() returns before anything
    // plays. An answer without an address is reported as an error instead of being opened.
    m_fileInfoRequest =
        Application::instance()->localMedia()->requestFileInfo(entry, [this](const auto &item) {
            if (item.url().isEmpty())
                onErrorChanged(MediaError::NetworkError, "the server names no address", false,
                               MediaError::NoAnswer);
            else
                openMedia(item);
        });
}

void MediaPlayerManager::playlistNext()
{
    stepPlaylist(&Playlist::next);
}

void MediaPlayerManager::playlistPrev()
{
    stepPlaylist(&Playlist::previous);
}

void MediaPlayerManager::stepPlaylist(int (Playlist::*step)())
{
    if (!m_playingPlaylist || !m_playlist)
        return;
    // A step that returns -1 has no further entry. This clears both the flag and the source, so
    // the code below stops the player but opens nothing.
    if ((m_playlist->*step)() == -1)
        setPlayingPlaylist(false);
    // Stops the player directly, since stop() would end playlist mode as well. It has to come
    // before playPlaylist(), because openMedia() refuses while an item is loaded.
    m_player->stop();
    if (m_playingPlaylist)
        playPlaylist(true);
}

void MediaPlayerManager::setCaptionPlayer(std::unique_ptr<DCCPlayer> captions)
{
    // Takes ownership and destroys the captions set before. Null turns captions off, which is why
    // each use checks the pointer.
    m_captions = std::move(captions);
}

// Trick play

void MediaPlayerManager::openTrickPlayManager(const QString &recordingId)
{
    // Closed before the lookup, so that the thumbnails of the last recording don't linger when
    // this one has none.
    m_trickPlay->close();
    const RecordingItem::Fields recording =
        Application::instance()->recordingsServerComm()->findByRecordingId(recordingId).fields();
    if (recording.trickplayUrl.isEmpty())
        return;
    logDebug() << "trickplay info in recording id" << recordingId << "title" << recording.title << "trickplay"
               << recording.trickplayUrl;
    m_trickPlay->open(recording.trickplayUrl);
}

void MediaPlayerManager::onTrickPlayReady()
{
    // Marks the player's own item, not the one that the caller passed to openMedia().
    mediaItem()->setTrickPlay(true);
}

void MediaPlayerManager::trickPlayStart()
{
    pause();
    // A uint holds about 49.7 days of milliseconds (4294967295), so a recording's position fits.
    m_trickPlay->trickPlayStart(uint(position()));
}

void MediaPlayerManager::trickPlaySeek(bool forward, int delta)
{
    m_trickPlay->trickPlaySeek(forward, delta);
}

void MediaPlayerManager::trickPlayEnd(bool doSeek)
{
    play();
    // Without a seek, playback goes on from the player's own position, and the place chosen among
    // the thumbnails is dropped.
    if (doSeek)
        setPosition(trickPlayPosition());
}

quint64 MediaPlayerManager::trickPlayPosition() const
{
    return m_trickPlay->position();
}

QVariantList MediaPlayerManager::thumbsList(int size) const
{
    QVariantList thumbs;
    // Even sizes have no middle. Negative odd ones end here too, as -3 % 2 is -1 and not 1.
    if (size % 2 != 1)
        return thumbs;
    // Integer division rounds toward zero: size 5 runs from -2 to 2, which makes five thumbnails
    // with offset 0 in the middle, and size 1 gives only offset 0.
    for (int offset = -size / 2; offset <= size / 2; ++offset) {
        const CueUnit cue = m_trickPlay->getCueUnit(offset);
        thumbs.append(QVariantMap{{"url", cue.imageUrl}, {"time", cue.startText}});
    }
    return thumbs;
}

// Events

void MediaPlayerManager::onMediaStatusChanged(MediaStatus::Status status)
{
    logDebug() << "status:" << int(status);
    // StoppedMedia needs no such care: stop() has closed the track, and the next may be on its way.
    if (status == MediaStatus::EndOfMedia)
        m_trickPlay->close();
    // The thumbnails may have come before the item, whose copy has cleared the flag since.
    if (status == MediaStatus::LoadedMedia && mediaItem()->zuvadAR() &&
        m_trickPlay->status() == TrickPlayManager::STATUS_READY)
        onTrickPlayReady();
    if (m_captions && (status == MediaStatus::EndOfMedia || status == MediaStatus::StoppedMedia))
        m_captions->stop();
    // Captions run for live TV and recordings alone; other items leave them stopped.
    if (m_captions && status == MediaStatus::LoadedMedia && (isLivetv() || mediaItem()->zuvadAR()))
        m_captions->start();
    // Emitted after trick play and captions are up to date, so listeners see them in their new
    // state. openedChanged() follows each status, even when its value is the same as before.
    emit mediaStatusChanged(status);
    emit openedChanged(opened());
}

void MediaPlayerManager::onMediaStateChanged(MediaState::State state)
{
    logDebug() << "state:" << int(state);
    // Each start counts the full period afresh. After a pause at 1:50, the next watchAction()
    // comes two minutes after playback resumes, not ten seconds.
    if (state == MediaState::PlayingState)
        m_watchActionTimer.start(watchActionPeriod);
    else
        m_watchActionTimer.stop();
    emit mediaStateChanged(state);
    emit pausedChanged(state == MediaState::PausedState);
}

void MediaPlayerManager::onErrorChanged(MediaError::Error error, const QString &errorString,
                                        bool suppressErrors, MediaError::Cause cause)
{
    // The error properties have no notify signals of their own, so all four values are stored
    // before the one errorChanged() that tells readers to fetch them.
    m_errorCause = cause;
    m_error = error;
    m_errorString = errorString;
    m_suppressErrors = suppressErrors;
    emit errorChanged();
}

void MediaPlayerManager::onDebugInfo(const QString &text)
{
    m_debugInfo = text;
    emit debugInfoChanged();
}

void MediaPlayerManager::onMediaTypeChanged()
{
    // All three flags derive from the media type, so a change of it announces all of them.
    emit isLiveTVChanged();
    emit isVideoChanged();
    emit isMusicChanged();
}

void MediaPlayerManager::onDimensionsChanged(QPoint dimensions)
{
    const Application *application = Application::instance();
    MainWindow *window = application->mainWindow();
    if (!window || dimensions.x() == 0 || dimensions.y() == 0)
        return;

    const bool stretch = application->deviceSettings()->get("client_data.stretch_video", true).toBool();
    // True for pictures narrower than 16:9: 720x576 gives 6480 < 9216, while 1920x1080 gives 17280
    // on both sides and stays false. Multiplying avoids the rounding of a division. Live TV counts
    // whatever its size.
    const bool changeAspect = dimensions.x() * 9 < dimensions.y() * 16 || isLivetv();
    logDebug() << "x" << dimensions.x() << "y" << dimensions.y() << "stretch" << stretch << "change aspect"
               << changeAspect;
    window->setVideoWindowSettings(changeAspect && stretch, true);
    if (!VideoInset::holdsVideoWindow())
        window->resetWindowPositionAndSize();
}

void MediaPlayerManager::onNetworkDown()
{
    // Both values are read before stop(), after which the player may no longer have the item.
    const bool comesFromServer = !mediaItem()->url().host().isEmpty();
    const bool suppressErrors = mediaItem()->suppressErrors();
    // Live TV and items without a host in their address, such as local files, play on. A browser
    // video is stopped even without a host, but then no error is reported.
    if (!opened() || isLivetv() || (!comesFromServer && m_externalPlayerState == MediaState::StoppedState))
        return;
    stop();
    if (comesFromServer)
        onErrorChanged(MediaError::NetworkError, "the network is down", suppressErrors,
                       MediaError::NetworkDown);
}

void MediaPlayerManager::onWatchAction()
{
    // Only live TV and recordings are reported below; other media pass without a signal.
    if (!playing())
        return;
    if (isLivetv())
        emit watchAction("livetv");
    else if (mediaItem()->zuvadAR())
        emit watchAction("recording");
}

void MediaPlayerManager::onAirtunesReadyStream()
{
    logInfo() << "AirTunes stream ready";
    openMedia(QUrl("airtunes://"));
}

void MediaPlayerManager::onAirtunesFinishedStream()
{
    logInfo() << "AirTunes stream finished";
    stop();
}

} // namespace velmo

#include "moc_mediaplayermanager.cpp"
