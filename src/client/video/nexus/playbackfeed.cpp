/*
 * Plays the input's file handle through a Nexus playback that sits on a playpump. open sets up
 * both and has to come first, since PID channels, start, play, pause and seek all go through the
 * playback it creates. The end of the stream comes back through the callback given to open, and
 * hasFailed then tells a read error from a real end.
 */
#include "playbackfeed.h"

#include "nexuscall.h"
#include "nexusdecoders.h"
#include "video/inputs/playerinputnexus.h"

namespace velmo {

PlaybackFeed::~PlaybackFeed()
{
    // Runs before the base class is destroyed, so the playback goes while the feed's playpump
    // handle is still there.
    if (m_playback)
        NEXUS_Playback_Destroy(m_playback);
}

bool PlaybackFeed::open(NEXUS_StcChannelHandle clock, bool hasVideo, NEXUS_CallbackDesc endOfStream)
{
    if (!openPlaypump(clock))
        return false;
    m_playback = NEXUS_Playback_Create();
    if (!succeeded(m_playback, "NEXUS_Playback_Create"))
        return false;
    m_hasVideo = hasVideo;

    // A transport packet has 188 bytes; with 192, four bytes of time stamp stand before each, and
    // the playpump must be told or it would take them for data.
    const bool stamped = transportType() == NEXUS_TransportType_eTs && m_input.packetSize() == 192;
    NEXUS_PlaybackSettings settings;
    NEXUS_Playback_GetSettings(m_playback, &settings);
    settings.playpump = m_playpump;
    settings.playpumpSettings.transportType = transportType();
    settings.playpumpSettings.timestampType =
        stamped ? NEXUS_TransportTimestampType_e30Mod300 : NEXUS_TransportTimestampType_eNone;
    // The stamps are parsed but do not set the pace.
    settings.playpumpSettings.timestampPacing = false;
    settings.playpumpSettings.maxDataRate = 0;
    // Without video the playback is not given the clock; pause looks at the same flag.
    if (hasVideo)
        settings.stcChannel = clock;
    settings.endOfStreamAction = settings.beginningOfStreamAction = NEXUS_PlaybackLoopMode_ePlay;
    settings.endOfStreamCallback = endOfStream;
    return succeeded(NEXUS_Playback_SetSettings(m_playback, &settings), "NEXUS_Playback_SetSettings");
}

NEXUS_PidChannelHandle PlaybackFeed::openPid(int pid, NEXUS_PidType type, int codec)
{
    NEXUS_PlaybackPidChannelSettings settings;
    NEXUS_Playback_GetDefaultPidChannelSettings(&settings);
    settings.pidSettings = pidSettings(type, codec);
    if (type == NEXUS_PidType_eVideo) {
        settings.video.decoder = m_decoders.video();
        settings.video.codec = NEXUS_VideoCodec(codec);
        settings.video.allowTimestampReordering = true;
        settings.video.index = true;
    } else if (type == NEXUS_PidType_eAudio) {
        // Other types, such as a PID that carries just the clock, need no decoder and keep the
        // plain settings.
        settings.audio.decoder = m_decoders.audio();
    }
    return NEXUS_Playback_OpenPidChannel(m_playback, pid, &settings);
}

void PlaybackFeed::closePid(NEXUS_PidChannelHandle channel)
{
    NEXUS_Playback_ClosePidChannel(m_playback, channel);
}

bool PlaybackFeed::start()
{
    if (!m_input.getInputHandle()) {
        logError() << "Nexus file handle was not found";
        return false;
    }
    NEXUS_PlaybackStartSettings settings;
    NEXUS_Playback_GetDefaultStartSettings(&settings);
    settings.mode = NEXUS_PlaybackMode_eAutoBitrate;
    return succeeded(NEXUS_Playback_Start(m_playback, m_input.getInputHandle(), &settings),
                     "NEXUS_Playback_Start") &&
           startSession(m_playback);
}

void PlaybackFeed::stop()
{
    // The data path stops its feed even when open was never reached or failed, so there may be no
    // playback yet.
    if (m_playback)
        NEXUS_Playback_Stop(m_playback);
}

bool PlaybackFeed::play()
{
    return succeeded(NEXUS_Playback_Play(m_playback), "NEXUS_Playback_Play");
}

bool PlaybackFeed::pause()
{
    if (!succeeded(NEXUS_Playback_Pause(m_playback), "NEXUS_Playback_Pause"))
        return false;
    // Comes after the pause has succeeded; a failed pause leaves the decoders' trick state as it
    // was.
    if (m_hasVideo)
        m_decoders.enableStcTrick();
    return true;
}

void PlaybackFeed::seek(uint32_t position)
{
    // A seek has no result to return, so a failure shows only as a warning in the log.
    succeeded(NEXUS_Playback_Seek(m_playback, position), "NEXUS_Playback_Seek", LOG_LEVEL_WARNING);
}

bool PlaybackFeed::hasFailed() const
{
    NEXUS_PlaybackStatus status;
    // If the status can't be read, the stream counts as not failed, and the unfilled struct is not
    // looked at.
    return NEXUS_Playback_GetStatus(m_playback, &status) == NEXUS_SUCCESS && status.readFailed;
}

} // namespace velmo
