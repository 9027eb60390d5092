#pragma once

#include "playerinput.h"

#include <bmedia/probe.h>
#include <nexus/playback.h>

namespace velmo {

/// An input whose data reaches the chip as a container stream, through a playback or a playpump.
/// It learns type, length and tracks from the probe.
class PlayerInputNexus : public PlayerInput {
    Q_OBJECT
public:
    struct NexusHandles {
        NEXUS_PlaypumpHandle playpump = nullptr;
        NEXUS_PlaybackHandle playback = nullptr; ///< Null when the input fills the playpump.
        NEXUS_SimpleVideoDecoderHandle videoDecoder = nullptr;
        NEXUS_SimpleAudioDecoderHandle audioDecoder = nullptr;
        NEXUS_StcChannelHandle stcChannel = nullptr;
    };

    /// The input pushes its data into the playpump, instead of being read by a playback.
    virtual bool isUsingPlaypump() const { return false; }
    /// An IP session is given them before each start(); they last until close().
    virtual void setNexusHandles(const NexusHandles &) {}
    /// What it pushes has a time stamp before each packet.
    virtual bool hasTransportTimeStamps() const { return false; }
    /// The PID that carries the clock, if that is neither the video's nor the audio's; else 0.
    virtual int separatePcrPid() const { return 0; }

protected:
    using PlayerInput::PlayerInput;

    /// Both fill in the input and the item. Given the stream's first bytes, they follow a QuickTime
    /// reference movie: the item gets the new address, and the answer is false.
    bool probeBMedia(bfile_io_read *reader, const bmedia_probe_config &config, MediaItem &item,
                     const QByteArray *head = nullptr);
    bool parseBMediaStream(const bmedia_probe_stream *stream, MediaItem &item,
                           const QByteArray *head = nullptr);

    int m_maxBitRate = 0;
    bmedia_mp4_range m_moov; ///< Where an MP4 file has its index.

private:
    void addProbedTrack(const bmedia_probe_track &probed);
    bool parseMP4(const bmedia_probe_stream &stream, MediaItem &item, const QByteArray *head);
    static void parseMP3(const bmedia_probe_stream &stream, MediaItem &item);
    void printTracksInfo() const;
};

} // namespace velmo
