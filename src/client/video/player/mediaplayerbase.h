#pragma once

#include "mediaplayer.h"
#include "video/inputs/playerinput.h"
#include "video/mediaitem.h"

#include <basekit/taskqueue.h>

#include <QThread>

#include <memory>
#include <mutex>

namespace velmo {

/// Everything of a player that does not touch the decoders: its state, its input and its thread.
///
/// How the threads work together:
///
/// 1. The input and all that a subclass holds belong to the player's own thread. Nothing else touches
///    them, so they need no lock, and opening, seeking or closing may take as long as it must. The one
///    exception is PlayerInput::cancel(), for which the pointer has a lock of its own.
/// 2. What callers can read is one record under a lock that is never held across a call. A *request*
///    (the public functions) changes the record at once and queues a *reaction* (the on...() functions)
///    for the player's thread. Reactions run one after the other, never inside each other, and tell what
///    they find through *reports* (the protected setters).
/// 3. stop() begins a new *session*. Reactions of earlier sessions are dropped, and so are the reports of
///    one that is still running: a stopped item can neither come to life again nor end the next one.
/// 4. Each change of the record queues its signal for the GUI thread under the same lock, so signals come
///    in the order of the changes. A request made on the GUI thread has emitted them when it returns.
///    mediaItem() changes by the same road, and only there.
/// 5. Callers wait for the player's thread in two cases: an item in sync mode, and stop() or
///    stopPlayback() off the GUI thread, since live TV goes on to use the tuner. The player's thread
///    therefore never waits for another, nor takes a lock that a caller may hold.
class MediaPlayerBase : public MediaPlayer {
public:
    ~MediaPlayerBase() override;

    MediaItem *mediaItem() override { return &m_shownItem; }
    void setMediaItem(const MediaItem &item) override;

    void play() override;
    void pause() override;
    void stop() override;
    void stopPlayback() override;
    void resumePlayback() override;

    MediaStatus::Status mediaStatus() const override { return read(m_status); }
    MediaState::State mediaState() const override { return read(m_state); }
    MediaType::Type mediaType() const override { return read(m_type); }
    bool hasAudio() const override { return read(m_hasAudio); }
    bool hasVideo() const override { return read(m_hasVideo); }
    bool pauseable() const override { return read(m_pauseable); }
    QPoint dimensions() const override { return read(m_dimensions); }
    int aspectRatio() const override { return read(m_aspectRatio); }
    bool buffering() const override { return read(m_buffering); }
    quint64 bufferSize() const override { return read(m_bufferSize); }

    quint64 duration() const override { return read(m_duration); }
    quint64 position() const override { return read(m_position); }
    void setPosition(quint64 position) override;
    bool seekable() const override { return read(m_seekable); }
    bool seeking() const override { return read(m_seeking); }
    bool hlsSeekChapter(const QString &chapterStartTime) override;

    int volume() const override { return read(m_volume); }
    void setVolume(int percent) override;
    float playbackRate() const override { return read(m_playbackRate); }
    void setPlaybackRate(float rate) override;
    bool isMuted() const override { return read(m_muted); }
    void setMuted(bool muted) override;

    MediaTracks audioTracks() const override;
    int audioTrack() const override { return read(m_audioTrack); }
    void setAudioTrack(int id) override;
    void nextAudioTrack() override { cycleAudioTrack(1); }
    void prevAudioTrack() override { cycleAudioTrack(-1); }
    int videoTrack() const override { return read(m_videoTrack); }
    void setVideoTrack(int id) override;

protected:
    MediaPlayerBase();
    /// Stops the player and its thread. The destructor of a subclass calls it first.
    void shutDown();

    // Reactions. They and everything below them run on the player's thread.

    virtual void onMediaChanged(const MediaItem &item) = 0;
    virtual void onMediaStateChanged(MediaState::State) {}
    virtual void onPositionChanged(quint64) {}
    virtual void onAudioTrackIdChanged() {}
    virtual void onVideoTrackIdChanged() {}
    virtual void onMutedChanged(bool) {}
    virtual void onStopPlayback() {}
    virtual void onResumePlayback() {}
    virtual void onProgramChanged(uint) {}
    virtual void onInputIdChanged(int) {}

    QThread *playerThread() { return &m_thread; }
    /// Queues a reaction for the present session. Any thread may call it.
    void schedule(TaskQueue::Task reaction);
    /// Whether stop() was called since the running reaction was queued.
    bool stopRequested() const;

    // The input.

    /// Null while no item is open.
    PlayerInput *playerInput() const { return m_playerInput.get(); }
    virtual std::unique_ptr<PlayerInput> createPlayerInput(const MediaItem &item);
    struct Opened {
        MediaOpenResult::OpenResult result;
        MediaError::Cause cause = MediaError::UnknownCause;
    };
    /// Follows one redirect. The input fills in what it learns about the item.
    Opened createAndOpenPlayerInput(MediaItem &item);
    void deletePlayerInput();
    /// Reports the input's tracks, and chooses among them without a reaction. The sound that is heard stays
    /// while it is there, and else its language.
    void selectDefaultTracks(const std::optional<MediaTrackInfo> &heard = {});
    int defaultAudioTrack(const std::optional<MediaTrackInfo> &heard = {}) const;

    // Reports.

    /// Forgets the last item and shows the new one.
    void init(const MediaItem &item);
    void showItem(const MediaItem &item);
    void setLoading();
    /// Status LoadedMedia, and the state playing or paused.
    void setLoaded(bool autoPlay);
    /// Stopped, NoMedia, no type and an empty item; then EndOfMedia, if that was the cause.
    void setClosed(bool endOfStream);
    void setMediaType(MediaType::Type type);
    void setAudioPresent(bool present);
    void setVideoPresent(bool present);
    void setDuration(quint64 duration);
    /// Without signal, and ignored while a seek is on its way to the player's thread. The duration, which may
    /// be an estimate, is never less.
    void setRunningPosition(quint64 position);
    void setSeekable(bool seekable);
    void setSeeking(bool seeking);
    void setPauseable(bool pauseable);
    void setDimensions(QPoint dimensions);
    void setAspectRatio(int aspect);
    void setBufferSize(quint64 size);
    void setBuffering(bool buffering);
    /// Pauses. endBuffering() plays again, unless the user has paused meanwhile.
    void beginBuffering();
    void endBuffering();
    void setDebugInfo(const QString &text);
    /// The one report that outlives its session.
    void handleError(MediaError::Error code, const QString &message, bool suppress, MediaError::Cause cause);

private:
    template <typename T>
    T read(const T &member) const
    {
        const std::lock_guard lock(m_mutex);
        return member;
    }

    /// Runs the edit under the lock, unless it is an outdated report; then lets the signals out.
    void update(const std::function<void()> &edit);
    /// Returns when the player's thread has run or dropped all that was queued before.
    void waitForPlayerThread();
    void waitUnlessOnGuiThread();
    /// The user's own play or pause, which ends a pause for buffering.
    void takeOver(MediaState::State state);

    // With the lock held.

    template <typename T>
    bool store(T &member, T value, void (MediaPlayer::*changed)(T))
    {
        if (member == value)
            return false;
        member = value;
        m_signals.post([this, changed, value] { emit(this->*changed)(value); });
        return true;
    }
    void queueReaction(TaskQueue::Task reaction);
    void changeState(MediaState::State state);
    void forgetTimes();

    MediaOpenResult::OpenResult openPlayerInput(MediaItem &item);
    /// With the input's lock held.
    void cancelLoading();
    void reportTracks();
    void chooseTrack(int &current, int id, MediaTrackType::Type type, void (MediaPlayerBase::*reaction)());
    void cycleAudioTrack(int step);

    QThread m_thread;
    TaskQueue m_reactions; ///< On the player's thread.
    TaskQueue m_signals;   ///< On the GUI thread.
    MediaItem m_shownItem{this};

    std::mutex m_inputMutex; ///< Held to change the pointer, and to use it on another thread.
    std::unique_ptr<PlayerInput> m_playerInput;

    mutable std::mutex m_mutex; ///< Guards the rest.
    unsigned m_session = 0;
    unsigned m_runningSession = 0; ///< The one that the player's thread works for.
    bool m_opening = false;        ///< From the request until its reaction has run.
    unsigned m_seeksRequested = 0;
    unsigned m_seeksReceived = 0;
    MediaStatus::Status m_status = MediaStatus::NoMedia;
    MediaState::State m_state = MediaState::StoppedState;
    MediaType::Type m_type = MediaType::None;
    PlayerInput::Kind m_inputKind = PlayerInput::Kind::None;
    MediaTracks m_tracks;
    int m_audioTrack = MediaTrackInfo::NoTrack;
    int m_videoTrack = MediaTrackInfo::NoTrack;
    bool m_hasAudio = false;
    bool m_hasVideo = false;
    quint64 m_duration = 0;
    quint64 m_position = 0;
    quint64 m_bufferSize = 0;
    QPoint m_dimensions;
    int m_aspectRatio = 0;
    bool m_seeking = false;
    bool m_seekable = false;
    bool m_pauseable = true;
    bool m_buffering = false;
    bool m_resumeAfterBuffering = false;
    bool m_muted = false;
    int m_volume = 100;
    float m_playbackRate = 1;
};

} // namespace velmo
