// The threads, the requests and the reports. Input and tracks are in mediaplayerbaseinput.cpp.

#include "mediaplayerbase.h"

#include <basekit/logger.h>

#include <future>
#include <utility>

namespace velmo {

MediaPlayerBase::MediaPlayerBase()
{
    m_thread.setObjectName("player");
    m_reactions.moveToThread(&m_thread);
    m_thread.start();
}

MediaPlayerBase::~MediaPlayerBase() = default;

// The receivers are disconnected first, so that the closing reaches none of them. stop() doesn't
// wait on the GUI thread, hence the explicit wait before the thread is told to quit. A second call
// returns at once.
void MediaPlayerBase::shutDown()
{
    if (m_thread.isFinished())
        return;
    disconnect();
    MediaPlayerBase::stop();
    waitForPlayerThread();
    m_thread.quit();
    m_thread.wait();
}

// The way in which state is changed: under the lock, with the signals flushed after it is
// released, so that a receiver can call back into the player. On the player's thread the edit is
// dropped once a stop() has been requested that the thread hasn't reached yet, so old work can't
// overwrite the stopped state.
void MediaPlayerBase::update(const std::function<void()> &edit)
{
    {
        const std::lock_guard lock(m_mutex);
        if (m_reactions.isCurrentThread() && m_runningSession != m_session)
            return;
        edit();
    }
    m_signals.flush();
}

// The caller holds m_mutex, as m_session is read here without locking. The reaction keeps the
// session of its request and is dropped if a stop() came in between: queued in session 3, it does
// nothing once the session is 4.
void MediaPlayerBase::queueReaction(TaskQueue::Task reaction)
{
    m_reactions.post([this, session = m_session, reaction = std::move(reaction)] {
        if (session == read(m_session))
            reaction();
    });
}

void MediaPlayerBase::schedule(TaskQueue::Task reaction)
{
    update([&] { queueReaction(std::move(reaction)); });
}

// True from a stop() until the player's thread reaches the reaction posted by it, so that work
// running there can tell that it has been overtaken.
bool MediaPlayerBase::stopRequested() const
{
    const std::lock_guard lock(m_mutex);
    return m_runningSession != m_session;
}

void MediaPlayerBase::waitForPlayerThread()
{
    // On the player's own thread the wait would never end, as the task it waits for could not run.
    if (m_reactions.isCurrentThread())
        return;
    // Shared with the task, because the waiter may wake and leave while set_value() is still
    // returning.
    const auto reached = std::make_shared<std::promise<void>>();
    const std::future<void> done = reached->get_future();
    m_reactions.post([reached] { reached->set_value(); });
    done.wait();
}

// The GUI thread doesn't wait, so a slow reaction can't freeze the interface.
void MediaPlayerBase::waitUnlessOnGuiThread()
{
    if (!m_signals.isCurrentThread())
        waitForPlayerThread();
}

// The caller holds m_mutex. Without a loaded item, or if the state is already the one asked for,
// no reaction is queued.
void MediaPlayerBase::changeState(MediaState::State state)
{
    if (m_status == MediaStatus::LoadedMedia && store(m_state, state, &MediaPlayer::mediaStateChangedOut))
        queueReaction([this, state] { onMediaStateChanged(state); });
}

void MediaPlayerBase::forgetTimes()
{
    store(m_position, {}, &MediaPlayer::positionChangedOut);
    store(m_duration, {}, &MediaPlayer::durationChanged);
}

// Requests

void MediaPlayerBase::setMediaItem(const MediaItem &item)
{
    logDebug() << "Auto load:" << item.autoLoad() << "Auto play:" << item.autoPlay()
               << "SyncMode:" << item.syncMode();
    if (!item.autoLoad())
        return;
    const bool sync = item.syncMode();
    // An item that doesn't yield stops the one being opened; one that yields gives way to it
    // below.
    if (!item.yields() && read(m_opening))
        stop();
    update([&] {
        // Tested under the lock that also sets m_opening, so that two requests from different
        // threads can't both pass.
        if (item.yields() && m_opening)
            return;
        m_opening = true;
        queueReaction([this, item] {
            onMediaChanged(item);
            // If a stop() has come meanwhile, update() drops this edit, so the m_opening of a
            // later item isn't cleared by an earlier one.
            update([this] { m_opening = false; });
        });
    });
    // A synchronous caller returns only after the opening has run and its signals have been
    // flushed.
    if (sync) {
        waitForPlayerThread();
        m_signals.flush();
    }
}

void MediaPlayerBase::play()
{
    takeOver(MediaState::PlayingState);
}

void MediaPlayerBase::pause()
{
    takeOver(MediaState::PausedState);
}

// A request to play or pause outranks buffering. Were m_resumeAfterBuffering kept, a pause during
// buffering would be undone by endBuffering().
void MediaPlayerBase::takeOver(MediaState::State state)
{
    update([&] {
        m_resumeAfterBuffering = false;
        if (m_status == MediaStatus::LoadedMedia)
            store(m_buffering, false, &MediaPlayer::bufferingChanged);
        changeState(state);
    });
}

// The new state shows at once, while the closing itself is left to the player's thread. Raising
// the session makes void the reactions queued before and the edits of the one that is running.
void MediaPlayerBase::stop()
{
    MediaStatus::Status before;
    {
        // Held throughout, so that the input of an item opened meanwhile is not the one cancelled.
        const std::lock_guard inputLock(m_inputMutex);
        {
            const std::lock_guard lock(m_mutex);
            before = m_status;
            m_opening = false;
            // Posted directly and not through queueReaction(), so that a further stop() can't drop
            // it. It takes over the new session before it closes the item, since until then
            // update() ignores edits from the player's thread.
            m_reactions.post([this, session = ++m_session] {
                {
                    const std::lock_guard lock(m_mutex);
                    m_runningSession = session;
                }
                onMediaStateChanged(MediaState::StoppedState);
            });
            store(m_state, MediaState::StoppedState, &MediaPlayer::mediaStateChangedOut);
            if (before != MediaStatus::NoMedia)
                store(m_status, MediaStatus::StoppedMedia, &MediaPlayer::mediaStatusChanged);
            store(m_type, MediaType::None, &MediaPlayer::mediaTypeChanged);
            forgetTimes();
        }
        // Only loading is cancelled from here. It happens outside m_mutex but still under the
        // input lock.
        if (before == MediaStatus::LoadingMedia)
            cancelLoading();
    }
    if (before == MediaStatus::NoMedia)
        logDebug() << "No media to stop. ignoring";
    m_signals.flush();
    waitUnlessOnGuiThread();
}

// Other threads than the GUI's return only after the decoders have been told to stop;
// resumePlayback() waits for nobody.
void MediaPlayerBase::stopPlayback()
{
    schedule([this] { onStopPlayback(); });
    waitUnlessOnGuiThread();
}

void MediaPlayerBase::resumePlayback()
{
    schedule([this] { onResumePlayback(); });
}

void MediaPlayerBase::setPosition(quint64 position)
{
    logInfo() << "new Position:" << position << "old position" << read(m_position);
    update([&] {
        // A duration of 0 means that none is known, so the position is then taken as it is.
        if (m_duration != 0)
            position = qMin(position, m_duration);
        if (!store(m_position, position, &MediaPlayer::positionChangedOut))
            return;
        // Seeks are numbered so that setRunningPosition() can ignore reports from before the
        // latest one. After two quick seeks 2 are requested; when the first is received the count
        // is 1 and reports are still ignored, until the second makes it 2.
        queueReaction([this, position, seek = ++m_seeksRequested] {
            update([&] { m_seeksReceived = seek; });
            onPositionChanged(position);
        });
    });
}

void MediaPlayerBase::setVolume(int percent)
{
    update([&] { store(m_volume, percent, &MediaPlayer::volumeChanged); });
}

void MediaPlayerBase::setPlaybackRate(float rate)
{
    update([&] { store(m_playbackRate, rate, &MediaPlayer::playbackRateChanged); });
}

void MediaPlayerBase::setMuted(bool muted)
{
    update([&] {
        // The value is read when the reaction runs, so after a quick change back and forth the
        // reactions act on the latest one.
        if (store(m_muted, muted, &MediaPlayer::mutedChanged))
            queueReaction([this] { onMutedChanged(isMuted()); });
    });
}

// Reports

void MediaPlayerBase::init(const MediaItem &item)
{
    update([&] {
        // Seeks whose reactions were dropped by a stop() were counted but not received. Without
        // this the running position of the new item would stay blocked.
        m_seeksReceived = m_seeksRequested;
        m_audioTrack = m_videoTrack = MediaTrackInfo::NoTrack;
        m_hasAudio = m_hasVideo = m_resumeAfterBuffering = false;
        store(m_type, MediaType::None, &MediaPlayer::mediaTypeChanged);
        forgetTimes();
        store(m_bufferSize, {}, &MediaPlayer::bufferSizeChanged);
        store(m_dimensions, {}, &MediaPlayer::dimensionsChanged);
        store(m_seeking, false, &MediaPlayer::seekingChanged);
        store(m_seekable, false, &MediaPlayer::seekableChanged);
        store(m_pauseable, true, &MediaPlayer::pauseableChanged);
        store(m_buffering, false, &MediaPlayer::bufferingChanged);
        // A channel that is locked is muted before it opens.
        store(m_muted, m_muted && item.isLive(), &MediaPlayer::mutedChanged);
        store(m_volume, 100, &MediaPlayer::volumeChanged);
        store(m_playbackRate, 1.0f, &MediaPlayer::playbackRateChanged);
    });
    showItem(item);
}

void MediaPlayerBase::showItem(const MediaItem &item)
{
    // m_shownItem is changed through the signal queue, so it changes in order with the signals
    // around it.
    update([&] { m_signals.post([this, item] { m_shownItem = item; }); });
}

void MediaPlayerBase::setLoading()
{
    update([this] { store(m_status, MediaStatus::LoadingMedia, &MediaPlayer::mediaStatusChanged); });
}

void MediaPlayerBase::setLoaded(bool autoPlay)
{
    update([&] {
        store(m_buffering, false, &MediaPlayer::bufferingChanged);
        // The status comes before the state, because changeState() does nothing until the item is
        // loaded.
        store(m_status, MediaStatus::LoadedMedia, &MediaPlayer::mediaStatusChanged);
        changeState(autoPlay ? MediaState::PlayingState : MediaState::PausedState);
    });
}

void MediaPlayerBase::setClosed(bool endOfStream)
{
    update([&] {
        // Stored directly, as changeState() would queue a reaction for an item that is already
        // closing.
        store(m_state, MediaState::StoppedState, &MediaPlayer::mediaStateChangedOut);
        m_signals.post([this] { m_shownItem.reset(); });
        store(m_seeking, false, &MediaPlayer::seekingChanged);
        store(m_buffering, false, &MediaPlayer::bufferingChanged);
        store(m_status, MediaStatus::NoMedia, &MediaPlayer::mediaStatusChanged);
        store(m_type, MediaType::None, &MediaPlayer::mediaTypeChanged);
        forgetTimes();
        m_hasAudio = m_hasVideo = false;
        if (!endOfStream)
            return;
        // Set without a signal of its own, so receivers first hear NoMedia and then, from the
        // queue, EndOfMedia. A stop() in between raises the session and silences the second.
        m_status = MediaStatus::EndOfMedia;
        // The interface answers it with the next title, which the user may just have chosen himself.
        m_signals.post([this, session = m_session] {
            if (session == read(m_session))
                emit mediaStatusChanged(MediaStatus::EndOfMedia);
        });
    });
}

void MediaPlayerBase::setMediaType(MediaType::Type type)
{
    update([&] { store(m_type, type, &MediaPlayer::mediaTypeChanged); });
}

void MediaPlayerBase::setAudioPresent(bool present)
{
    update([&] { store(m_hasAudio, present, &MediaPlayer::audioAvailableChanged); });
}

void MediaPlayerBase::setVideoPresent(bool present)
{
    update([&] { store(m_hasVideo, present, &MediaPlayer::videoAvailableChanged); });
}

void MediaPlayerBase::setDuration(quint64 duration)
{
    update([&] { store(m_duration, duration, &MediaPlayer::durationChanged); });
}

void MediaPlayerBase::setRunningPosition(quint64 position)
{
    // While a requested seek hasn't reached the player's thread, the position still comes from the
    // old place and would overwrite the target.
    update([&] {
        if (m_seeksReceived != m_seeksRequested)
            return;
        m_position = position;
        // A known duration is stretched when playback runs past it: at position 60400 a duration
        // of 60000 becomes 60400. An unknown one stays 0.
        if (m_duration != 0)
            store(m_duration, qMax(m_duration, position), &MediaPlayer::durationChanged);
    });
}

void MediaPlayerBase::setSeekable(bool seekable)
{
    update([&] { store(m_seekable, seekable, &MediaPlayer::seekableChanged); });
}

void MediaPlayerBase::setSeeking(bool seeking)
{
    update([&] { store(m_seeking, seeking, &MediaPlayer::seekingChanged); });
}

void MediaPlayerBase::setPauseable(bool pauseable)
{
    update([&] { store(m_pauseable, pauseable, &MediaPlayer::pauseableChanged); });
}

void MediaPlayerBase::setDimensions(QPoint dimensions)
{
    update([&] { store(m_dimensions, dimensions, &MediaPlayer::dimensionsChanged); });
}

void MediaPlayerBase::setAspectRatio(int aspect)
{
    update([&] { store(m_aspectRatio, aspect, &MediaPlayer::aspectRatioChanged); });
}

void MediaPlayerBase::setBufferSize(quint64 size)
{
    update([&] { store(m_bufferSize, size, &MediaPlayer::bufferSizeChanged); });
}

void MediaPlayerBase::setBuffering(bool buffering)
{
    update([&] { store(m_buffering, buffering, &MediaPlayer::bufferingChanged); });
}

void MediaPlayerBase::beginBuffering()
{
    update([this] {
        // Added to the old value, not assigned: in a second call the state is already paused, and
        // the wish to resume would be lost.
        m_resumeAfterBuffering |= m_state == MediaState::PlayingState;
        store(m_buffering, true, &MediaPlayer::bufferingChanged);
        changeState(MediaState::PausedState);
    });
}

void MediaPlayerBase::endBuffering()
{
    update([this] {
        // Playback resumes only if buffering interrupted it. The flag is cleared as it is read, so
        // repeated calls, as from each round of monitoring, change nothing.
        if (std::exchange(m_resumeAfterBuffering, false))
            changeState(MediaState::PlayingState);
        store(m_buffering, false, &MediaPlayer::bufferingChanged);
    });
}

void MediaPlayerBase::setDebugInfo(const QString &text)
{
    update([&] { m_signals.post([this, text] { emit debugInfo(text); }); });
}

void MediaPlayerBase::handleError(MediaError::Error code, const QString &message, bool suppress,
                                  MediaError::Cause cause)
{
    logError() << "code:" << int(code) << "message:" << message << "suppress:" << suppress;
    // Posted without update(), so an error is reported even if a stop() has overtaken the work
    // that met it.
    m_signals.post([=] { emit error(code, message, suppress, cause); });
}

} // namespace velmo
