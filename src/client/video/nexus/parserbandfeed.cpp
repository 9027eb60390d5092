/*
 * Opens PID channels directly on a tuner's parser band and lets the clock follow the PCR of the
 * broadcast. Starting, stopping and seeking stay with the base class, whose versions do nothing.
 */
#include "parserbandfeed.h"

#include "nexusdecoders.h"
#include "video/inputs/playerinput.h"

#include <basekit/logger.h>

namespace velmo {

void ParserBandFeed::describeClock(NEXUS_StcChannelSettings &settings, NEXUS_PidChannelHandle video,
                                   NEXUS_PidChannelHandle audio) const
{
    settings.mode = NEXUS_StcChannelMode_ePcr;
    // Null on the first call, before a PID channel is open; bindClock calls again once there is
    // one.
    settings.pcrPidChannel = video ? video : audio;
}

bool ParserBandFeed::open(NEXUS_StcChannelHandle, bool, NEXUS_CallbackDesc)
{
    m_decoders.holdLastPicture();
    return true;
}

NEXUS_PidChannelHandle ParserBandFeed::openPid(int pid, NEXUS_PidType, int)
{
    const int band = m_input.getParseband();
    if (band < 0) {
        logError() << "no parseband found"
                   << "for tuner" << m_input.getInputId();
        // The null handle makes openTrack report the failure.
        return nullptr;
    }
    return NEXUS_PidChannel_Open(band, uint16_t(pid), nullptr);
}

} // namespace velmo
