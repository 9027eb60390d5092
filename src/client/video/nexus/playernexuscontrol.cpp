// Steering the open item.

#include "playernexus.h"

#include <basekit/logger.h>

namespace velmo {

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
    if (!m_path->play())
        fail({MediaError::SystemError, "NEXUS_Playback_Play failed"});
}

void PlayerNexus::nexusPause()
{
    if (!m_path->pause())
        fail({MediaError::SystemError, "NEXUS_Playback_Pause failed."});
    else if (m_path->hasPlayback() && hasVideo())
        m_decoders.enableStcTrick(hasAudio());
}

void PlayerNexus::onPositionChanged(quint64 position)
{
    if (!m_path) {
        logWarning() << "Media not loaded. status:" << int(mediaStatus());
    } else if (duration() != 0 && position >= duration()) {
        stopAndClose(true);
    } else if (seeking()) {
        logDebug() << "New seek while seek in progress. keeping for later";
        m_pendingSeek = position;
    } else {
        endBuffering();
        setSeeking(true);
        m_path->seek(position);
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
    const std::optional<uint32_t> position = m_path->playbackPosition();
    m_path->stop();
    m_playedOut = false;
    m_path->replaceAudioPid(playerInput()->getTrackInfo(audioTrack()));
    startDecoders();
    if (!m_path->start())
        return fail({MediaError::SystemError, "nexus start failed"});
    if (position)
        m_path->seekPlayback(*position);
    onMediaStateChanged(mediaState());
}

void PlayerNexus::onProgramChanged(uint program)
{
    logInfo() << "program" << program;
    if (!m_path)
        return;
    m_path->stop();
    m_path->closePidChannels();
    endBuffering();
    selectDefaultTracks();
    if (!nexusOpenPIDChannels()) {
        logError() << "nexusOpenPIDChannels failed. playback will not resume";
        return;
    }
    startDecoders();
    m_path->start();
    m_bufferingRule = BufferingRule(playerInput()->kind() == PlayerInput::Kind::TuningAdapter ? 50 : 0);
    updateInfo(readChipStatus());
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
