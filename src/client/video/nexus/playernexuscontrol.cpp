// Steering the open item.

#include "playernexus.h"

#include <basekit/logger.h>

#include <limits>

namespace velmo {

// Runs as a queued reaction to each change of state and is also called directly by
// onAudioTrackIdChanged(). Stopping goes ahead even when no item is open; play and pause need
// m_path, since they act on its feed.
void PlayerNexus::onMediaStateChanged(MediaState::State state)
{
    if (state == MediaState::StoppedState)
        stopAndClose();
    else if (m_path && state == MediaState::PlayingState)
        nexusPlay();
    else if (m_path)
        nexusPause();
}

void PlayerNexus::nexusPlay()
{
    if (!m_path->feed().play())
        fail({MediaError::SystemError, "NEXUS_Playback_Play failed"});
}

void PlayerNexus::nexusPause()
{
    if (!m_path->feed().pause())
        fail({MediaError::SystemError, "NEXUS_Playback_Pause failed."});
}

void PlayerNexus::onPositionChanged(quint64 position)
{
    if (!m_path) {
        logWarning() << "Media not loaded. status:" << int(mediaStatus());
        return;
    }
    if (!playerInput()->isSeekable()) {
        logWarning() << "the stream is not seekable";
        return;
    }
    // A seek to the end or past it either goes to the newest position, where the input has one, or
    // closes the item as played out. With a duration of 60000 and no newest position, a seek to
    // 60000 ends the item.
    if (duration() != 0 && position >= duration()) {
        const std::optional<qint64> newest = playerInput()->newestPosition();
        if (!newest)
            return stopAndClose(true);
        position = quint64(*newest);
    }
    // One seek runs at a time. A later one replaces the one kept here, and monitor() starts it
    // once the decoders have arrived.
    if (seeking()) {
        logDebug() << "New seek while seek in progress. keeping for later";
        m_pendingSeek = position;
    } else {
        endBuffering();
        setSeeking(true);
        // The feed counts in 32 bits of milliseconds, about 49.7 days; a larger position is held
        // at that limit instead of wrapping round to an early one.
        m_path->feed().seek(uint32_t(qMin<quint64>(position, std::numeric_limits<uint32_t>::max())));
        m_playedOut = false;
    }
}

bool PlayerNexus::nexusOpenPIDChannels()
{
    const PlayerInput &input = *playerInput();
    return m_path->openPidChannels(input.getTrackInfo(videoTrack()), input.getTrackInfo(audioTrack()));
}

void PlayerNexus::startDecoders()
{
    // Unmuting comes back here through onResumePlayback(), so decoders held back now start then.
    if (isMuted()) {
        logWarning() << "player is muted";
        return;
    }
    setVideoPresent(m_path->startVideo());
    setAudioPresent(m_path->startAudio());
}

void PlayerNexus::onAudioTrackIdChanged()
{
    if (!m_path)
        return;
    m_path->stop();
    m_playedOut = false;
    m_path->replaceAudioPid(playerInput()->getTrackInfo(audioTrack()));
    startDecoders();
    if (!m_path->feed().start())
        return fail({MediaError::SystemError, "nexus start failed"});
    // The feed has started afresh, but the player's state hasn't changed, so no reaction would
    // follow; a paused item is paused again here.
    onMediaStateChanged(mediaState());
}

void PlayerNexus::onProgramChanged(uint program)
{
    logInfo() << "program" << program;
    if (!m_path)
        return;
    // Also when a lost signal returns, so that the silence doesn't outlast it.
    m_secondsInSilence = 0;
    endBuffering();
    // The map of the programme that plays has been read anew; mostly that changes nothing.
    const PlayerInput &input = *playerInput();
    // While live TV decodes, the present audio is passed on to the choice of tracks. If the open
    // PID channels already carry the chosen tracks, nothing is restarted and the picture isn't
    // interrupted.
    const bool goesOn = input.kind() == PlayerInput::Kind::LiveTv && m_decoders.started();
    selectDefaultTracks(goesOn ? m_path->audio() : std::nullopt);
    if (goesOn && m_path->carries(input.getTrackInfo(videoTrack()), input.getTrackInfo(audioTrack())))
        return;

    m_path->stop();
    m_path->closePidChannels();
    if (!nexusOpenPIDChannels()) {
        logError() << "nexusOpenPIDChannels failed. playback will not resume";
        return;
    }
    startDecoders();
    m_path->feed().start();
    m_bufferingRule = BufferingRule(BufferingRule::afterProgramChange);
    updateInfo(readChipStatus());
    // The feed is told directly, because play() queues a reaction only if the state changes.
    // play() then sets the state and clears what is left of buffering.
    nexusPlay();
    play();
}

void PlayerNexus::onInputIdChanged(int id)
{
    // The programme change that follows opens the PID channels on the new tuner.
    logDebug() << "id" << id;
    onStopPlayback();
}

void PlayerNexus::onMutedChanged(bool muted)
{
    if (muted)
        onStopPlayback();
    else
        onResumePlayback();
}

void PlayerNexus::onStopPlayback()
{
    m_decoders.stopAndFree();
}

void PlayerNexus::onResumePlayback()
{
    if (m_path)
        startDecoders();
}

} // namespace velmo
