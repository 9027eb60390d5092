#pragma once

#include "video/mediatrackinfo.h"

#include "nexusfeed.h"

namespace velmo {

/// The road from one open input to the decoders: the clock, the PID channels and the feed that fills them.
/// Lives on the player's thread, for as long as the input is open.
class NexusDataPath {
public:
    using Track = std::optional<MediaTrackInfo>;

    NexusDataPath(PlayerInput &input, NexusDecoders &decoders);
    NexusDataPath(const NexusDataPath &) = delete;
    /// Stops and closes everything, the input too.
    ~NexusDataPath();

    NexusFeed &feed() { return *m_feed; }

    bool initSTCChannel();
    bool openFeed(bool hasVideo, NEXUS_CallbackDesc endOfStream);

    bool openPidChannels(const Track &video, const Track &audio);
    void closePidChannels();
    bool replaceAudioPid(const Track &audio);
    void dropVideo() { closePid(m_videoPid); }
    /// Of the open PID channel.
    const Track &audio() const { return m_audioPid.track; }
    /// Whether the open PID channels are just those of these tracks.
    bool carries(const Track &video, const Track &audio) const;

    /// False when the chip can't decode the track of the open PID channel, or there is none.
    bool startVideo();
    bool startAudio();
    /// The decoders and the feed.
    void stop();

    /// In 45 kHz units.
    uint32_t stc() const;

private:
    struct PidChannel {
        NEXUS_PidChannelHandle handle = nullptr;
        Track track{};
    };

    bool openTrack(PidChannel &channel, const Track &track, NEXUS_PidType type);
    void closePid(PidChannel &channel);
    void bindClock();

    PlayerInput &m_input;
    NexusDecoders &m_decoders;
    const std::unique_ptr<NexusFeed> m_feed;
    NEXUS_StcChannelHandle m_stcChannel = nullptr;
    PidChannel m_videoPid;
    PidChannel m_audioPid;
    PidChannel m_pcrPid; ///< Open only where the clock has a PID of its own.
};

} // namespace velmo
