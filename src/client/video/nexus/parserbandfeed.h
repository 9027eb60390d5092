#pragma once

#include "nexusfeed.h"

namespace velmo {

/// Live TV: the PID channels lie on the parser band of the input's tuner, which can't be held or moved.
class ParserBandFeed : public NexusFeed {
public:
    ParserBandFeed(const PlayerInput &input, NexusDecoders &decoders) : m_input(input), m_decoders(decoders)
    {
    }

    void describeClock(NEXUS_StcChannelSettings &settings, NEXUS_PidChannelHandle video,
                       NEXUS_PidChannelHandle audio) const override;
    bool open(NEXUS_StcChannelHandle, bool, NEXUS_CallbackDesc) override;
    NEXUS_PidChannelHandle openPid(int pid, NEXUS_PidType, int) override;
    void closePid(NEXUS_PidChannelHandle channel) override { NEXUS_PidChannel_Close(channel); }

private:
    const PlayerInput &m_input;
    NexusDecoders &m_decoders;
};

} // namespace velmo
