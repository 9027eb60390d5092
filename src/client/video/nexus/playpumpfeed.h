#pragma once

#include "containerfeed.h"

namespace velmo {

/// The input's IP session pushes its stream into a playpump: live channels, the tuning adapter, recordings.
class PlaypumpFeed : public ContainerFeed {
public:
    PlaypumpFeed(PlayerInputNexus &input, NexusDecoders &decoders) : ContainerFeed(input, decoders) {}

    bool open(NEXUS_StcChannelHandle clock, bool, NEXUS_CallbackDesc) override;
    NEXUS_PidChannelHandle openPid(int pid, NEXUS_PidType type, int codec) override;
    void closePid(NEXUS_PidChannelHandle channel) override;

    bool start() override;
    void stop() override;
    bool play() override;
    bool pause() override;
    void seek(uint32_t position) override;
    std::optional<NEXUS_PlaypumpStatus> playpumpStatus() const override;
};

} // namespace velmo
