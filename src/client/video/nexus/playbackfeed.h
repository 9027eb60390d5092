#pragma once

#include "containerfeed.h"

namespace velmo {

/// A playback reads the input's file handle, and seeks through it: files, near or far, and HLS.
class PlaybackFeed : public ContainerFeed {
public:
    PlaybackFeed(PlayerInputNexus &input, NexusDecoders &decoders) : ContainerFeed(input, decoders) {}
    ~PlaybackFeed() override;

    bool open(NEXUS_StcChannelHandle clock, bool hasVideo, NEXUS_CallbackDesc endOfStream) override;
    NEXUS_PidChannelHandle openPid(int pid, NEXUS_PidType type, int codec) override;
    void closePid(NEXUS_PidChannelHandle channel) override;

    bool start() override;
    void stop() override;
    bool play() override;
    bool pause() override;
    void seek(uint32_t position) override;
    std::optional<uint32_t> firstPts() const override { return NEXUS_PLAYBACK_FIRST_PTS; }
    bool hasFailed() const override;

private:
    NEXUS_PlaybackHandle m_playback = nullptr;
    bool m_hasVideo = false;
};

} // namespace velmo
