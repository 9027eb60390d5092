#pragma once

#include <nexus/audiodecoder.h>

#include <functional>
#include <optional>

namespace velmo {

/// The chip's video and audio decoder, held while an item is open. Used on the player's thread.
/// Every call is harmless for a decoder that is not held.
class NexusDecoders {
public:
    NexusDecoders() = default;
    NexusDecoders(const NexusDecoders &) = delete;
    ~NexusDecoders() { release(); }

    /// Waits up to five seconds for another holder to let go, unless told to give up.
    bool acquireVideo(bool liveTv, const std::function<bool()> &giveUp);
    /// Sound from a network is held back against its jitter.
    bool acquireAudio(bool fromNetwork);
    void release();

    NEXUS_SimpleVideoDecoderHandle video() const { return m_video; }
    NEXUS_SimpleAudioDecoderHandle audio() const { return m_audio; }

    bool startVideo(NEXUS_PidChannelHandle channel, int codec, int frameRate, NEXUS_StcChannelHandle clock);
    bool startAudio(NEXUS_PidChannelHandle channel, int codec, NEXUS_StcChannelHandle clock);
    /// The last picture may stay on the screen.
    void stop();
    void stopAndFree();
    /// Lets the clock hold the decoders of a paused playback.
    void enableStcTrick(bool audioToo);

    /// Reads the status; when that fails, the last one stands.
    const NEXUS_VideoDecoderStatus &videoStatus();
    const NEXUS_AudioDecoderStatus &audioStatus();
    /// The time stamp of the first picture; nothing when it does not come within three seconds.
    std::optional<uint32_t> waitFirstPts(const std::function<bool()> &giveUp);

private:
    NEXUS_SimpleVideoDecoderHandle m_video = nullptr;
    NEXUS_SimpleAudioDecoderHandle m_audio = nullptr;
    NEXUS_VideoDecoderStatus m_videoStatus;
    NEXUS_AudioDecoderStatus m_audioStatus;
};

} // namespace velmo
