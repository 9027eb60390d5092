/*
 * Holds one video and one audio decoder of the chip and wraps their settings, start, stop and
 * status calls. acquireVideo and acquireAudio ask repeatedly until a decoder is free, and release
 * gives both back and forgets their last status. release does not stop them, so a caller stops
 * them first, as the data path does when it is destroyed. The video handle is mirrored in an
 * atomic, which lets sharedVideo answer on another thread without this object.
 */
#include "nexusdecoders.h"

#include "nexuscall.h"

#include <nexus/bkni.h>

#include <atomic>
#include <utility>

namespace velmo {

namespace {

// 49 tries with a pause of 100 ms after each failed one make about 4.9 seconds of waiting.
constexpr int acquireAttempts = 49;
constexpr int pauseMs = 100;
// 700 ms in units of 45 kHz, 45 to the millisecond: 31500.
constexpr uint32_t networkDelay = 700 * 45;

std::atomic<NEXUS_SimpleVideoDecoderHandle> heldVideo = nullptr;

template <typename Handle>
Handle acquire(Handle &decoder, Handle (*take)(unsigned), const std::function<bool()> &giveUp)
{
    // A decoder already held skips the loop and is kept. giveUp is asked before each try, so a
    // stop is noticed after one pause at the latest.
    for (int attempt = 0; !decoder && attempt < acquireAttempts && !giveUp(); ++attempt) {
        decoder = take(NEXUS_ANY_ID);
        if (!decoder)
            BKNI_Sleep(pauseMs);
    }
    return decoder;
}

} // namespace

NEXUS_SimpleVideoDecoderHandle NexusDecoders::sharedVideo()
{
    return heldVideo;
}

bool NexusDecoders::acquireVideo(const std::function<bool()> &giveUp)
{
    // After a failure this stores null, which is what sharedVideo then reports.
    heldVideo = acquire(m_video, NEXUS_SimpleVideoDecoder_Acquire, giveUp);
    return succeeded(m_video, "NEXUS_SimpleVideoDecoder_Acquire");
}

bool NexusDecoders::acquireAudio(const std::function<bool()> &giveUp)
{
    acquire(m_audio, NEXUS_SimpleAudioDecoder_Acquire, giveUp);
    if (!succeeded(m_audio, "NEXUS_SimpleAudioDecoder_Acquire"))
        return false;

    constexpr auto passThrough = NEXUS_SimpleAudioDecoderSelector_eSecondary;
    NEXUS_AudioDecoderCodecSettings dts;
    // The set call below takes no codec, so it has to get the very struct that was filled in here
    // for DTS.
    NEXUS_SimpleAudioDecoder_GetCodecSettings(m_audio, passThrough, NEXUS_AudioCodec_eDtsLegacy, &dts);
    dts.littleEndian = true;
    NEXUS_SimpleAudioDecoder_SetCodecSettings(m_audio, passThrough, &dts);
    return true;
}

void NexusDecoders::release()
{
    if (m_video) {
        // Cleared before the decoder goes back, so that sharedVideo no longer hands out a handle
        // that is being released. The exchange empties the member, which makes a second release,
        // such as the destructor's, do nothing.
        heldVideo = nullptr;
        NEXUS_SimpleVideoDecoder_Release(std::exchange(m_video, nullptr));
    }
    if (m_audio)
        NEXUS_SimpleAudioDecoder_Release(std::exchange(m_audio, nullptr));
    // Otherwise a failed status read for the next item would return the numbers of this one.
    m_videoStatus = {};
    m_audioStatus = {};
}

void NexusDecoders::holdLastPicture()
{
    NEXUS_VideoDecoderSettings settings;
    NEXUS_SimpleVideoDecoder_GetSettings(m_video, &settings);
    settings.channelChangeMode = NEXUS_VideoDecoderChannelChangeMode_eHoldUntilFirstPicture;
    NEXUS_SimpleVideoDecoder_SetSettings(m_video, &settings);
}

void NexusDecoders::holdSoundBack()
{
    NEXUS_SimpleAudioDecoderSettings settings;
    NEXUS_SimpleAudioDecoder_GetSettings(m_audio, &settings);
    settings.primary.ptsOffset = networkDelay;
    NEXUS_SimpleAudioDecoder_SetSettings(m_audio, &settings);
}

// The codec is cast straight to the chip's type, so it must already be the chip's number, not the
// probe's. A frame rate of 0 leaves the default in place.
bool NexusDecoders::startVideo(NEXUS_PidChannelHandle channel, int codec, int frameRate,
                               NEXUS_StcChannelHandle clock)
{
    NEXUS_SimpleVideoDecoderStartSettings settings;
    NEXUS_SimpleVideoDecoder_GetDefaultStartSettings(&settings);
    settings.pidChannel = channel;
    settings.codec = NEXUS_VideoCodec(codec);
    settings.stcChannel = clock;
    if (frameRate != 0)
        settings.frameRate = NEXUS_VideoFrameRate(frameRate);
    return succeeded(NEXUS_SimpleVideoDecoder_Start(m_video, &settings), "NEXUS_VideoDecoder_Start");
}

bool NexusDecoders::startAudio(NEXUS_PidChannelHandle channel, int codec, NEXUS_StcChannelHandle clock)
{
    NEXUS_SimpleAudioDecoderStartSettings settings;
    NEXUS_SimpleAudioDecoder_GetDefaultStartSettings(&settings);
    settings.pidChannel = channel;
    settings.codec = NEXUS_AudioCodec(codec);
    settings.stcChannel = clock;
    return succeeded(NEXUS_SimpleAudioDecoder_Start(m_audio, &settings), "NEXUS_AudioDecoder_Start");
}

void NexusDecoders::stop()
{
    if (m_audio)
        NEXUS_SimpleAudioDecoder_Stop(m_audio);
    if (m_video)
        NEXUS_SimpleVideoDecoder_Stop(m_video);
}

void NexusDecoders::stopAndFree()
{
    // Only video has a picture to free, so the audio decoder gets its ordinary stop.
    if (m_video)
        NEXUS_SimpleVideoDecoder_StopAndFree(m_video);
    if (m_audio)
        NEXUS_SimpleAudioDecoder_Stop(m_audio);
}

bool NexusDecoders::started()
{
    // The audio status is read only if the video decoder has not started, so this call does not
    // always refresh both.
    return videoStatus().started || audioStatus().started;
}

void NexusDecoders::enableStcTrick()
{
    NEXUS_DecoderTrickState state;
    NEXUS_SimpleVideoDecoder_GetTrickState(m_video, &state);
    state.stcTrickEnabled = true;
    NEXUS_SimpleVideoDecoder_SetTrickState(m_video, &state);
    // Reading the audio decoder's state overwrites the video decoder's in the shared variable, so
    // none of it is carried over.
    NEXUS_SimpleAudioDecoder_GetTrickState(m_audio, &state);
    state.stcTrickEnabled = true;
    NEXUS_SimpleAudioDecoder_SetTrickState(m_audio, &state);
}

const NEXUS_VideoDecoderStatus &NexusDecoders::videoStatus()
{
    // Read into a local first, so that a failed call can't spoil the remembered status. The
    // returned reference changes with the next successful read.
    NEXUS_VideoDecoderStatus status;
    if (succeeded(NEXUS_SimpleVideoDecoder_GetStatus(m_video, &status), "NEXUS_VideoDecoder_GetStatus",
                  LOG_LEVEL_WARNING))
        m_videoStatus = status;
    return m_videoStatus;
}

const NEXUS_AudioDecoderStatus &NexusDecoders::audioStatus()
{
    NEXUS_AudioDecoderStatus status;
    if (succeeded(NEXUS_SimpleAudioDecoder_GetStatus(m_audio, &status), "NEXUS_AudioDecoder_GetStatus",
                  LOG_LEVEL_WARNING))
        m_audioStatus = status;
    return m_audioStatus;
}

} // namespace velmo
