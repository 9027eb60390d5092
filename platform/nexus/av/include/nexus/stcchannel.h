#pragma once

/// The system time clock: decoders started with the same STC channel keep in step. It starts at the
/// first time stamps that they see or, in PCR mode, runs a little behind the PCR in a parser band's track. In
/// either mode it waits for data that comes late.

#include <nexus/codecs.h>
#include <nexus/pidchannel.h>

using NEXUS_StcChannelHandle = struct NEXUS_StcChannel *;

enum NEXUS_Timebase { NEXUS_Timebase_e0 = 0 };
enum NEXUS_StcChannelMode { NEXUS_StcChannelMode_ePcr = 0, NEXUS_StcChannelMode_eAuto = 1 };
enum NEXUS_StcChannelAutoModeBehavior {
    NEXUS_StcChannelAutoModeBehavior_eFirstAvailable = 0,
    NEXUS_StcChannelAutoModeBehavior_eVideoMaster = 1,
    NEXUS_StcChannelAutoModeBehavior_eAudioMaster = 2,
};

struct NEXUS_StcChannelSettings {
    NEXUS_Timebase timebase = NEXUS_Timebase_e0;
    NEXUS_StcChannelMode mode = NEXUS_StcChannelMode_eAuto;
    NEXUS_PidChannelHandle pcrPidChannel = nullptr;
    NEXUS_TransportType autoTransportType = NEXUS_TransportType_eTs;
    NEXUS_StcChannelAutoModeBehavior autoBehavior = NEXUS_StcChannelAutoModeBehavior_eFirstAvailable;
};

void NEXUS_StcChannel_GetDefaultSettings(unsigned index, NEXUS_StcChannelSettings *settings);
NEXUS_StcChannelHandle NEXUS_StcChannel_Open(unsigned index, const NEXUS_StcChannelSettings *settings);
void NEXUS_StcChannel_Close(NEXUS_StcChannelHandle channel);
void NEXUS_StcChannel_GetSettings(NEXUS_StcChannelHandle channel, NEXUS_StcChannelSettings *settings);
NEXUS_Error NEXUS_StcChannel_SetSettings(NEXUS_StcChannelHandle channel,
                                         const NEXUS_StcChannelSettings *settings);
/// In 45 kHz units; 0 while the clock has not started.
void NEXUS_StcChannel_GetStc(NEXUS_StcChannelHandle channel, uint32_t *stc);
