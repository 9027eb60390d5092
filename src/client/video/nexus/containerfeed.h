#pragma once

#include "nexusfeed.h"

namespace velmo {

class PlayerInputNexus;

/// What the playpump's and the playback's feed share: both need a playpump, and either may serve an IP
/// session.
class ContainerFeed : public NexusFeed {
public:
    ~ContainerFeed() override;

    void describeClock(NEXUS_StcChannelSettings &settings, NEXUS_PidChannelHandle video,
                       NEXUS_PidChannelHandle audio) const override;
    int separatePcrPid() const override;

protected:
    ContainerFeed(PlayerInputNexus &input, NexusDecoders &decoders) : m_input(input), m_decoders(decoders) {}

    bool openPlaypump(NEXUS_StcChannelHandle clock);
    NEXUS_TransportType transportType() const;
    static NEXUS_PlaypumpOpenPidChannelSettings pidSettings(NEXUS_PidType type, int codec);
    /// Gives an IP session the chip's handles and starts it; other inputs need nothing.
    bool startSession(NEXUS_PlaybackHandle playback);

    PlayerInputNexus &m_input;
    NexusDecoders &m_decoders;
    NEXUS_PlaypumpHandle m_playpump = nullptr;

private:
    NEXUS_StcChannelHandle m_clock = nullptr;
};

} // namespace velmo
