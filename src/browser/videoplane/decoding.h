#pragma once

#include "streaminfo.h"

#include <nexus/playback.h>

namespace velmo::videoplane {

/// The chip's playback, clock and decoders for one stream. Owned by an instance, which opens it on the set-up
/// thread and uses it from any thread afterwards. No callback runs once it is destroyed.
class Decoding {
public:
    Decoding() = default;
    Decoding(const Decoding &) = delete;
    ~Decoding();

    /// False when nothing of the stream can be played.
    bool open(const StreamInfo &info, NEXUS_CallbackDesc endOfStream, NEXUS_CallbackDesc streamChanged);

    NEXUS_PlaybackHandle playback() const { return m_playback; }
    /// Null without a picture.
    NEXUS_SimpleVideoDecoderHandle video() const { return m_video; }
    /// Of the picture, or else of the sound, in 45 kHz units; 0 while the decoder has none.
    uint32_t timeStamp() const;

private:
    bool openPlayback(const StreamInfo &info, NEXUS_CallbackDesc endOfStream);
    bool openVideo(const StreamInfo &info, NEXUS_CallbackDesc streamChanged);
    bool openAudio(const StreamInfo &info);

    NEXUS_PlaypumpHandle m_playpump = nullptr;
    NEXUS_PlaybackHandle m_playback = nullptr;
    NEXUS_StcChannelHandle m_stcChannel = nullptr;
    NEXUS_PidChannelHandle m_videoChannel = nullptr;
    NEXUS_PidChannelHandle m_audioChannel = nullptr;
    NEXUS_SimpleVideoDecoderHandle m_video = nullptr;
    NEXUS_SimpleAudioDecoderHandle m_audio = nullptr;
};

} // namespace velmo::videoplane
