// Steering and watching the open session.

#include "playerinputipnexus.h"

#include "streamcause.h"

#include <basekit/logger.h>

namespace velmo {

namespace {

bool succeeded(B_PlaybackIpError result, const char *call)
{
    if (result != B_ERROR_SUCCESS)
        logError() << call << "failed. rc" << int(result);
    return result == B_ERROR_SUCCESS;
}

} // namespace

// Answers only for a PCR of its own: with video on 256 and audio on 257, a PCR on 256 gives 0 and
// one on 258 gives 258.
int PlayerInputIPNexus::separatePcrPid() const
{
    return m_psi.pcrPid != m_psi.videoPid && m_psi.pcrPid != m_psi.audioPid ? int(m_psi.pcrPid) : 0;
}

// Only remembered here; start() hands them over. The transport type is copied too, so
// m_transportType must be right by now.
void PlayerInputIPNexus::setNexusHandles(const NexusHandles &handles)
{
    m_startSettings = {true,
                       handles.playpump,
                       handles.playback,
                       handles.videoDecoder,
                       handles.audioDecoder,
                       handles.stcChannel,
                       NEXUS_TransportType(m_transportType)};
}

bool PlayerInputIPNexus::start()
{
    if (m_transportType == -1) {
        logError() << "invalid container type";
        return false;
    }
    // Cleared before the call, so that an old end doesn't count for iseof() and an event from the
    // new start isn't wiped out.
    m_lastEvent = B_PlaybackIpEvent_eMax;
    return succeeded(B_PlaybackIp_SessionStart(m_session, &m_startSettings), "B_PlaybackIp_SessionStart");
}

// A state that can't be read is eMax, not playing, so the command is sent.
bool PlayerInputIPNexus::play()
{
    return playbackIPState() == B_PlaybackIpState_ePlaying ||
           succeeded(B_PlaybackIp_Play(m_session), "B_PlaybackIp_Play");
}

bool PlayerInputIPNexus::pause()
{
    const B_PlaybackIpTrickModesSettings settings{B_PlaybackIpPauseMethod_eStall};
    return playbackIPState() == B_PlaybackIpState_ePaused ||
           succeeded(B_PlaybackIp_Pause(m_session, &settings), "B_PlaybackIp_Pause");
}

bool PlayerInputIPNexus::seek(qint64 position)
{
    B_PlaybackIpTrickModesSettings settings;
    // Fetched first, so that the settings not named here keep the session's values.
    B_PlaybackIp_GetTrickModeSettings(m_session, &settings);
    settings.seekPosition = uint32_t(position);
    settings.seekPositionIsRelative = false;
    // After a seek back from the end, iseof() must not go on answering true.
    m_lastEvent = B_PlaybackIpEvent_eMax;
    return succeeded(B_PlaybackIp_Seek(m_session, &settings), "B_PlaybackIp_Seek");
}

void PlayerInputIPNexus::setBuffering(bool enabled)
{
    logInfo() << "Enabling buffer: " << enabled;
    // The whole set is sent again, with the mode and playpump choice that open() made.
    m_settings.enableBuffering = enabled;
    succeeded(B_PlaybackIp_SetSettings(m_session, &m_settings), "B_PlaybackIp_SetSettings");
}

// Asks the session afresh each time, so two getters in a row may describe different moments.
std::optional<B_PlaybackIpStatus> PlayerInputIPNexus::status() const
{
    B_PlaybackIpStatus status;
    if (!m_session)
        logError() << "invalid playbackip handle";
    else if (succeeded(B_PlaybackIp_GetStatus(m_session, &status), "B_PlaybackIp_GetStatus"))
        return status;
    return std::nullopt;
}

B_PlaybackIpState PlayerInputIPNexus::playbackIPState() const
{
    const auto now = status();
    return now ? now->ipState : B_PlaybackIpState_eMax;
}

bool PlayerInputIPNexus::isSeekable() const
{
    const auto now = status();
    // Both must agree; when the status can't be read, what open() decided stands.
    return m_seekable && !(now && now->cannotSeek);
}

qint64 PlayerInputIPNexus::duration() const
{
    const auto now = status();
    return now && now->duration != 0 ? now->duration : m_duration;
}

std::optional<qint64> PlayerInputIPNexus::newestPosition() const
{
    const auto now = status();
    return now ? now->newestPosition : std::nullopt;
}

qint64 PlayerInputIPNexus::position()
{
    const auto now = status();
    // Without a session 0, with one that can't be read -1.
    return now ? qint64(now->position) : m_session ? -1 : 0;
}

bool PlayerInputIPNexus::iseof()
{
    // Copied once, so both comparisons see the same event although a session thread may change it.
    // An error during playback counts as an end as well.
    const B_PlaybackIpEventIds event = m_lastEvent;
    return event == B_PlaybackIpEvent_eServerEndOfStream ||
           event == B_PlaybackIpEvent_eErrorDuringStreamPlayback;
}

bool PlayerInputIPNexus::isDelivered()
{
    const auto now = status();
    return now && now->serverClosed;
}

MediaError::Cause PlayerInputIPNexus::failureCause()
{
    const auto now = status();
    // The session's failure outweighs what was noted during the open.
    return now && now->failure != StreamFailure::None ? causeOf(now->failure) : m_openFailure;
}

bool PlayerInputIPNexus::endsEarly() const
{
    const auto now = status();
    return now && now->failure == StreamFailure::EndsEarly;
}

int PlayerInputIPNexus::getBufferingSize()
{
    const auto now = status();
    return now ? int(now->curBufferDepth) : -1;
}

int PlayerInputIPNexus::getBufferingMax()
{
    const auto now = status();
    return now ? int(now->maxBufferDepth) : -1;
}

QString PlayerInputIPNexus::getStatusString()
{
    const auto now = status();
    if (!now)
        return "Nexus HTTP: Invalid";
    // 300,000 of 400,000 bytes give 75%. The wide type keeps the product from overflowing, and for
    // a greatest depth of 0 the division is by 1.
    return QString("Nexus HTTP: pos %1 cur buffer %2% (%3/%4) timeouts %5\n"
                   "Nexus HTTP: server closed %6 ip state %7")
        .arg(now->position)
        .arg(quint64(now->curBufferDepth) * 100 / qMax<size_t>(now->maxBufferDepth, 1))
        .arg(now->curBufferDepth)
        .arg(now->maxBufferDepth)
        .arg(now->numRecvTimeouts)
        .arg(int(now->serverClosed))
        .arg(int(now->ipState));
}

} // namespace velmo
