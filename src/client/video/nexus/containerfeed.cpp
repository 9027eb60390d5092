/*
 * Opens the playpump, sets up the clock and starts an IP session on behalf of the feeds derived
 * from it. openPlaypump() has to run before startSession(), which passes on the playpump and the
 * clock kept there. The destructor closes the playpump.
 */
#include "containerfeed.h"

#include "nexuscall.h"
#include "nexusdecoders.h"
#include "video/inputs/playerinputnexus.h"

#include <nexus/platform.h>

namespace velmo {

ContainerFeed::~ContainerFeed()
{
    // Null if the playpump was never opened or failed to open.
    if (m_playpump)
        NEXUS_Playpump_Close(m_playpump);
}

void ContainerFeed::describeClock(NEXUS_StcChannelSettings &settings, NEXUS_PidChannelHandle video,
                                  NEXUS_PidChannelHandle) const
{
    settings.mode = NEXUS_StcChannelMode_eAuto;
    if (!m_input.isIpSession())
        return;
    if (transportType() == NEXUS_TransportType_eMp4Fragment)
        settings.autoTransportType = NEXUS_TransportType_eMpeg2Pes;
    // The clock follows the video where there is a video channel, and the sound otherwise.
    settings.autoBehavior =
        video ? NEXUS_StcChannelAutoModeBehavior_eVideoMaster : NEXUS_StcChannelAutoModeBehavior_eAudioMaster;
}

int ContainerFeed::separatePcrPid() const
{
    return m_input.separatePcrPid();
}

bool ContainerFeed::openPlaypump(NEXUS_StcChannelHandle clock)
{
    m_clock = clock;
    NEXUS_ClientConfiguration client;
    NEXUS_Platform_GetClientConfiguration(&client);
    NEXUS_PlaypumpOpenSettings settings;
    NEXUS_Playpump_GetDefaultOpenSettings(&settings);
    settings.heap = client.heap[0];
    if (m_input.isIpSession()) {
        // An IP session gets twice the default buffer.
        settings.fifoSize *= 2;
        settings.numDescriptors = 200;
        m_decoders.holdSoundBack();
    }
    m_playpump = NEXUS_Playpump_Open(NEXUS_ANY_ID, &settings);
    return succeeded(m_playpump, "NEXUS_Playpump_Open");
}

NEXUS_TransportType ContainerFeed::transportType() const
{
    return NEXUS_TransportType(m_input.transportType());
}

NEXUS_PlaypumpOpenPidChannelSettings ContainerFeed::pidSettings(NEXUS_PidType type, int codec)
{
    NEXUS_PlaypumpOpenPidChannelSettings settings;
    NEXUS_Playpump_GetDefaultOpenPidChannelSettings(&settings);
    settings.pidType = type;
    // Only audio channels take the codec from here; for other types the argument is ignored.
    if (type == NEXUS_PidType_eAudio)
        settings.audioCodec = NEXUS_AudioCodec(codec);
    return settings;
}

bool ContainerFeed::startSession(NEXUS_PlaybackHandle playback)
{
    // Nothing to start counts as success, so callers need not tell the inputs apart.
    if (!m_input.isIpSession())
        return true;
    m_input.setNexusHandles({m_playpump, playback, m_decoders.video(), m_decoders.audio(), m_clock});
    return m_input.start();
}

} // namespace velmo
