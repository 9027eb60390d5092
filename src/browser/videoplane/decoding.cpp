/*
 * Sets up the chip for one stream: a playpump and a clock below a playback, then a PID channel and
 * a decoder for each track that has a codec. The playback comes first because both tracks open
 * their channels on it. Each handle is stored in its member as soon as it is obtained, so a set-up
 * that fails halfway needs no clean-up of its own: destroying the object gives back what it got.
 */
#include "decoding.h"

#include "trace.h"

#include <nexus/platform.h>

#include <utility>

namespace velmo::videoplane {

// The chip ignores handles that are null.
Decoding::~Decoding()
{
    // Callbacks are stopped first, so that none reaches the owner while the handles below are
    // taken apart.
    NEXUS_StopCallbacks(m_playback);
    NEXUS_StopCallbacks(m_video);
    // Users go before what they use: the decoders stop before their channels and the clock close,
    // and the playback stops before its playpump. The decoders are released last.
    NEXUS_SimpleVideoDecoder_Stop(m_video);
    NEXUS_SimpleAudioDecoder_Stop(m_audio);
    NEXUS_Playback_ClosePidChannel(m_playback, m_videoChannel);
    NEXUS_Playback_ClosePidChannel(m_playback, m_audioChannel);
    NEXUS_Playback_Stop(m_playback);
    NEXUS_StcChannel_Close(m_stcChannel);
    NEXUS_Playpump_Stop(m_playpump);
    NEXUS_Playpump_Close(m_playpump);
    NEXUS_Playback_Destroy(m_playback);
    NEXUS_SimpleVideoDecoder_Release(m_video);
    NEXUS_SimpleAudioDecoder_Release(m_audio);
}

bool Decoding::open(const StreamInfo &info, NEXUS_CallbackDesc endOfStream, NEXUS_CallbackDesc streamChanged)
{
    // A track without a codec counts as opened, so the last test is needed to refuse a stream that
    // ends up without a decoder. For example, openAudio returns true when its decoder doesn't
    // start; with a picture the stream then plays silently, but without one both handles are null
    // and the result is false.
    return openPlayback(info, endOfStream) && (!info.videoCodec || openVideo(info, streamChanged)) &&
           (!info.audioCodec || openAudio(info)) && (m_video || m_audio);
}

bool Decoding::openPlayback(const StreamInfo &info, NEXUS_CallbackDesc endOfStream)
{
    NEXUS_ClientConfiguration configuration;
    NEXUS_Platform_GetClientConfiguration(&configuration);
    NEXUS_PlaypumpOpenSettings pumpSettings;
    NEXUS_Playpump_GetDefaultOpenSettings(&pumpSettings);
    pumpSettings.heap = configuration.heap[1];
    m_playpump = NEXUS_Playpump_Open(NEXUS_ANY_ID, &pumpSettings);
    m_playback = NEXUS_Playback_Create();

    NEXUS_StcChannelSettings stcSettings;
    NEXUS_StcChannel_GetDefaultSettings(0, &stcSettings);
    // Both decoders start on this one channel, which keeps picture and sound in step.
    stcSettings.timebase = NEXUS_Timebase_e0;
    stcSettings.mode = NEXUS_StcChannelMode_eAuto;
    m_stcChannel = NEXUS_StcChannel_Open(0, &stcSettings);

    // The settings are read, changed and written back, so fields that aren't named here keep their
    // values. The same goes for the other settings below.
    NEXUS_PlaybackSettings settings;
    NEXUS_Playback_GetSettings(m_playback, &settings);
    settings.playpump = m_playpump;
    settings.stcChannel = m_stcChannel;
    settings.playpumpSettings.transportType = info.container;
    settings.endOfStreamCallback = endOfStream;
    if (m_playpump && m_stcChannel && NEXUS_Playback_SetSettings(m_playback, &settings) == NEXUS_SUCCESS)
        return true;
    TRACE("ERROR: Could not set up the playback");
    return false;
}

bool Decoding::openVideo(const StreamInfo &info, NEXUS_CallbackDesc streamChanged)
{
    m_video = NEXUS_SimpleVideoDecoder_Acquire(NEXUS_ANY_ID);
    if (!m_video) {
        TRACE("ERROR: Could not acquire simple video decoder");
        return false;
    }
    NEXUS_VideoDecoderSettings settings;
    NEXUS_SimpleVideoDecoder_GetSettings(m_video, &settings);
    // Set before the decoder starts, so that the first change of the stream is reported too.
    settings.streamChanged = streamChanged;
    NEXUS_SimpleVideoDecoder_SetSettings(m_video, &settings);

    NEXUS_PlaybackPidChannelSettings channel;
    NEXUS_Playback_GetDefaultPidChannelSettings(&channel);
    channel.pidSettings.pidType = NEXUS_PidType_eVideo;
    channel.video.codec = info.videoCodec;
    // Instance::startOrResume chooses indexed playback by this same flag, so the two must agree.
    channel.video.index = info.hasIndex;
    channel.video.decoder = m_video;
    m_videoChannel = NEXUS_Playback_OpenPidChannel(m_playback, info.videoTrack, &channel);

    NEXUS_SimpleVideoDecoderStartSettings start;
    NEXUS_SimpleVideoDecoder_GetDefaultStartSettings(&start);
    start.pidChannel = m_videoChannel;
    start.stcChannel = m_stcChannel;
    start.codec = info.videoCodec;
    // After a failure m_video stays set. open returns false, and the destructor stops and releases
    // the decoder.
    const NEXUS_Error error = NEXUS_SimpleVideoDecoder_Start(m_video, &start);
    if (error)
        TRACE("ERROR: NEXUS_VideoDecoder_Start failed: %d", error);
    return !error;
}

bool Decoding::openAudio(const StreamInfo &info)
{
    m_audio = NEXUS_SimpleAudioDecoder_Acquire(NEXUS_ANY_ID);
    if (!m_audio) {
        TRACE("ERROR: Could not acquire simple audio decoder");
        return false;
    }
    NEXUS_PlaybackPidChannelSettings channel;
    NEXUS_Playback_GetDefaultPidChannelSettings(&channel);
    channel.pidSettings.pidType = NEXUS_PidType_eAudio;
    channel.audio.decoder = m_audio;
    m_audioChannel = NEXUS_Playback_OpenPidChannel(m_playback, info.audioTrack, &channel);

    NEXUS_SimpleAudioDecoderStartSettings start;
    NEXUS_SimpleAudioDecoder_GetDefaultStartSettings(&start);
    start.pidChannel = m_audioChannel;
    start.stcChannel = m_stcChannel;
    start.codec = info.audioCodec;
    if (NEXUS_SimpleAudioDecoder_Start(m_audio, &start) != NEXUS_SUCCESS) { // The picture plays without it.
        TRACE("ERROR: NEXUS_SimpleAudioDecoder_Start failed");
        // Clearing the handle keeps the destructor from releasing the decoder a second time, and
        // lets open see that there is no sound. The PID channel stays open until destruction.
        NEXUS_SimpleAudioDecoder_Release(std::exchange(m_audio, nullptr));
    }
    return true;
}

// The sound is asked when there is no video decoder or its status can't be read. A picture whose
// stamp is still 0 gives 0, not the sound's stamp; Instance::position then falls back on the
// playback's own position.
uint32_t Decoding::timeStamp() const
{
    if (NEXUS_VideoDecoderStatus status; m_video && !NEXUS_SimpleVideoDecoder_GetStatus(m_video, &status))
        return status.pts;
    if (NEXUS_AudioDecoderStatus status; m_audio && !NEXUS_SimpleAudioDecoder_GetStatus(m_audio, &status))
        return status.pts;
    return 0;
}

} // namespace velmo::videoplane
