/*
 * Offers clock channels through handles and keeps the settings of each beside its clock. Opening
 * makes the channel and applies the caller's settings, if there are any. Opening and later changes
 * go through the same method, so the stored settings and the clock's mode change together.
 */
#include <nexus/stcchannel.h>

#include "pipeline/clock.h"

using namespace velmo::nexus;

namespace {

struct ConfiguredStcChannel : StcChannel {
    void configure(const NEXUS_StcChannelSettings &wanted)
    {
        settings = wanted;
        // Any mode but ePcr turns this off again, so a later change of mode works in both
        // directions.
        clock->setFollowsSender(settings.mode == NEXUS_StcChannelMode_ePcr);
    }

    NEXUS_StcChannelSettings settings;
};

} // namespace

void NEXUS_StcChannel_GetDefaultSettings(unsigned, NEXUS_StcChannelSettings *settings)
{
    *settings = {};
}

NEXUS_StcChannelHandle NEXUS_StcChannel_Open(unsigned, const NEXUS_StcChannelSettings *settings)
{
    auto channel = std::make_shared<ConfiguredStcChannel>();
    if (settings)
        channel->configure(*settings);
    return handles::add<NEXUS_StcChannelHandle>(channel);
}

void NEXUS_StcChannel_Close(NEXUS_StcChannelHandle channel)
{
    handles::close<StcChannel>(channel);
}

void NEXUS_StcChannel_GetSettings(NEXUS_StcChannelHandle channel, NEXUS_StcChannelSettings *settings)
{
    *settings = {};
    with<ConfiguredStcChannel>(channel, [&](auto &self) { *settings = self.settings; });
}

NEXUS_Error NEXUS_StcChannel_SetSettings(NEXUS_StcChannelHandle channel,
                                         const NEXUS_StcChannelSettings *settings)
{
    return with<ConfiguredStcChannel>(channel, [&](auto &self) { self.configure(*settings); });
}

void NEXUS_StcChannel_GetStc(NEXUS_StcChannelHandle channel, uint32_t *stc)
{
    *stc = 0;
    with<StcChannel>(channel, [&](auto &self) { *stc = toPts(self.clock->now()); });
}
