#pragma once

#include "video/mediatrackinfo.h"

#include <nexus/playback.h>

#include <optional>

namespace velmo {

class NexusDecoders;
class PlayerInput;
class PlayerInputNexus;

/// The road from one open input to the decoders: the clock, the PID channels and what feeds them.
/// That is a tuner's parser band (live TV), a playpump that the input fills (some network streams), or a
/// playback that reads the input. Lives on the player's thread, for as long as the input is open.
class NexusDataPath {
public:
    using Track = std::optional<MediaTrackInfo>;

    NexusDataPath(PlayerInput &input, NexusDecoders &decoders);
    NexusDataPath(const NexusDataPath &) = delete;
    /// Stops and closes everything, the input too.
    ~NexusDataPath();

    bool initSTCChannel();
    /// Opens the playpump and the playback, as far as the input needs them.
    bool configure(bool hasVideo, NEXUS_CallbackDesc endOfStream);

    bool openPidChannels(const Track &video, const Track &audio);
    void closePidChannels();
    bool replaceAudioPid(const Track &audio);

    /// False when the chip can't decode the track of the open PID channel, or there is none.
    bool startVideo();
    bool startAudio();
    /// Lets the data flow.
    bool start();
    /// Stops the decoders too.
    void stop();
    bool play();
    bool pause();
    void seek(quint64 position);

    bool hasPlayback() const { return m_playback; }
    /// Nothing without a playback.
    std::optional<uint32_t> playbackPosition() const;
    /// Moves the playback alone, without telling the input.
    bool seekPlayback(uint32_t position);
    /// Nothing unless the input fills the playpump itself.
    std::optional<NEXUS_PlaypumpStatus> playpumpStatus() const;
    /// In 45 kHz units.
    uint32_t stc() const;

private:
    struct PidChannel {
        NEXUS_PidChannelHandle handle = nullptr;
        int codec = 0;
    };

    bool openPlaypump();
    bool configurePlaypump();
    bool configurePlayback(bool hasVideo, NEXUS_CallbackDesc endOfStream);
    bool startPlayback();
    bool openTrack(PidChannel &channel, const Track &track, NEXUS_PidType type);
    NEXUS_PidChannelHandle openPid(int pid, NEXUS_PidType type, int codec);
    void closePid(PidChannel &channel);
    void bindClock();

    PlayerInput &m_input;
    PlayerInputNexus *const m_containerInput; ///< The same input; null for live TV.
    NexusDecoders &m_decoders;
    const bool m_usePlaypump;
    const NEXUS_TransportType m_transportType;
    NEXUS_StcChannelHandle m_stcChannel = nullptr;
    NEXUS_PlaypumpHandle m_playpump = nullptr;
    NEXUS_PlaybackHandle m_playback = nullptr;
    PidChannel m_videoPid;
    PidChannel m_audioPid;
    PidChannel m_pcrPid; ///< Open only where the clock has a PID of its own.
};

} // namespace velmo
