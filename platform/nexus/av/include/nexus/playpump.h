#pragma once

/// A playpump takes a stream that its owner pushes, and splits it into PID channels.
/// A playback needs one too, but reads for itself.

#include <nexus/codecs.h>
#include <nexus/pidchannel.h>

using NEXUS_PlaypumpHandle = struct NEXUS_Playpump *;

struct NEXUS_PlaypumpOpenSettings {
    size_t fifoSize = 188 * 8192;
    unsigned numDescriptors = 100;
    NEXUS_HeapHandle heap = nullptr;
};

/// With either kind of time stamp, four bytes stand before each packet.
enum NEXUS_TransportTimestampType {
    NEXUS_TransportTimestampType_eNone = 0,
    NEXUS_TransportTimestampType_e32Binary = 1,
    NEXUS_TransportTimestampType_e30Mod300 = 3,
};

struct NEXUS_PlaypumpSettings {
    NEXUS_TransportType transportType = NEXUS_TransportType_eTs;
    NEXUS_TransportTimestampType timestampType = NEXUS_TransportTimestampType_eNone;
    /// A PC is paced by its decoders alone: these two change nothing.
    bool timestampPacing = false;
    uint32_t maxDataRate = 108000000;
    /// A broadcast, which waits for nobody: what comes while no decoder runs is passed over, and what has not
    /// been played is dropped at a stop. Any other stream goes on where it was.
    bool live = false;
};

struct NEXUS_PlaypumpOpenPidChannelSettings {
    NEXUS_PidType pidType = NEXUS_PidType_eOther;
    NEXUS_AudioCodec audioCodec = NEXUS_AudioCodec_eUnknown;
};

struct NEXUS_PlaypumpStatus {
    bool started = false;
    size_t fifoDepth = 0;
    size_t fifoSize = 0;
    /// The end was written, and the decoders have played all before it.
    bool playedOut = false;
};

void NEXUS_Playpump_GetDefaultOpenSettings(NEXUS_PlaypumpOpenSettings *settings);
NEXUS_PlaypumpHandle NEXUS_Playpump_Open(unsigned index, const NEXUS_PlaypumpOpenSettings *settings);
void NEXUS_Playpump_Close(NEXUS_PlaypumpHandle playpump);

void NEXUS_Playpump_GetSettings(NEXUS_PlaypumpHandle playpump, NEXUS_PlaypumpSettings *settings);
NEXUS_Error NEXUS_Playpump_SetSettings(NEXUS_PlaypumpHandle playpump, const NEXUS_PlaypumpSettings *settings);

void NEXUS_Playpump_GetDefaultOpenPidChannelSettings(NEXUS_PlaypumpOpenPidChannelSettings *settings);
NEXUS_PidChannelHandle NEXUS_Playpump_OpenPidChannel(NEXUS_PlaypumpHandle playpump, unsigned pid,
                                                     const NEXUS_PlaypumpOpenPidChannelSettings *settings);
NEXUS_Error NEXUS_Playpump_ClosePidChannel(NEXUS_PlaypumpHandle playpump, NEXUS_PidChannelHandle channel);

/// A transport stream may be joined anywhere; any other container must begin with its header, once.
NEXUS_Error NEXUS_Playpump_Start(NEXUS_PlaypumpHandle playpump);
/// Ends a pause.
void NEXUS_Playpump_Stop(NEXUS_PlaypumpHandle playpump);
/// For a seek: drops what it holds, and of what is written next plays what follows the first `skip`
/// milliseconds. That picture comes also while paused.
NEXUS_Error NEXUS_Playpump_Flush(NEXUS_PlaypumpHandle playpump, uint32_t skip);
/// Holds picture and sound where they are; the FIFO goes on filling.
NEXUS_Error NEXUS_Playpump_SetPause(NEXUS_PlaypumpHandle playpump, bool paused);
NEXUS_Error NEXUS_Playpump_GetStatus(NEXUS_PlaypumpHandle playpump, NEXUS_PlaypumpStatus *status);

/// Copies as much as fits into the FIFO and tells how much that was. Fails unless started.
NEXUS_Error NEXUS_Playpump_Write(NEXUS_PlaypumpHandle playpump, const void *data, size_t size, size_t *taken);
/// Nothing more is written until the next start or flush.
NEXUS_Error NEXUS_Playpump_WriteEnd(NEXUS_PlaypumpHandle playpump);
