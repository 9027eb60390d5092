#include "nexusdatapath.h"

#include "nexuscall.h"
#include "nexusdecoders.h"
#include "video/inputs/playerinputnexus.h"

#include <nexus/platform.h>

#include <limits>

namespace velmo {

using Kind = PlayerInput::Kind;

NexusDataPath::NexusDataPath(PlayerInput &input, NexusDecoders &decoders)
    : m_input(input),
      m_containerInput(qobject_cast<PlayerInputNexus *>(&input)),
      m_decoders(decoders),
      m_usePlaypump(m_containerInput && m_containerInput->isUsingPlaypump()),
      m_transportType(NEXUS_TransportType(input.transportType()))
{
    logInfo() << "Nexus loop: Playpump" << m_usePlaypump;
}

NexusDataPath::~NexusDataPath()
{
    stop();
    m_input.stop(false);
    if (m_stcChannel)
        NEXUS_StcChannel_Close(m_stcChannel);
    closePidChannels();
    m_input.close();
    if (m_playpump)
        NEXUS_Playpump_Close(m_playpump);
    if (m_playback)
        NEXUS_Playback_Destroy(m_playback);
}

// Setting up

bool NexusDataPath::initSTCChannel()
{
    NEXUS_StcChannelSettings settings;
    NEXUS_StcChannel_GetDefaultSettings(0, &settings);
    settings.timebase = NEXUS_Timebase_e0;
    settings.mode = m_input.kind() == Kind::LiveTv ? NEXUS_StcChannelMode_ePcr : NEXUS_StcChannelMode_eAuto;
    settings.autoTransportType = m_transportType;
    m_stcChannel = NEXUS_StcChannel_Open(NEXUS_ANY_ID, &settings);
    return succeeded(m_stcChannel, "NEXUS_StcChannel_Open");
}

bool NexusDataPath::configure(bool hasVideo, NEXUS_CallbackDesc endOfStream)
{
    if (m_input.kind() == Kind::LiveTv)
        return true;
    return openPlaypump() && (m_usePlaypump ? configurePlaypump() : configurePlayback(hasVideo, endOfStream));
}

bool NexusDataPath::openPlaypump()
{
    NEXUS_ClientConfiguration client;
    NEXUS_Platform_GetClientConfiguration(&client);
    NEXUS_PlaypumpOpenSettings settings;
    NEXUS_Playpump_GetDefaultOpenSettings(&settings);
    settings.heap = client.heap[0];
    if (m_input.isIpSession()) {
        settings.fifoSize *= 2;
        settings.numDescriptors = 200;
    }
    m_playpump = NEXUS_Playpump_Open(NEXUS_ANY_ID, &settings);
    return succeeded(m_playpump, "NEXUS_Playpump_Open");
}

bool NexusDataPath::configurePlaypump()
{
    NEXUS_PlaypumpSettings settings;
    NEXUS_Playpump_GetSettings(m_playpump, &settings);
    settings.transportType = m_transportType;
    if (m_input.isIpSession())
        settings.maxDataRate = 0;
    if (m_containerInput->hasTransportTimeStamps()) {
        settings.timestampType = NEXUS_TransportTimestampType_e32Binary;
        settings.timestampPacing = false;
    }
    return succeeded(NEXUS_Playpump_SetSettings(m_playpump, &settings), "NEXUS_Playpump_SetSettings");
}

bool NexusDataPath::configurePlayback(bool hasVideo, NEXUS_CallbackDesc endOfStream)
{
    m_playback = NEXUS_Playback_Create();
    if (!succeeded(m_playback, "NEXUS_Playback_Create"))
        return false;

    const bool stamped = m_transportType == NEXUS_TransportType_eTs && m_input.packetSize() == 192;
    NEXUS_PlaybackSettings settings;
    NEXUS_Playback_GetSettings(m_playback, &settings);
    settings.playpump = m_playpump;
    settings.playpumpSettings.transportType = m_transportType;
    settings.playpumpSettings.timestampType =
        stamped ? NEXUS_TransportTimestampType_e30Mod300 : NEXUS_TransportTimestampType_eNone;
    settings.playpumpSettings.timestampPacing = false;
    settings.playpumpSettings.maxDataRate = 0;
    if (hasVideo)
        settings.stcChannel = m_stcChannel;
    settings.endOfStreamAction = settings.beginningOfStreamAction = NEXUS_PlaybackLoopMode_ePlay;
    settings.endOfStreamCallback = endOfStream;
    return succeeded(NEXUS_Playback_SetSettings(m_playback, &settings), "NEXUS_Playback_SetSettings");
}

// PID channels

bool NexusDataPath::openPidChannels(const Track &video, const Track &audio)
{
    if (!video && !audio) {
        logWarning() << "audio/video was not found";
        return m_input.isLive();
    }
    if (!openTrack(m_videoPid, video, NEXUS_PidType_eVideo) ||
        !openTrack(m_audioPid, audio, NEXUS_PidType_eAudio))
        return false;
    if (const int pcr = m_containerInput ? m_containerInput->separatePcrPid() : 0)
        m_pcrPid.handle = openPid(pcr, NEXUS_PidType_eOther, 0);
    bindClock();
    return true;
}

void NexusDataPath::closePidChannels()
{
    for (PidChannel *channel : {&m_pcrPid, &m_videoPid, &m_audioPid})
        closePid(*channel);
}

bool NexusDataPath::replaceAudioPid(const Track &audio)
{
    closePid(m_audioPid);
    const bool opened = openTrack(m_audioPid, audio, NEXUS_PidType_eAudio);
    bindClock();
    return opened;
}

bool NexusDataPath::openTrack(PidChannel &channel, const Track &track, NEXUS_PidType type)
{
    if (!track)
        return true;
    const bool video = type == NEXUS_PidType_eVideo;
    if (track->id == 0) {
        logError() << (video ? "invalid video pid" : "invalid audio pid");
        return false;
    }
    logInfo() << (video ? "Video pid" : "audio pid") << track->id;
    channel = {openPid(track->id, type, track->codec), track->codec};
    return succeeded(channel.handle, video ? "openVideoPID" : "openAudioPID");
}

NEXUS_PidChannelHandle NexusDataPath::openPid(int pid, NEXUS_PidType type, int codec)
{
    NEXUS_PlaypumpOpenPidChannelSettings pidSettings;
    NEXUS_Playpump_GetDefaultOpenPidChannelSettings(&pidSettings);
    pidSettings.pidType = type;
    if (type == NEXUS_PidType_eAudio)
        pidSettings.audioCodec = NEXUS_AudioCodec(codec);
    if (m_usePlaypump)
        return NEXUS_Playpump_OpenPidChannel(m_playpump, pid, &pidSettings);

    if (m_playback) {
        NEXUS_PlaybackPidChannelSettings settings;
        NEXUS_Playback_GetDefaultPidChannelSettings(&settings);
        settings.pidSettings = pidSettings;
        if (type == NEXUS_PidType_eVideo) {
            settings.video.decoder = m_decoders.video();
            settings.video.codec = NEXUS_VideoCodec(codec);
            settings.video.allowTimestampReordering = true;
            settings.video.index = true;
        } else if (type == NEXUS_PidType_eAudio) {
            settings.audio.decoder = m_decoders.audio();
        }
        return NEXUS_Playback_OpenPidChannel(m_playback, pid, &settings);
    }

    const int band = m_input.getParseband();
    if (band < 0) {
        logError() << "no parseband found"
                   << "for tuner" << m_input.getInputId();
        return nullptr;
    }
    return NEXUS_PidChannel_Open(band, uint16_t(pid), nullptr);
}

void NexusDataPath::closePid(PidChannel &channel)
{
    if (!channel.handle)
        return;
    if (m_usePlaypump)
        NEXUS_Playpump_ClosePidChannel(m_playpump, channel.handle);
    else if (m_playback)
        NEXUS_Playback_ClosePidChannel(m_playback, channel.handle);
    else
        NEXUS_PidChannel_Close(channel.handle);
    channel = {};
}

void NexusDataPath::bindClock()
{
    NEXUS_StcChannelSettings settings;
    NEXUS_StcChannel_GetSettings(m_stcChannel, &settings);
    if (m_input.kind() == Kind::LiveTv) {
        settings.pcrPidChannel = m_videoPid.handle ? m_videoPid.handle : m_audioPid.handle;
    } else if (m_input.isIpSession()) {
        if (m_transportType == NEXUS_TransportType_eMp4Fragment)
            settings.autoTransportType = NEXUS_TransportType_eMpeg2Pes;
        settings.autoBehavior = m_videoPid.handle ? NEXUS_StcChannelAutoModeBehavior_eVideoMaster
                                                  : NEXUS_StcChannelAutoModeBehavior_eAudioMaster;
    }
    NEXUS_StcChannel_SetSettings(m_stcChannel, &settings);
}

// Running

bool NexusDataPath::startVideo()
{
    return m_videoPid.handle &&
           m_decoders.startVideo(m_videoPid.handle, m_videoPid.codec, m_input.videoFrameRate(), m_stcChannel);
}

bool NexusDataPath::startAudio()
{
    return m_audioPid.handle && m_decoders.startAudio(m_audioPid.handle, m_audioPid.codec, m_stcChannel);
}

bool NexusDataPath::start()
{
    if (m_usePlaypump && !succeeded(NEXUS_Playpump_Start(m_playpump), "NEXUS_Playpump_Start"))
        return false;
    if (m_playback && !startPlayback())
        return false;
    if (!m_input.isIpSession())
        return true;
    m_containerInput->setNexusHandles(
        {m_playpump, m_playback, m_decoders.video(), m_decoders.audio(), m_stcChannel});
    return m_input.start();
}

bool NexusDataPath::startPlayback()
{
    if (!m_input.getInputHandle()) {
        logError() << "Nexus file handle was not found";
        return false;
    }
    NEXUS_PlaybackStartSettings settings;
    NEXUS_Playback_GetDefaultStartSettings(&settings);
    settings.mode = NEXUS_PlaybackMode_eAutoBitrate;
    return succeeded(NEXUS_Playback_Start(m_playback, m_input.getInputHandle(), &settings),
                     "NEXUS_Playback_Start");
}

void NexusDataPath::stop()
{
    m_decoders.stop();
    if (m_playback) {
        NEXUS_Playback_Stop(m_playback);
    } else if (const auto status = playpumpStatus(); status && status->started) {
        NEXUS_Playpump_Stop(m_playpump);
        m_input.stop(false);
    }
}

bool NexusDataPath::play()
{
    if (m_playback)
        return succeeded(NEXUS_Playback_Play(m_playback), "NEXUS_Playback_Play");
    if (m_input.kind() == Kind::Network)
        m_input.play();
    else if (m_input.kind() == Kind::TuningAdapter)
        NEXUS_Playpump_SetPause(m_playpump, false);
    return true;
}

bool NexusDataPath::pause()
{
    if (m_playback)
        return succeeded(NEXUS_Playback_Pause(m_playback), "NEXUS_Playback_Pause");
    if (m_input.kind() == Kind::Network)
        m_input.pause();
    else if (m_input.kind() == Kind::TuningAdapter)
        NEXUS_Playpump_SetPause(m_playpump, true);
    return true;
}

void NexusDataPath::seek(quint64 position)
{
    const auto target = uint32_t(qMin<quint64>(position, std::numeric_limits<uint32_t>::max()));
    if (!m_playback) {
        if (m_input.kind() == Kind::Network)
            m_input.seek(target);
    } else if (seekPlayback(target) && m_input.kind() == Kind::Hls && !m_input.seek(target)) {
        logWarning() << "HTTP seek failed";
    }
}

bool NexusDataPath::seekPlayback(uint32_t position)
{
    return succeeded(NEXUS_Playback_Seek(m_playback, position), "NEXUS_Playback_Seek", LOG_LEVEL_WARNING);
}

std::optional<uint32_t> NexusDataPath::playbackPosition() const
{
    NEXUS_PlaybackStatus status;
    if (!m_playback || NEXUS_Playback_GetStatus(m_playback, &status) != NEXUS_SUCCESS)
        return std::nullopt;
    return status.position;
}

std::optional<NEXUS_PlaypumpStatus> NexusDataPath::playpumpStatus() const
{
    if (!m_usePlaypump || !m_playpump)
        return std::nullopt;
    NEXUS_PlaypumpStatus status;
    succeeded(NEXUS_Playpump_GetStatus(m_playpump, &status), "NEXUS_Playpump_GetStatus", LOG_LEVEL_WARNING);
    return status;
}

uint32_t NexusDataPath::stc() const
{
    uint32_t stc = 0;
    NEXUS_StcChannel_GetStc(m_stcChannel, &stc);
    return stc;
}

} // namespace velmo
