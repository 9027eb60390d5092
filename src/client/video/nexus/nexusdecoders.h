#pragma once

#include <nexus/audiodecoder.h>

#include <functional>

namespace velmo {

/// The chip's video and audio decoder, held while an item is open. Used on the player's thread.
/// Every call is harmless for a decoder that is not held.
class NexusDecoders {
public:
    NexusDecoders() = default;
    NexusDecoders(const NexusDecoders &) = delete;
    ~NexusDecoders() { release(); }

    /// These wait up to five seconds for another holder, such as a web page that closes, unless told to give
    /// up.
    bool acquireVideo(const std::function<bool()> &giveUp);
    bool acquireAudio(const std::function<bool()> &giveUp);
    void release();

    /// From a stop to the next first picture.
    void holdLastPicture();
    /// Against a network's jitter.
    void holdSoundBack();

    /// The video decoder that this process holds, or null. Any thread.
    static NEXUS_SimpleVideoDecoderHandle sharedVideo();
    NEXUS_SimpleVideoDecoderHandle video() const { return m_video; }
    NEXUS_SimpleAudioDecoderHandle audio() const { return m_audio; }

    bool startVideo(NEXUS_PidChannelHandle channel, int codec, int frameRate, NEXUS_StcChannelHandle clock);
    bool startAudio(NEXUS_PidChannelHandle channel, int codec, NEXUS_StcChannelHandle clock);
    /// The last picture may stay on the screen.
    void stop();
    void stopAndFree();
    /// At least one of them.
    bool started();
    /// Lets the clock hold the decoders of a paused playback.
    void enableStcTrick();

    /// Reads the status; when that fails, the last one stands.
    const NEXUS_VideoDecoderStatus &videoStatus();
    const NEXUS_AudioDecoderStatus &audioStatus();

private:
    NEXUS_SimpleVideoDecoderHandle m_video = nullptr;
    NEXUS_SimpleAudioDecoderHandle m_audio = nullptr;
    NEXUS_VideoDecoderStatus m_videoStatus;
    NEXUS_AudioDecoderStatus m_audioStatus;
};

} // namespace velmo
